#pragma once

#include <map>

#include "assets/delivery/RetryPause.h"
#include "core/Client.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/shading/Material.h"

namespace client {

class EmojiText;

/// What all emoji texts share: the table of the emojis, the material, and the atlas, which is downloaded when a text first
/// shows an emoji. Emojis are invisible until it is loaded. After a failure, it is requested again while texts need it, each time
/// after a `RetryPause`.
class EmojiTexts {
public:
    enum class LoadState { None, Loading, Failed, Loaded };    // `Failed`: the download will be repeated

    static void Initialize() {}
    static void OnGameStop();

    /// Takes "emoji.txt" and "uiemoji.mat" from the settings bundle.
    static void LoadAndBuildEmojiSetting(const Ref<AssetBundle>& assetBundle);
    static void TryLoadEmojiTexture();
    static bool HasTexture() { return run.loadState == LoadState::Loaded; }
    static const Ref<Material>& GetMaterial() { return run.emojiMat; }
    /// The emoji material, as grey as a material of the shader "UI/Effect".
    static Ref<Material> GetMaterialLike(const Material& other);
    static const PropertyId atlasProperty;    // materials that can draw emojis have it

    // All existing texts are registered, including disabled ones.
    static void AddEmojiText(EmojiText& emojiText);
    static void RemoveEmojiText(EmojiText& emojiText);
    static void OnPixelRatioChanged();

private:
    struct Run {
        LoadState loadState = LoadState::None;
        RetryPause retryPause;
        Ref<Material> emojiMat;
        std::map<int, Ref<Material>> greyMaterials;    // by how much of the colour remains, in percent
        std::map<ObjectId, EmojiText*> allEmojiTextSet;
    };
    static Run run;

    static void OnTextureLoaded(AssetBundle& bundle);
    static void OnTextureFailed();
    template <class Call>
    static void ForEachText(Call call);
};

}    // namespace client
