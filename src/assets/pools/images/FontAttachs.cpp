/*
 * Loads each shared font once, on the first demand, and updates the texts that asked for it
 * meanwhile. `TryLoadFont` hides a text, puts it into the waiting set of its type and calls the
 * loader, whose callback assigns the font and shows the text again. The art font comes in two
 * steps, a small texture first and the full one later, both through one shared material.
 * `HasArrived` handles failed downloads for all loaders. All state is in `run`, which `OnGameStop`
 * replaces as a whole.
 */
#include "assets/pools/images/FontAttachs.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "assets/delivery/RetryPause.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Text.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLAssetProfile.h"
#include "render/kernel/SRPScheduler.h"

namespace client {
namespace {

constexpr std::string_view builitinMinTTFName = "FZLTHK_MIN", titleFontName = "title_ttf";

using TextSet = std::map<ObjectId, Ref<Text>>;

// Keyed by id, so a text that is enabled repeatedly while it waits is listed once.
void Add(TextSet& texts, Text& text) { texts.emplace(text.GetId(), &text); }

/// Calls `call` for each text that still exists. Clears the set first, because the call may add texts to it.
template <class Call>
void TakeEach(TextSet& texts, Call call) {
    for (const auto& [id, text] : std::exchange(texts, {}))
        if (text) call(*text);
}

void Redraw(Text& text) {
    text.MarkVerticesDirty();
    text.MarkMaterialDirty();
}

std::string NameOf(const Ref<Object>& asset) { return asset ? asset->name : "null"; }

void TellProfile(const std::string& bundleName, const std::string& assetName, Texture& texture) {
    WebGLProfiles::GetProfile<WebGLAssetProfile>().OnLoadAsset(bundleName, assetName, &texture,
                                                               WebGLMemory::CalcAssetMemSize(&texture));
}

// Works without a download: takes the bundle if it is loaded already, else opens it from the
// package. Returns null if neither exists. The lowered name gives `fzlthk_min.ttf`.
Ref<Font> LoadBuiltInFont() {
    Ref<AssetBundle> bundle = AssetBundle::FindLoaded("ttf");
    const Path file = Path(DeviceFacts::Get().packagePath) / "ttf";
    if (!bundle && std::filesystem::exists(file)) bundle = AssetBundle::LoadFromFile(file);
    return bundle ? bundle->Load<Font>(ToLower(builitinMinTTFName) + ".ttf") : nullptr;
}

}    // namespace

// A type goes from `None` to `Loading` and then to `Loaded`, with `LODLoaded` in between for the
// art font. A failure leads to `Failed`, and after the pause back to `None`.
struct FontAttachs::Run {
    /// `Failed`: the download will be repeated. `LODLoaded`: the art font uses its small texture.
    enum class LoadState { None, Loading, Failed, LODLoaded, Loaded };
    std::array<LoadState, static_cast<std::size_t>(FontType::MaxCount)> fontLoadStates{};
    LoadState& StateOf(FontType type) { return fontLoadStates[static_cast<std::size_t>(type)]; }

    // Texts that wait for their font. For the art font, this includes texts that use the small texture.
    TextSet defaultFontDirtyTextSet, mainSceneDefaultFontDirtyTextSet, artFontDirtyTextSet, titleFontDirtyTextSet;

    // One for each type, so failures of one font do not delay another. Both steps of the art font
    // share theirs.
    std::array<RetryPause, static_cast<std::size_t>(FontType::MaxCount)> retryPauses;

    std::vector<Ref<Font>> fontSet;
    Ref<AssetBundle> artFontBundle;
    Ref<Material> artFontMaterial;    // held, because a material that is loaded again has no texture
    Ref<Texture> artFonTextureLod1, artFonTexture;
    Ref<Font> titleFontAssetObj;
    // Counts the users of the title font: when the set becomes empty, the font can go.
    std::set<ObjectId> titleAttachs;    // enabled components

    // Decides whether a retry is worthwhile. Texts of type `MainSceneDefaultTTF` are not
    // considered, as they never start a download either.
    const TextSet& WaitingFor(FontType type) const {
        if (type == FontType::TitleTTF) return titleFontDirtyTextSet;
        return type == FontType::ArtFont ? artFontDirtyTextSet : defaultFontDirtyTextSet;
    }

