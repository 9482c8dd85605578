#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// Lists the shaders to compile before the game needs them; an asset in the bundle "shaders".
class ShaderWarmupSetting final : public Object {
public:
    static void Describe();

    enum class ShaderGroup { RolePhong, RolePbr, MapPhong, MapPbr, Effect, Other };
    struct MaterialGroupItem {
        ShaderGroup group = ShaderGroup::Other;
        std::string name;    // of the material, without extension
        static void Describe();
    };
    struct VariantItem {
        std::string shaderName;
        std::string keywords, passName;    // only for information
        static void Describe();
    };
    std::vector<MaterialGroupItem> materialGroups;
    std::vector<VariantItem> shaderVariants;
};

}    // namespace client
