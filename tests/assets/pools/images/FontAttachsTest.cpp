#include "assets/pools/images/FontAttachs.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "engine/content/BundleWriter.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/ui/graphics/Text.h"
#include "support/AttachFixture.h"

namespace client {
namespace {

class FontAttachsTest : public AttachFixture {
protected:
    ~FontAttachsTest() override { FontAttachs::OnGameStop(); }

    static Text& AddText(const std::string& fontType) {
        SceneObject& object = SceneObject::Create(fontType);
        object.SetActive(false);
        Text& text = *object.AddComponent<Text>();
        const Json record{{"fontType", fontType}};
        ReadFields(object.AddComponent<FontAttach>(), TypeOf<FontAttach>(), record, NoReferences());
        object.SetActive(true);
        return text;
    }
    static bool IsHidden(Text& text) {
        return CanvasRendererVisibles::IsCull(text.GetRenderer(), CanvasRendererVisibles::RenderingReason::ForceRenderingOff);
    }
    static std::string FontOf(Text& text) { return text.GetFontData().font ? text.GetFontData().font->name : ""; }
    static int CountDownloads(const std::function<void()>& action) {
        const int before = WebGLLoadUtility::totaDownloadCount;
        action();
        return WebGLLoadUtility::totaDownloadCount - before;
    }
};

TEST_F(FontAttachsTest, TheDefaultFontArrivesOnceForAllTexts) {
    Text& late = AddText("MainSceneDefaultTTF");
    Pass(5);
    EXPECT_EQ(FontOf(late), "") << "it never starts the download";
    EXPECT_FALSE(IsHidden(late));

    Text& missing = AddText("DefaultTTF");
    Pass(5);
    EXPECT_EQ(log.Count("[FontAttachs] LoadDefaultFont：Fail"), 1);
    EXPECT_TRUE(IsHidden(missing));

    Text& next = AddText("DefaultTTF");
    Publish("font_ttfs", {{"hkhtw7(p).ttf", "Font", Json::object()}});
    Wait(1);    // the font is requested again by itself
    Pass(5);
    for (Text* text : {&late, &missing, &next}) {
        EXPECT_EQ(FontOf(*text), "hkhtw7(p).ttf");
        EXPECT_FALSE(IsHidden(*text));
    }
    EXPECT_EQ(FontData::defaultFont, late.GetFont());
    EXPECT_EQ(FontOf(AddText("MainSceneDefaultTTF")), "hkhtw7(p).ttf");
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0) << "the font stays loaded without its file";

    FontAttachs::OnGameStop();
    FinishDestroys();
    EXPECT_FALSE(FontData::defaultFont);
}

TEST_F(FontAttachsTest, TextsFromBeforeTheFirstDownloadGetTheirFontWithTheNextOne) {
    Publish("font_ttfs", {{"hkhtw7(p).ttf", "Font", Json::object()}});
    Publish("title_ttfs", {{"title_ttf.ttf", "Font", Json::object()}});
    WebGLLoadUtility::Clear();
    Text &early = AddText("DefaultTTF"), &earlyTitle = AddText("TitleTTF");
    WebGLLoadUtility::Initialize("");
    AddText("DefaultTTF");
    AddText("TitleTTF");
    Pass(5);
    EXPECT_EQ(FontOf(early), "hkhtw7(p).ttf");
    EXPECT_EQ(FontOf(earlyTitle), "title_ttf.ttf");
}

TEST_F(FontAttachsTest, TheTitleFontGoesWithItsLastText) {
    Publish("title_ttfs", {{"title_ttf.ttf", "Font", Json::object()}});
    Text &first = AddText("TitleTTF"), &second = AddText("TitleTTF");
    EXPECT_TRUE(IsHidden(first) && IsHidden(second));
    Pass(5);
    EXPECT_FALSE(IsHidden(first) || IsHidden(second));
    const Ref<Font> font = first.GetFontData().font;
    ASSERT_TRUE(font);

    first.owner.SetActive(false);
    EXPECT_EQ(FontOf(first), "");
    EXPECT_EQ(FontOf(AddText("TitleTTF")), "title_ttf.ttf") << "at once, as it is loaded";
    Pass();
    EXPECT_TRUE(font);
    for (SceneObject* object : Scene::Roots()) object->SetActive(false);
    Pass();
    EXPECT_FALSE(font);

    // A text that is disabled during the download releases nothing, and the next text still gets the font.
    first.owner.SetActive(true);
    first.owner.SetActive(false);
    Pass(5);
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);
    second.owner.SetActive(true);
    Pass(5);
    EXPECT_EQ(FontOf(second), "title_ttf.ttf");

    // After a restart, the old texts are disabled, and no longer count.
    FontAttachs::OnGameStop();
    second.owner.SetActive(false);
    Text& next = AddText("TitleTTF");
    Pass(5);
    EXPECT_EQ(FontOf(next), "title_ttf.ttf");
    EXPECT_FALSE(IsHidden(next));
}

TEST_F(FontAttachsTest, TheArtFontIsFirstCoarseThenSharp) {
    const int before = Object::CountByType()["Texture"];
    Text& early = AddText("ArtFont");
    EXPECT_EQ(log.Count("fonts_bundle不存在"), 1);
    EXPECT_TRUE(IsHidden(early));

    Publish("uis/fonts_bundle", {{"fontatlas.mat", "Material", Json::object()}});
    WebGLLoadUtility::DownloadAssetBundle(
        "uis/fonts_bundle", [](AssetBundle*, LoadResult) {}, LoadPriority::Sync);
    Pass(5);
    const auto picture = [fonts = WebGLBundleCache::PeekAssetBundle("uis/fonts_bundle")] {
        fonts->DropUnused();    // as when memory is short and no text uses the material
        const Ref<Texture> texture = fonts->Load<Material>("fontatlas.mat")->GetTexture("_MainTex");
        return texture ? texture->name : "";
    };
    Publish("uis/fonts_texture_lod1", {{"fontatlas_lod1.png", "Texture", Json::object()}});
    Text& text = AddText("ArtFont");
    Pass(5);
    EXPECT_FALSE(IsHidden(early) || IsHidden(text));
    EXPECT_EQ(picture(), "fontatlas_lod1.png");
    EXPECT_EQ(log.Count("[FontAttachs] LoadHDArtFont：Fail, uis/fonts_texture"), 1);
    EXPECT_FALSE(IsHidden(AddText("ArtFont"))) << "the small texture is enough";

    Publish("uis/fonts_texture", {{"fontatlas.png", "Texture", Json::object()}});
    Wait(1);
    Pass(5);
    EXPECT_EQ(picture(), "fontatlas.png");
    EXPECT_EQ(Object::CountByType()["Texture"], before + 1) << "the small texture is destroyed";
    EXPECT_FALSE(IsHidden(AddText("ArtFont")));
}

TEST_F(FontAttachsTest, TheBuiltInFontComesWithTheApp) {
    EXPECT_EQ(FontOf(AddText("BuildinMinTTF")), "") << "without the file, the system font is used";
    BundleWriter writer("ttf");
    writer.Add("fzlthk_min.ttf", "Font", Json::object());
    WriteFile(package / "ttf", writer.Write());
    EXPECT_EQ(FontOf(AddText("BuildinMinTTF")), "fzlthk_min.ttf");
}

}    // namespace
}    // namespace client