    /// Returns true if the download must start now. Before `WebGLLoadUtility` is initialised, it would drop the request, so a
    /// later text tries again.
    bool Begin(FontType type) {
        // `Failed` is refused as well, which keeps new texts from cutting the pause short.
        if (StateOf(type) != LoadState::None || !WebGLLoadUtility::IsInitialized()) return false;
        StateOf(type) = LoadState::Loading;
        return true;
    }
};
// The download callbacks keep references to entries of this object. They remain valid because
// `OnGameStop` assigns new contents in place.
FontAttachs::Run FontAttachs::run;

void FontAttachs::TryLoadFont(FontType fontType, FontAttach* fontAttach) {
    // Comes before the check for asset bundle mode, because this type only uses a font that is set
    // elsewhere.
    if (fontType == FontType::MainSceneDefaultTTF) return LoadMainSceneDefaultFont(*fontAttach);
    if (!SystemInfos::s_isAssetBundle) return;
    const Run::LoadState state = run.StateOf(fontType);
    // The title font goes on even when loaded, since each text must be given the font and each
    // component must be registered as a user.
    if (fontType != FontType::TitleTTF && state == Run::LoadState::Loaded) return;
    Text* text = fontAttach->owner.GetComponent<Text>();
    if (!text) return;
    if (fontType == FontType::BuildinMinTTF) {
        text->SetFont(LoadBuiltInFont());
        Redraw(*text);
        return;
    }
    // With the small texture in place, a new art text is readable at once and need not be hidden.
    // It still joins the waiting set, to be redrawn with the full texture.
    const bool isCoarse = fontType == FontType::ArtFont && run.artFonTextureLod1;
    if (!isCoarse) text->SetIsForceRenderingOff(true);
    if (fontType == FontType::TitleTTF) {
        // Both insertions must precede `LoadTitleFont`: a loaded font is given to the waiting
        // texts immediately, and a finished download is ignored if there are no users.
        run.titleAttachs.insert(fontAttach->GetId());
        Add(run.titleFontDirtyTextSet, *text);
        LoadTitleFont();
    } else if (fontType == FontType::ArtFont) {
        Add(run.artFontDirtyTextSet, *text);
        LoadArtFont();
    } else {
        Add(run.defaultFontDirtyTextSet, *text);
        LoadDefaultFont();
    }
}

void FontAttachs::TryReleaseFont(FontType fontType, FontAttach* fontAttach) {
    // Erasing tells whether the component was registered at all. One without a text never was, and
    // must not trigger the release below.
    if (fontType != FontType::TitleTTF || run.titleAttachs.erase(fontAttach->GetId()) == 0) return;
    if (Text* text = fontAttach->owner.GetComponent<Text>()) {
        run.titleFontDirtyTextSet.erase(text->GetId());
        // The text must drop the font before it may be destroyed below.
        text->SetFont(nullptr);
    }
    // A running download continues, and checks at its end whether the font is still needed.
    if (!run.titleAttachs.empty() || run.StateOf(fontType) != Run::LoadState::Loaded) return;
    Destroy(std::exchange(run.titleFontAssetObj, nullptr));
    // Back to `None`, so that the next title text downloads the font again. With two users,
    // disabling the first changes nothing here; disabling the second gets to this line.
    run.StateOf(fontType) = Run::LoadState::None;
}

void FontAttachs::LoadMainSceneDefaultFont(FontAttach& fontAttach) {
    Text* text = fontAttach.owner.GetComponent<Text>();
    if (!text) return;
    // The text stays visible while it waits. It is served by the callback of `LoadDefaultFont`,
    // which another text has to start.
    if (!FontData::defaultFont) return Add(run.mainSceneDefaultFontDirtyTextSet, *text);
    text->SetFont(FontData::defaultFont);
    Redraw(*text);
}

void FontAttachs::LoadDefaultFont() {
    if (!run.Begin(FontType::DefaultTTF)) return;
    Run::LoadState& state = run.StateOf(FontType::DefaultTTF);
    const auto onLoaded = [&state](AssetBundle* bundle, LoadResult) {
        if (!HasArrived(bundle, FontType::DefaultTTF, LoadDefaultFont, "[FontAttachs] LoadDefaultFont：Fail")) return;
        // Set even if the bundle turns out to lack the font, so the same bundle is not requested
        // over and over. The waiting texts are then shown without it.
        state = Run::LoadState::Loaded;
        const Ref<Font> font = bundle->Load<Font>("hkhtw7(p).ttf");
        if (font) {
            run.fontSet.push_back(font);
            FontData::defaultFont = font;
            Text::RebuildTextsOf(*font);
        } else {
            Log::Error("[FontAttachs] LoadDefaultFont：Fail");    // texts use the system font
        }
        const auto show = [&](Text& text) {
            text.SetFont(font);
            text.SetIsForceRenderingOff(false);
            // Switching off and on makes an enabled text start over with the new font. A disabled
            // text must be skipped, because the pair would leave it enabled.
            if (!text.IsEnabled()) return;
            text.SetEnabled(false);
            text.SetEnabled(true);
        };
        TakeEach(run.defaultFontDirtyTextSet, show);
        TakeEach(run.mainSceneDefaultFontDirtyTextSet, show);
        WebGLBundleCache::TryAssetBundleUnloadFalse("font_ttfs");
    };
    WebGLLoadUtility::DownloadAssetBundle("font_ttfs", onLoaded, LoadPriority::Sync);
}

void FontAttachs::LoadArtFont() {
    Run::LoadState& state = run.StateOf(FontType::ArtFont);
    // Also returns in state `LODLoaded`, when the full texture is already on its way.
    if (state != Run::LoadState::None) return;
    // Never release this reference, because the material must stay loaded.
    if (!run.artFontBundle) run.artFontBundle = WebGLBundleCache::GetAssetBundle("uis/fonts_bundle");
    // Checked before `Begin`, so the state is still `None` and a later text tries again.
    if (!run.artFontBundle) {
        Log::Error("[FontAttachs] LoadArtFont Error!!!!!, fonts_bundle不存在");
        return;
    }
    if (!run.Begin(FontType::ArtFont)) return;
    // Reached when the full texture failed earlier: the retry sets the state to `None` and calls
    // this function, and the small texture need not be downloaded twice.
    if (run.artFonTextureLod1) return LoadHDArtFont();
    const std::string bundleName = "uis/fonts_texture_lod1", assetName = "fontatlas_lod1.png";
    const auto onLoaded = [&state, bundleName, assetName](AssetBundle* bundle, LoadResult) {
        if (!HasArrived(bundle, FontType::ArtFont, LoadArtFont, "[FontAttachs] LoadArtFont：Fail. " + bundleName)) return;
        state = Run::LoadState::LODLoaded;
        run.artFontMaterial = run.artFontBundle ? run.artFontBundle->Load<Material>("fontatlas.mat") : nullptr;
        const Ref<Material>& material = run.artFontMaterial;
        run.artFonTextureLod1 = bundle->Load<Texture>(assetName);
        if (!material || !run.artFonTextureLod1) {
            run.artFontDirtyTextSet.clear();
            Log::Error("[FontAttachs] LoadArtFont：BigBug!!!! mat或者texture不存在, {0}, {1}", NameOf(material),
                       NameOf(run.artFonTextureLod1));
            return;
        }
        // The material is shared, so one assignment changes the texture for all art texts.
        material->properties.SetTexture("_MainTex", run.artFonTextureLod1);
        // Unlike `TakeEach`, this keeps the set, because the same texts must be redrawn when the
        // full texture arrives.
        for (const auto& [id, text] : run.artFontDirtyTextSet) {
            if (!text) continue;
            text->SetIsForceRenderingOff(false);
            Redraw(*text);
        }
        TellProfile(bundleName, assetName, *run.artFonTextureLod1);
        LoadHDArtFont();
        WebGLBundleCache::TryAssetBundleUnloadFalse(bundleName);
    };
    WebGLLoadUtility::DownloadAssetBundle(bundleName, onLoaded, LoadPriority::WxSync);
}

// Called only from `LoadArtFont` and its callback, which have already moved the state away from
// `None`; so there is no `Begin` here.
void FontAttachs::LoadHDArtFont() {
    const std::string bundleName = "uis/fonts_texture", assetName = "fontatlas.png";
    const auto onLoaded = [bundleName, assetName](AssetBundle* bundle, LoadResult) {
        // A retry goes through `LoadArtFont`, not directly here, so that the state becomes
        // `Loading` again. Until then, texts keep using the small texture.
        if (!HasArrived(bundle, FontType::ArtFont, LoadArtFont, "[FontAttachs] LoadHDArtFont：Fail, " + bundleName)) return;
        run.StateOf(FontType::ArtFont) = Run::LoadState::Loaded;
        const Ref<Material>& material = run.artFontMaterial;
        run.artFonTexture = bundle->Load<Texture>(assetName);
        if (!material || !run.artFonTexture) {
            run.artFontDirtyTextSet.clear();
            Log::Error("[FontAttachs] LoadHDArtFont：BigBug!!!! mat或者texture不存在, {0}, {1}", NameOf(material),
                       NameOf(run.artFonTexture));
            return;
        }
        material->properties.SetTexture("_MainTex", run.artFonTexture);
        TakeEach(run.artFontDirtyTextSet, Redraw);
        TellProfile(bundleName, assetName, *run.artFonTexture);
        WebGLBundleCache::TryAssetBundleUnloadFalse(bundleName);
        // Only now is the small texture unused: the material points to the full one, and the
        // waiting texts have been marked for redrawing.
        Destroy(std::exchange(run.artFonTextureLod1, nullptr));
    };
    WebGLLoadUtility::DownloadAssetBundle(bundleName, onLoaded, LoadPriority::UISprite);
}

void FontAttachs::LoadTitleFont() {
    Run::LoadState& state = run.StateOf(FontType::TitleTTF);
    if (state == Run::LoadState::Loaded) return ShowTitleTexts();
    if (!run.Begin(FontType::TitleTTF)) return;
    const auto onLoaded = [&state](AssetBundle* bundle, LoadResult) {
        if (!HasArrived(bundle, FontType::TitleTTF, LoadTitleFont, "[FontAttachs] LoadTitleTTF：Fail")) return;
        // If all users were disabled during the download, this stays `None`: the font is not
        // loaded from the bundle, and the next user starts afresh.
        state = Run::LoadState::None;
        if (!run.titleAttachs.empty()) {
            state = Run::LoadState::Loaded;
            run.titleFontAssetObj = bundle->Load<Font>(std::string(titleFontName) + ".ttf");
            if (!run.titleFontAssetObj) Log::Error("[FontAttachs] LoadTitleTTF：Fail");    // texts use the default font
            ShowTitleTexts();
        }
        WebGLBundleCache::TryAssetBundleUnloadFalse("title_ttfs");
    };
    WebGLLoadUtility::DownloadAssetBundle("title_ttfs", onLoaded, LoadPriority::SceneLow);
}

// Empties the waiting set, so when another title text is enabled later, only that one is updated.
void FontAttachs::ShowTitleTexts() {
    TakeEach(run.titleFontDirtyTextSet, [](Text& text) {
        text.SetFont(run.titleFontAssetObj);
        text.SetIsForceRenderingOff(false);
        Redraw(text);
    });
}

/// Returns whether a download has succeeded. After a failure, `load` starts it again when a pause is over, if texts still wait for
/// the font. Texts that are shown during the pause wait, too: numbers that pop up all the time must not request a damaged file
/// all the time.
bool FontAttachs::HasArrived(const AssetBundle* bundle, FontType fontType, void (*load)(), const std::string& failure) {
    RetryPause& pause = run.retryPauses[static_cast<std::size_t>(fontType)];
    if (bundle) {
        // A success resets the pause, so a later series of failures begins with a fresh one and is
        // logged again.
        pause = {};
        return true;
    }
    if (!pause.IsRepeated()) Log::Error(failure);
    run.StateOf(fontType) = Run::LoadState::Failed;
    const auto loadAgain = [fontType, load] {
        // Must come before `load`, since `Begin` accepts only `None`. If nobody waits, the state
        // stays `None`, and the next text starts the download without a pause.
        run.StateOf(fontType) = Run::LoadState::None;
        // Texts that were destroyed or hidden in the meantime remain in the set, but do not
        // justify another download.
        const auto isWaiting = [](const auto& entry) { return entry.second && entry.second->IsActiveAndEnabled(); };
        if (std::ranges::any_of(run.WaitingFor(fontType), isWaiting)) load();
    };
    SRPScheduler::Instance().Delay(loadAgain, pause.Start());
    return false;
}

void FontAttachs::OnGameStop() {
    // Replaces the state before destroying anything, so `run` no longer refers to these assets.
    // The art font's bundle and material are not destroyed explicitly; `old` just drops its
    // references at the end.
    const Run old = std::exchange(run, {});
    for (const Ref<Font>& font : old.fontSet) Destroy(font);
    Destroy(old.artFonTextureLod1);
    Destroy(old.artFonTexture);
    Destroy(old.titleFontAssetObj);
}

}    // namespace client
