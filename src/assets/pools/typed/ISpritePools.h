#pragma once

#include <string>

#include "assets/pools/AssetLoan.h"
#include "assets/pools/images/WebGLAliasAtlas.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {

/// Where sprites come from, by bundle and name.
class ISpritePools {
public:
    virtual ~ISpritePools() = default;

    virtual AssetLoan<Sprite> BorrowSprite(const std::string& bundleName, const std::string& assetName,
                                           WebGLAliasAtlas::AliasAtlasType aliasAtlasType, LoadPriority loadPriority) = 0;

    // What a loan does. A sprite comes with one reference; a caller who gets nothing asks again later.
    virtual Ref<Sprite> TryGetOrLoadSprite(const std::string& bundleName, const std::string& assetName,
                                           WebGLAliasAtlas::AliasAtlasType aliasAtlasType, LoadPriority loadPriority,
                                           bool isRetryDownloadAgain) = 0;
    virtual void ReleaseSprite(const std::string& bundleName, const std::string& assetName) = 0;
    /// Withdraws a request that has not been answered.
    virtual void TryCancleLoadAsset(const std::string& bundleName, const std::string& assetName) = 0;
};

}    // namespace client
