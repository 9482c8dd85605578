#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "render/kernel/SRPEngine.h"
#include "ui/effects/materials/UIBlur.h"
#include "ui/effects/materials/UIGrayscale.h"
#include "ui/emoji/EmojiFixture.h"
#include "ui/order/UIGrey.h"

namespace client {
namespace {

/// Compares the pixels that are really drawn.
class EmojiPicture : public EmojiFixture {
protected:
    EmojiPicture() : EmojiFixture(false) {}

    void Draw(const std::string& name) {
        RunFrame();
        Graphics::Render();
        pixels = Screen::ReadPixels();
        std::filesystem::create_directories(Path(BUILD_DIR) / "pictures");
        ASSERT_TRUE(Screen::SavePicture(Path(BUILD_DIR) / "pictures" / (name + ".png")));
    }
    int Count(Color32 color) const { return static_cast<int>(std::count(pixels.begin(), pixels.end(), color)); }

    std::vector<Color32> pixels;
};

TEST_F(EmojiPicture, OneDownloadServesAllTextsAndUntilThenEmojisAreInvisible) {
    AddText("x[a]", {10, 200}, 40);
    AddText("[b]<flash>y</flash><line>z</line>", {10, 100}, 40);
    Draw("emojis before their atlas");
    EXPECT_EQ(Count(atlasColors[0]) + Count(atlasColors[1]), 0);
    EXPECT_GT(Count(white), 100);
    EXPECT_EQ(WebGLLoadUtility::downloadedAsstetBundleCount, 1);
    LoadAtlas();
    Draw("emojis");
    EXPECT_GT(Count(atlasColors[0]), 400);
    EXPECT_GT(Count(atlasColors[1]), 400);
    EXPECT_EQ(WebGLLoadUtility::downloadedAsstetBundleCount, 1);
}

TEST_F(EmojiPicture, FlashingLettersFadeAndComeBack) {
    AddText("<flash>MMMM</flash>", {10, 200}, 40);
    std::vector<int> brightest;
    for (int frame = 0; frame < 12; ++frame) {    // 0.1 s each
        Draw("flashing letters");
        const auto isDarker = [](const Color32& a, const Color32& b) { return a.r < b.r; };
        brightest.push_back(std::max_element(pixels.begin(), pixels.end(), isDarker)->r);
    }
    const auto [low, high] = std::minmax_element(brightest.begin(), brightest.end());
    EXPECT_LT(*low, 100);
    EXPECT_GT(*high, 200);
}

TEST_F(EmojiPicture, BothKindsOfMasksClipEmojis) {
    SceneObject& stencil = Add("Stencil", {0, 200, 100, 100});
    AddImage(stencil, {0, 0, 0, 1});
    stencil.AddComponent<Mask>();
    SceneObject& window = Add("Window", {0, 0, 100, 100});
    window.AddComponent<RectMask2D>();
    for (SceneObject* mask : {&stencil, &window}) {
        EmojiText& text = AddText(mask == &window ? "[a]" : "[b]", {80, 20}, 60);
        text.owner.SetParent(mask, false);
    }
    RunFrame();    // the mask copies the material before the atlas is loaded
    LoadAtlas();
    Draw("masked emojis");
    const int side = 51;
    for (const int color : {0, 1}) {
        EXPECT_GT(Count(atlasColors[static_cast<std::size_t>(color)]), 10 * side) << color;
        EXPECT_LT(Count(atlasColors[static_cast<std::size_t>(color)]), 20 * side) << color;
    }
}

TEST_F(EmojiPicture, EmojisOfGreyTextsAreGreyAndNeverPlaceholders) {
    shaders.push_back(Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders/UIEffect.shader").value()));
    const Ref<Material> grey = Material::Create(shaders.back());
    grey->SetKeyword("UIEFFECT_GRAYSCALE", true);
    EmojiText& text = AddText("no emoji yet", {10, 200}, 40);
    text.owner.AddComponent<UIGrey>()->SetIsGrey(true, grey);
    RunFrame();
    text.SetText("[a]");
    AddText("[b]", {10, 100}, 40).owner.AddComponent<UIGrayscale>()->SetGrayScale(255);
    AddText("[c]", {10, 10}, 40).owner.AddComponent<UIBlur>()->SetBlur(9);    // can't be blurred, and stays as it is
    RunFrame();
    LoadAtlas();
    Draw("grey emojis");
    for (const Color32 color : {Color32(76, 76, 76), Color32(150, 150, 150), atlasColors[2]}) EXPECT_GT(Count(color), 400);
    EXPECT_EQ(Count(atlasColors[0]) + Count(atlasColors[1]) + Count(white), 0);
}

using EmojiAtlas = EmojiFixture;

TEST_F(EmojiAtlas, AFailedDownloadIsRepeatedAfterAPauseWhileATextNeedsIt) {
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    SRPEngine::isAutoUpdate = false;
    RenderPipelineAsset::SetActive(nullptr);    // the other tests draw without it
    const auto wait = [this](double seconds) {
        content->Pass(seconds);
        SRPEngine::ExecuteUpdate();
    };
    wait(0.01);
    WebGLAssetBundleManifest::Clear();
    AddText("no emoji");
    EXPECT_EQ(content->log.Count("[EmojiTexts] TryLoadEmoj 失败: uis/emoji_atlas"), 0);
    EmojiText& text = AddText("[a]");
    EXPECT_EQ(content->log.Count("[EmojiTexts] TryLoadEmoj 失败: uis/emoji_atlas"), 1);
    PublishAtlas();
    AddText("[b]").owner.SetActive(false);
    EXPECT_EQ(WebGLLoadUtility::downloadedAsstetBundleCount, 0) << "a new text waits, too";
    text.owner.SetActive(false);
    wait(1);
    EXPECT_EQ(WebGLLoadUtility::downloadedAsstetBundleCount, 0) << "no text needs it";
    text.owner.SetActive(true);
    LoadAtlas();
}

TEST_F(EmojiAtlas, ANewGameLoadsTheAtlasAgain) {
    EmojiText& text = AddText("");
    text.owner.SetActive(false);
    text.SetText("[a]");
    EXPECT_EQ(WebGLLoadUtility::downloadedAsstetBundleCount, 0);
    text.owner.SetActive(true);
    LoadAtlas();
    WebGLLoadUtility::Clear();
    EmojiTexts::OnGameStop();
    EXPECT_FALSE(EmojiTexts::HasTexture());
    text.ForceSetAllDirty();    // must not start a download, which would never finish
    DestroyNow(&text.owner);
    WebGLLoadUtility::Initialize("");
    LoadSettings();
    AddText("[a]");
    EXPECT_FALSE(EmojiTexts::HasTexture());
    LoadAtlas();
}

TEST_F(EmojiAtlas, ANewPixelRatioReachesHiddenTextsToo) {
    EmojiText& text = AddText("nnnnn");
    text.owner.SetActive(false);
    const Vector2 size = text.GetRectSize();
    text.GetRectTransform()->SetSizeDelta({1, 1});
    EmojiTexts::OnPixelRatioChanged();
    EXPECT_EQ(text.GetRectSize(), size);
}

}    // namespace
}    // namespace client
