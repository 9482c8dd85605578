#include <algorithm>

#include "assets/pools/warmup/TextWarmup.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Scene.h"
#include "run/GameFixture.h"

namespace client {
namespace {

constexpr std::string_view kinds[] = {"DefaultTTF", "MainSceneDefaultTTF", "ArtFont", "BuildinMinTTF", "TitleTTF"};
constexpr int rowHeight = 24;

class FontTest : public GameFixture {
protected:
    /// Starts a game that shows one line of text in each kind of font, from top to bottom.
    void StartWithLines(const std::string& script = "") {
        const Json whole{{"type", "RectTransform"}, {"anchorMin", {0, 0}}, {"anchorMax", {1, 1}}, {"sizeDelta", {0, 0}}};
        Json lines{{{"components", {whole, {{"type", "Image"}, {"color", "#000000"}}}}}};
        for (std::size_t i = 0; i < std::size(kinds); ++i) {
            const Json place{{"type", "RectTransform"},
                             {"anchorMin", {0, 1}},
                             {"anchorMax", {1, 1}},
                             {"sizeDelta", {0, rowHeight}},
                             {"anchoredPosition", {0, -rowHeight * (0.5 + static_cast<double>(i))}}};
            Json text{{"type", "Text"}, {"text", "123"}, {"fontData", {{"fontSize", 18}, {"alignment", "MiddleCenter"}}}};
            if (kinds[i] == "ArtFont") text["fontData"]["font"] = "@uis/fonts_bundle:numbers.font";
            lines.push_back(
                {{"name", kinds[i]}, {"components", {place, text, {{"type", "FontAttach"}, {"fontType", kinds[i]}}}}});
        }
        const Json font{{"type", "Font"}, {"file", "$font:DejaVuSerif.ttf"}};
        const Json warmed{{"type", "TextWarmupSetting"}, {"textList", {{{"fontSize", 18}, {"content", "云海之岛"}}}}};
        const Json screen{{"components", {{{"type", "Canvas"}}}}, {"children", lines}};
        Start(
            R"(SceneObjects.Create("lines", "lines.template", false, function(_, lines) lines.name = "Lines" end, LoadPriority.High)
            )" + script,
            Json::object(),
            {{"bundles/lines/lines.template.json", screen.dump()},
             {"bundles/font_ttfs/hkhtw7(p).ttf.json", font.dump()},
             {"app/ttf/fzlthk_min.ttf.json", font.dump()},
             {"bundles/misc/bundle/textwarmup.asset.json", warmed.dump()}});
    }
    /// The kinds of font whose line is visible in the picture.
    static std::string Seen() {
        const std::vector<Color32> screen = Screen::ReadPixels();
        const int width = Screen::GetWidth(), height = Screen::GetHeight();
        std::string seen;
        for (int i = 0; i < static_cast<int>(std::size(kinds)); ++i) {
            const auto end = screen.begin() + (height - i * rowHeight) * width;
            const int ink = static_cast<int>(
                std::count_if(end - rowHeight * width, end, [](const Color32& pixel) { return pixel.r > 200 && pixel.g > 100; }));
            if (ink > 10) seen += std::string(kinds[i]) + " ";
        }
        return seen;
    }
    static SceneObject& Line(const std::string& kind) { return *Scene::Find("Lines/" + kind); }
};

TEST_F(FontTest, EachLineShowsWhenItsFontHasArrived) {
    StartWithLines();
    const std::string coarse = FindDownload("/uis/fonts_texture_lod1"), sharp = FindDownload("/uis/fonts_texture");
    const std::string title = FindDownload("/title_ttfs"), plain = FindDownload("/font_ttfs");
    SetAnswers({{coarse, ""}, {sharp, ""}, {title, ""}, {plain, ""}});
    ASSERT_TRUE(RunUntil(
        [&] { return log.Count("LoadDefaultFont：Fail") && log.Count("LoadArtFont：Fail") && log.Count("LoadTitleTTF：Fail"); }));
    EXPECT_EQ(Seen(), "MainSceneDefaultTTF BuildinMinTTF ") << "the other fonts could not be downloaded";

    // Once the server has the files, the texts get their fonts by themselves.
    SetAnswers({{sharp, ""}});
    TakeRequests();
    ASSERT_TRUE(RunUntil([&] { return log.Count("LoadHDArtFont：Fail") > 0; }));
    EXPECT_THAT(Seen(), testing::HasSubstr("ArtFont")) << "with the small version of its picture";
    SetAnswers({});
    ASSERT_TRUE(RunUntil([] { return Seen() == "DefaultTTF MainSceneDefaultTTF ArtFont BuildinMinTTF TitleTTF "; }));
    RunFrames(5);
    const std::vector<std::string> requests = TakeRequests();
    for (const std::string& file : {plain, title}) EXPECT_EQ(std::count(requests.begin(), requests.end(), file), 1) << file;

    // The title's font is unloaded with the title. Next time it is loaded from the disk.
    const int fonts = Object::CountByType()["Font"];
    Line("TitleTTF").SetActive(false);
    RunFrames(2);
    EXPECT_EQ(Object::CountByType()["Font"], fonts - 1);
    Line("TitleTTF").SetActive(true);
    ASSERT_TRUE(RunUntil([&] { return Object::CountByType()["Font"] == fonts; }));
    RunFrames(2);
    EXPECT_EQ(Seen(), "DefaultTTF MainSceneDefaultTTF ArtFont BuildinMinTTF TitleTTF ");
    EXPECT_EQ(TakeRequests().size(), 0u);
}

TEST_F(FontTest, LettersAreDrawnWhileThePlayerLogsIn) {
    StartWithLines("GameRoot.Instance:PreDownloadLuaBundles(function() end, function() end)");
    ASSERT_TRUE(RunUntil([] { return Scene::Find("Lines"); }));
    EXPECT_FALSE(TextWarmup::IsAllWamupComplete());
    EXPECT_TRUE(RunUntil(TextWarmup::IsAllWamupComplete));
}

}    // namespace
}    // namespace client
