#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// The shaders that are worth compiling before the game needs them; an asset of the bundle "shaders".
class ShaderWarmupSetting final : public Object {
public:
    static void Describe();

    enum class ShaderGroup { RolePhong, RolePbr, MapPhong, MapPbr, Effect, Other };
    struct MaterialGroupItem {
        ShaderGroup group = ShaderGroup::Other;
        std::string name;    // of the material without its ending
        static void Describe();
    };
    struct VariantItem {
        std::string shaderName;
        std::string keywords, passName;    // for the reader
        static void Describe();
    };
    std::vector<MaterialGroupItem> materialGroups;
    std::vector<VariantItem> shaderVariants;
};

}    // namespace client
