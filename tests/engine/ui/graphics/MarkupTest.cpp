// Players can send each other any text. Even the worst one must not change the texts next to it, or cost time in later frames.
#include <random>

#include "engine/graphics/components/Camera.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Text.h"
#include "support/AllocationCounter.h"
#include "support/Markups.h"
#include "support/Rounds.h"

namespace engine {
namespace {

class MarkupTest : public UIFixture {
protected:
    MarkupTest() : UIFixture(false) {
        SceneObject::Create("Camera").AddComponent<Camera>();    // clears the screen
    }
    Text& AddText(const Rectangle& place, const std::string& text) {
        Text& made = *Add("Text", place).AddComponent<Text>();
        made.SetText(text);
        return made;
    }
    /// The pixels in a part of the screen.
    static std::vector<Color32> Picture(const Rectangle& part) {
        RunFrame();
        Graphics::Render();
        const std::vector<Color32> screen = Screen::ReadPixels();
        std::vector<Color32> pixels;
        for (int y = static_cast<int>(part.y); y < static_cast<int>(part.Top()); ++y)
            for (int x = static_cast<int>(part.x); x < static_cast<int>(part.Right()); ++x)
                pixels.push_back(screen[static_cast<std::size_t>(y * Screen::GetWidth() + x)]);
        return pixels;
    }
};

TEST_F(MarkupTest, ExtremeMarkupDoesNotChangeOtherTexts) {
    const std::pair<const char*, std::string> cases[] = {
        {"every letter there is", Repeat(Letter)},
        {"giant letters", Repeat([](int i) { return "<size=2000000>" + Letter(i) + "</size>"; })},
        {"large letters", Repeat([](int i) { return "<size=" + std::to_string(100 + i % 900) + ">" + Letter(i) + "</size>"; })},
        {"one letter in hundreds of sizes", Repeat([](int i) { return "<size=" + std::to_string(i + 1) + ">国</size>"; })},
        {"unknown letters", Repeat([](int i) {
             std::string letter;
             AppendCharacter(letter, static_cast<char32_t>(0x80000 + i));
             return letter;
         })},
        {"broken characters", Repeat([](int i) { return std::string(1, static_cast<char>(0x80 + i % 128)); })},
    };
    const Rectangle corner{0, 250, 200, 50};
    AddText(corner, "金币 12345 <b>国</b>");
    Text& clock = AddText({0, 220, 100, 20}, "0:00");
    const std::vector<Color32> before = Picture(corner);
    ASSERT_GT(std::count(before.begin(), before.end(), Color32(255, 255, 255)), 10);

    for (const auto& [name, markup] : cases) {
        SCOPED_TRACE(name);
        Text& bad = AddText({0, 0, 400, 200}, markup);
        bad.SetVerticalOverflow(VerticalWrapMode::Overflow);
        bad.SetColor({1, 1, 1, 0.01f});    // its letters may cover the others
        bad.GetRectTransform()->SetAnchoredPosition({0, -100000});
        EXPECT_TRUE(Picture(corner) == before);
        for (int frame = 0; frame < 5; ++frame) RunFrame();    // the font's texture may start over a few times
        const Ref<Font> font = Font::System();
        const unsigned version = font->GetVersion();
        int allocations = 0;
        for (int second = 10; second < 20; ++second) {
            if (second == 13) allocations = CountAllocations();
            clock.SetText(second == 10 ? "0123456789:" : "0:" + std::to_string(second));
            RunFrame();
        }
        EXPECT_EQ(CountAllocations(), allocations);
        EXPECT_EQ(font->GetVersion(), version) << "the letters were drawn once";
        EXPECT_TRUE(Picture(corner) == before);
        EXPECT_LE(bad.GetRenderer().mesh->GetVertexCount(), 65'000) << "an outline makes five times as much of it";
        DestroyNow(&bad.owner);
    }
    EXPECT_LE(Font::System()->GetTexture()->GetWidth(), 4096);
}

TEST_F(MarkupTest, ManyExtremeTextsStopRebuildingTheFont) {
    const Rectangle corner{0, 250, 200, 50};
    AddText(corner, "金币 12345");
    const std::vector<Color32> before = Picture(corner);
    for (int i = 0; i < 12; ++i) {
        // Each text has its own sizes, so they share no letters.
        const auto piece = [&](int letter) { return i == 0 && letter == 0 ? "" : Letter(letter); };
        Text& bad = AddText({0, -1000, 400, 200}, Repeat(piece, 16 * 1024));
        bad.SetFontSize(50 + i);
        bad.SetVerticalOverflow(VerticalWrapMode::Overflow);
    }
    for (int frame = 0; frame < 10; ++frame) RunFrame();
    const unsigned version = Font::System()->GetVersion();
    for (int frame = 0; frame < 10; ++frame) RunFrame();
    EXPECT_EQ(Font::System()->GetVersion(), version);
    EXPECT_TRUE(Picture(corner) == before);
}

TEST_F(MarkupTest, NoMarkupMakesABrokenMesh) {
    const int count = Rounds(300);
    const std::string_view pieces[] = {
        "<b>", "</b>", "<i>", "</i>",    "<size=30>",   "</size>",  "<size=",           "<size=-5>",   "<",        ">",
        "/",   "=",    "</",  "<color=", "<color=red>", "</color>", "<size=999999999>", "\xff",        "\xe4\xbd", "你",
        "👍",   "a",    " ",   "\n",      "\t",          "-5%",      "<material=1>",     "</material>", "<B>",      "\xc2\xa0"};
    const float lineSpacings[] = {-1, 0, 0.5f, 1, 2, 1e38f, INFINITY, NAN};
    std::mt19937 dice(std::random_device{}());
    const unsigned seed = IsLongRun() ? dice() : 15;
    dice.seed(seed);
    const auto roll = [&](std::size_t sides) { return dice() % sides; };
    Text& text = AddText({0, 0, 300, 200}, "");
    text.owner.AddComponent<Shadow>();
    for (int i = 0; i < count; ++i) {
        SCOPED_TRACE(Format("seed {0}, markup {1}", seed, i));
        std::string markup;
        for (std::size_t length = roll(60); length > 0; --length) markup += pieces[roll(std::size(pieces))];
        text.SetBestFit(roll(4) == 0);
        text.SetLineSpacing(lineSpacings[roll(std::size(lineSpacings))]);
        text.SetFontSize(static_cast<int>(roll(60)) - 5);
        text.SetVerticalOverflow(roll(2) ? VerticalWrapMode::Overflow : VerticalWrapMode::Truncate);
        text.SetText(markup);
        RunFrame();
        const MeshBuilder& mesh = *text.GetRenderer().mesh;
        ASSERT_TRUE(std::all_of(mesh.positions.begin(), mesh.positions.end(), [](const Vector3& position) {
            return std::isfinite(position.x) && std::isfinite(position.y);
        })) << markup;
        ASSERT_TRUE(std::all_of(mesh.indices.begin(), mesh.indices.end(),
                                [&](std::uint32_t index) { return index < mesh.positions.size(); }));
        ASSERT_LE(text.GetGenerator().GetVisibleCharacterCount(), static_cast<int>(ToCharacters(markup).size()));
    }
}

TEST_F(MarkupTest, ALineThatIsWrittenAnewAllocatesNothing) {
    Text& text = AddText({0, 0, 300, 60}, "");
    DrawList draws;
    const auto allocationsOfALine = [&] {
        const std::string lines[] = {"<b>云海</b> <color=#ff8000>之</color> 12, a line that is not short",
                                     "<i>海云</i> <color=#00ff80>岛</color> 34, a line that is not short"};
        int before = 0;
        for (int i = 0; i < 12; ++i) {
            if (i == 6) before = CountAllocations();
            text.SetText(lines[i % 2]);
            RunFrame();
            draws.items.clear();
            DrawSource::CollectAll(draws);
        }
        return CountAllocations() - before;
    };
    EXPECT_EQ(allocationsOfALine(), 0);
    text.owner.AddComponent<Outline>();
    EXPECT_EQ(allocationsOfALine(), 0) << "with an outline";
    text.owner.AddComponent<Shadow>();
    EXPECT_EQ(allocationsOfALine(), 0) << "with a shadow too";
}

}    // namespace
}    // namespace engine
