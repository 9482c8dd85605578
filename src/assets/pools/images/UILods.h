#pragma once

#include <functional>
#include <string>

#include "assets/delivery/LoadPriority.h"
#include "assets/pools/images/UILodsSetting.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {

class RawImageAttach;

/// Small versions of UI images, shown until the real ones are loaded. They are downloaded in packs. A screen that the setting
/// lists waits for its packs, so that it opens with images; other packs are loaded in the background. All stay loaded until the
/// game stops.
///
/// The small version of a texture has the same name, in any bundle below "uis/lods/". The small version of an atlas "uis/..." is
/// in "uis/lods/..." and has the same sprite names.
class UILods {
public:
    /// Without a setting, there are no small images.
    static void Initialize(const Ref<UILodsSetting>& setting);
    /// Starts loading packs in the background, one at a time.
    static void StartSteal();
    /// Loads images from the packs, a few per frame.
    static void Update();
    static void OnGameStop();

    /// Whether a template must wait for small images, the call that loads them, and whether they are loaded.
    static bool IsNeedLoadTemplateLod(const std::string& bundleName, const std::string& assetName);
    static void TryLoadTemplateLod(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority);
    static bool IsTemplateLodLoadComplete(const std::string& bundleName, const std::string& assetName);

    /// The small version of an image, or null.
    static Ref<Sprite> TryGetLodSprite(const std::string& bundleName, const std::string& assetName);
    static Ref<Texture> TryGetLodTexture(const std::string& assetName);
    /// In debug mode, logs each large texture without a small version.
    static void OnCollectLoadTexture(const RawImageAttach& attach, const std::string& bundleName, const std::string& assetName,
                                     const Texture& texture);

    // Statistics: the number of small textures, and their bytes.
    static const int& totalTextureCount;
    static const std::int32_t& totalTextureSize;

private:
    struct Run;
    static Run run;

    static void RequestPack(const std::string& lzmaName, bool isSync, std::function<void()> onAnswer);
};

}    // namespace client
