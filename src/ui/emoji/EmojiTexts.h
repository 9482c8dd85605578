#pragma once

#include <map>

#include "core/Client.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/shading/Material.h"

namespace client {

class EmojiText;

/// What all emoji texts share: the table of the emojis, the material, and the atlas, which is downloaded when a text first
/// shows an emoji. Emojis are invisible until it is loaded.
class EmojiTexts {
public:
    enum class LoadState { None, Loading, Loaded };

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
        Ref<Material> emojiMat;
        std::map<int, Ref<Material>> greyMaterials;    // by how much of the colour remains, in percent
        std::map<ObjectId, EmojiText*> allEmojiTextSet;
    };
    static Run run;

    static void OnTextureLoaded(AssetBundle& bundle);
    template <class Call>
    static void ForEachText(Call call);
};

}    // namespace client
