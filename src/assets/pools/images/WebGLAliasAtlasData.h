#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {

/// A list of the alias atlases for the tools that build them. The client only uses `WebGLAliasAtlas`.
class WebGLAliasAtlasData final : public Object {
public:
    static void Describe();

    struct AliasAtlasItem {
        std::string aliasAtlasName;
        bool isUseCollect = false;
        int xinshouRoleLevel = 100;
        std::vector<Ref<Sprite>> spriteList;
        static void Describe();
    };
    std::vector<AliasAtlasItem> aliasAtlasList;
};

}    // namespace client
