#pragma once

#include <string>

#include "assets/pools/AssetLoan.h"
#include "assets/pools/images/WebGLAliasAtlas.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {

/// Interface of the pools that provide sprites, by bundle and name.
class ISpritePools {
public:
    virtual ~ISpritePools() = default;

    virtual AssetLoan<Sprite> BorrowSprite(const std::string& bundleName, const std::string& assetName,
                                           WebGLAliasAtlas::AliasAtlasType aliasAtlasType, LoadPriority loadPriority) = 0;

    // Called by loans. Returns the sprite and adds a reference to it, or returns null if the caller must try again later.
    virtual Ref<Sprite> TryGetOrLoadSprite(const std::string& bundleName, const std::string& assetName,
                                           WebGLAliasAtlas::AliasAtlasType aliasAtlasType, LoadPriority loadPriority,
                                           bool isRetryDownloadAgain) = 0;
    virtual void ReleaseSprite(const std::string& bundleName, const std::string& assetName) = 0;
    /// Cancels a request that is still waiting.
    virtual void TryCancleLoadAsset(const std::string& bundleName, const std::string& assetName) = 0;
};

}    // namespace client
