#pragma once

#include <functional>
#include <string>

#include "assets/delivery/LoadPriority.h"
#include "assets/pools/images/UILodsSetting.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {

class RawImageAttach;

/// Small versions of UI pictures, which show until the real ones are there. They come in packs. A screen that the setting
/// lists waits for its packs, once each, so that it opens with pictures; others come in the background. They stay until the
/// game stops.
///
/// The small version of a texture has its name, in any bundle below "uis/lods/". That of an atlas lies in "uis/lods/..." where the
/// atlas lies in "uis/...", and has sprites of the same names.
class UILods {
public:
    /// Without a setting there are none.
    static void Initialize(const Ref<UILodsSetting>& setting);
    /// Packs may come in the background from now on, one at a time.
    static void StartSteal();
    /// Loads pictures of those packs, a few a frame.
    static void Update();
    static void OnGameStop();

    /// Whether a template waits for small pictures, the call that fetches them, and whether they are there.
    static bool IsNeedLoadTemplateLod(const std::string& bundleName, const std::string& assetName);
    static void TryLoadTemplateLod(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority);
    static bool IsTemplateLodLoadComplete(const std::string& bundleName, const std::string& assetName);

    /// The small version of a picture, or nothing.
    static Ref<Sprite> TryGetLodSprite(const std::string& bundleName, const std::string& assetName);
    static Ref<Texture> TryGetLodTexture(const std::string& assetName);
    /// In debug mode the log names each large texture that has none.
    static void OnCollectLoadTexture(const RawImageAttach& attach, const std::string& bundleName, const std::string& assetName,
                                     const Texture& texture);

    // Statistics: small textures, and bytes.
    static const int& totalTextureCount;
    static const std::int32_t& totalTextureSize;

private:
    struct Run;
    static Run run;

    static void RequestPack(const std::string& lzmaName, bool isSync, std::function<void()> onAnswer);
};

}    // namespace client
