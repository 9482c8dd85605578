#include "ui/emoji/EmojiTexts.h"

#include <algorithm>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Log.h"
#include "engine/content/TextAsset.h"
#include "render/kernel/SRPScheduler.h"
#include "ui/emoji/EmojiText.h"
#include "ui/emoji/EmojiTextUtil.h"

namespace client {
namespace {

const std::string atlasBundle = "uis/emoji_atlas";

}    // namespace

EmojiTexts::Run EmojiTexts::run;
const PropertyId EmojiTexts::atlasProperty = "_EmojiTex";

void EmojiTexts::OnGameStop() {
    const Run old = std::exchange(run, {});
    if (old.emojiMat) Destroy(old.emojiMat.Get());
}

void EmojiTexts::LoadAndBuildEmojiSetting(const Ref<AssetBundle>& assetBundle) {
    run.emojiMat = assetBundle->Load<Material>("uiemoji.mat");
    if (const Ref<TextAsset> table = assetBundle->Load<TextAsset>("emoji.txt")) EmojiText::BuildEmojiLookUp(table->GetText());
}

Ref<Material> EmojiTexts::GetMaterialLike(const Material& other) {
    static const PropertyId remainingColor = "_GrayLerp";
    float remaining = 1;
    if (other.IsKeywordEnabled("UIEFFECT_GRAYSCALE")) remaining = 0;
    if (other.IsKeywordEnabled("UIEFFECT_GRAYSCALE_LERP")) remaining = Clamp01(other.GetFloat(remainingColor));
    const int percent = RoundToInt(remaining * 100);
    if (percent == 100 || !run.emojiMat) return run.emojiMat;
    Ref<Material>& grey = run.greyMaterials[percent];
    if (!grey) {
        grey = run.emojiMat->Copy();
        grey->properties.SetFloat(remainingColor, static_cast<float>(percent) / 100);
    }
    return grey;
}

void EmojiTexts::TryLoadEmojiTexture() {
    // There is no material after the game has stopped. Its last screens may still call this, but a download would never finish.
    if (!SystemInfos::s_isAssetBundle || run.loadState != LoadState::None || !run.emojiMat) return;
    run.loadState = LoadState::Loading;
    WebGLLoadUtility::DownloadAssetBundle(
        atlasBundle, [](AssetBundle* bundle, LoadResult) { bundle ? OnTextureLoaded(*bundle) : OnTextureFailed(); },
        LoadPriority::UISprite);
}

/// Requests the atlas again after a pause if a text still needs it. Texts that open during the pause wait, too: in a busy chat,
/// they would request a missing file all the time.
void EmojiTexts::OnTextureFailed() {
    if (!run.retryPause.IsRepeated()) Log::Error("[EmojiTexts] TryLoadEmoj 失败: {0}", atlasBundle);
    run.loadState = LoadState::Failed;
    const auto loadAgain = [] {
        run.loadState = LoadState::None;
        const auto isWaiting = [](const auto& entry) { return entry.second->IsActiveAndEnabled() && entry.second->HasEmoji(); };
        if (std::ranges::any_of(run.allEmojiTextSet, isWaiting)) TryLoadEmojiTexture();
    };
    SRPScheduler::Instance().Delay(loadAgain, run.retryPause.Start());
}

void EmojiTexts::OnTextureLoaded(AssetBundle& bundle) {
    run.loadState = LoadState::Loaded;
    const Ref<Texture> texture = bundle.Load<Texture>("emoji_tex.png");
    if (run.emojiMat) run.emojiMat->properties.SetTexture(atlasProperty, texture);
    for (const auto& [percent, grey] : run.greyMaterials) grey->properties.SetTexture(atlasProperty, texture);
    ForEachText([&](EmojiText& text) {
        // Below a mask, a text draws with its own copy of the material.
        const Ref<Material>& material = text.GetRenderer().GetMaterial();
        if (material && material->HasProperty(atlasProperty)) material->properties.SetTexture(atlasProperty, texture);
        text.ForceSetAllDirty();
    });
    WebGLBundleCache::TryAssetBundleUnloadFalse(atlasBundle);
}

void EmojiTexts::AddEmojiText(EmojiText& emojiText) { run.allEmojiTextSet[emojiText.GetId()] = &emojiText; }
void EmojiTexts::RemoveEmojiText(EmojiText& emojiText) { run.allEmojiTextSet.erase(emojiText.GetId()); }

void EmojiTexts::OnPixelRatioChanged() {
    ForEachText([](EmojiText& text) { text.OnLayoutDirty(); });
}

/// Iterates over a copy, because listeners to a changed size may destroy texts.
template <class Call>
void EmojiTexts::ForEachText(Call call) {
    auto texts = ListPool<Ref<EmojiText>>::Get();
    for (const auto& [id, text] : run.allEmojiTextSet) texts.emplace_back(text);
    for (const Ref<EmojiText>& text : texts)
        if (text) call(*text);
}

}    // namespace client
