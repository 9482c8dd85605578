#include "ui/emoji/EmojiFixture.h"

#include "engine/ui/controls/Button.h"
#include "ui/emoji/EmojiTextShadow.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

/// A quad of a text's mesh.
struct Drawn {
    char kind = 0;    // a letter: "."; a flashing one: "!"; an underline: "_"; an emoji: its key, "A" for several cells
    Rectangle place;
    Color32 color;
};

std::vector<Drawn> DrawnBy(EmojiText& text) {
    std::vector<Drawn> quads;
    const MeshBuilder& mesh = *text.GetRenderer().mesh;
    for (std::size_t i = 0; i + 5 < mesh.indices.size(); i += 6) {
        const UIVertex first = mesh.GetVertex(static_cast<int>(mesh.indices[i])),
                       third = mesh.GetVertex(static_cast<int>(mesh.indices[i + 2]));
        const Vector2 low = glm::min(first.position, third.position), high = glm::max(first.position, third.position);
        const Vector2 emoji = glm::min(Vector2(first.uv1), Vector2(third.uv1)) * 4.0f;
        Drawn quad{'.', {low.x, low.y, high.x - low.x, high.y - low.y}, first.color};
        if (emoji.x > 0) quad.kind = static_cast<char>('a' + static_cast<int>(emoji.x) + 4 * static_cast<int>(emoji.y));
        if (emoji.x < 0) quad.kind = '!';
        if (emoji.x == 0 && first.uv0 == third.uv0) quad.kind = '_';
        quads.push_back(quad);
    }
    return quads;
}

std::string KindsOf(const std::vector<Drawn>& quads) {
    std::string kinds;
    for (const Drawn& quad : quads) kinds += quad.kind;
    return kinds;
}

using EmojiTextTest = EmojiFixture;

TEST_F(EmojiTextTest, EmojisSitOnTheirOwnCharacters) {
    const std::pair<const char*, const char*> cases[] = {
        {"x[a]y[b]", ".a.b"},
        {"<nope>[a]</nope>x", "......a........"},    // no tag: the letters show
        {"<color=nope>[a]</color>x", "............a........."},
        {"<B>[a]</b>x", "a."},
        {"\t[a]\n\t[b]x", "ab."},
        {"<b>[c]</b></i>[d]<i>", "c....d..."},
        {"你[a] [b]", ".ab"},
        {"<color=#ff0000>[a]</color>[b]", "ab"},
        {"[A]", "a"},
    };
    for (const auto& [markup, kinds] : cases) {
        EmojiText& text = AddText(markup);
        text.SetHorizontalOverflow(HorizontalWrapMode::Overflow);
        RunFrame();
        const std::vector<Drawn> quads = DrawnBy(text);
        EXPECT_EQ(KindsOf(quads), kinds) << markup;
        // Each quad is where the text generator has placed its letter or placeholder.
        auto quad = quads.begin();
        for (const TextGenerator::Quad& letter : text.GetGenerator().GetQuads()) {
            if (letter.place.width <= 0) continue;
            ASSERT_NE(quad, quads.end()) << markup;
            EXPECT_NEAR(quad->place.x, letter.place.x, 0.01f) << markup;
            EXPECT_NEAR(quad->place.Center().y, letter.place.Center().y, 0.01f) << markup;
            ++quad;
        }
        DestroyNow(&text.owner);
    }
}

TEST_F(EmojiTextTest, ALongEmojiGoesOnInTheNextRowOfTheAtlas) {
    EmojiText& text = AddText("[long]x");
    RunFrame();
    const std::vector<Drawn> quads = DrawnBy(text);
    ASSERT_EQ(KindsOf(quads), "ce.");
    EXPECT_FLOAT_EQ(quads[0].place.width, 2 * quads[1].place.width);
    EXPECT_FLOAT_EQ(quads[0].place.Right(), quads[1].place.x);
    EXPECT_FLOAT_EQ(quads[1].place.height, quads[1].place.width);
    EXPECT_LT(quads[1].place.Right(), quads[2].place.x);
}

TEST_F(EmojiTextTest, ALongEmojiMovesToTheNextLineAsAWhole) {
    int moved = 0;
    for (int letters = 1; letters < 40; ++letters) {
        EmojiText& text = AddText(std::string(static_cast<std::size_t>(letters), 'n') + "[long]", {10, 10}, 18);
        RunFrame();
        const std::vector<Drawn> quads = DrawnBy(text);
        ASSERT_EQ(KindsOf(quads), std::string(static_cast<std::size_t>(letters), '.') + "ce") << letters;
        const Drawn* emoji = &quads[static_cast<std::size_t>(letters)];
        EXPECT_EQ(emoji[0].place.y, emoji[1].place.y);
        EXPECT_LT(emoji[1].place.Right(), text.GetRectSize().x + 1) << letters;
        const bool isMoved = text.GetGenerator().GetLines().size() > 1 && emoji[0].place.x < 2;
        moved += isMoved;
        const auto isSameLine = [&](int a, int b) {
            return EmojiTextUtil::IsSameLine(text.GetHandleID(), text.GetGenerator(), a, b);
        };
        EXPECT_TRUE(isSameLine(letters, letters + 2)) << letters;
        EXPECT_EQ(isSameLine(letters - 1, letters), !isMoved) << letters;
        DestroyNow(&text.owner);
    }
    EXPECT_GT(moved, 3);
}

TEST_F(EmojiTextTest, LongEmojisAreLaidOutAgainWhenLettersGetAnotherWidth) {
    const std::function<void(EmojiText&)> changes[] = {
        [](EmojiText& text) { text.SetFontStyle(FontStyle::Bold); },
        [](EmojiText& text) { text.SetRichText(false); },    // tags that the parser has added must not show
        [](EmojiText& text) { text.GetCanvas()->SetScaleFactor(0.6f); },
    };
    const auto placesIn = [](EmojiText& text) {
        RunFrame();
        std::vector<float> places;
        for (const Drawn& quad : DrawnBy(text)) places.insert(places.end(), {quad.place.x, quad.place.y});
        return places;
    };
    for (const auto& change : changes)
        for (int letters = 8; letters < 20; ++letters) {
            EmojiText& text = AddText("");
            text.SetLongIconScale(1.2f);
            text.SetText(std::string(static_cast<std::size_t>(letters), 'n') + "[long]x");
            RunFrame();
            change(text);
            const std::vector<float> places = placesIn(text);
            text.ForceSetAllDirty();
            EXPECT_EQ(places, placesIn(text)) << letters;
            canvas->SetScaleFactor(1);
            DestroyNow(&text.owner);
        }
}

TEST_F(EmojiTextTest, ATextThatWasNeverActiveHasItsSize) {
    const std::string markup = "<button><7>Look</button> [a]";
    const float width = AddText(markup).GetPreferredWidth();
    SceneObject& closed = Add("Closed", {0, 0, 10, 10});
    closed.SetActive(false);
    SceneObject& object = Add("Text", closed, {0, 0, 10, 10});
    EmojiText& text = *object.AddComponent<EmojiText>();
    text.SetFontSize(20);
    text.SetText(markup);
    EXPECT_EQ(text.GetPreferredWidth(), width);
    EXPECT_TRUE(text.HasEmoji());
    EXPECT_EQ(Clone(object, &closed).GetComponent<EmojiText>()->GetPreferredWidth(), width);

    const int handle = text.GetHandleID();
    DestroyNow(&object);
    RunFrame();
    EXPECT_EQ(EmojiTextUtil::AllocEmojiTextHandle(), handle) << "it is free again";
    EmojiTextUtil::ReleaseEmojiTextHandle(handle);
}

TEST_F(EmojiTextTest, UnderlinesFollowTheirLettersOverTwoLines) {
    EmojiText& text = AddText("ab <line>cdefghijklmnopq rstuvwxyz</line> <color=red>1<line>2</line></color>");
    RunFrame();
    ASSERT_THAT(text.GetGenerator().GetLines(), SizeIs(2));
    std::vector<Drawn> lines = DrawnBy(text), letters = lines;
    std::erase_if(lines, [](const Drawn& quad) { return quad.kind != '_'; });
    std::erase_if(letters, [](const Drawn& quad) { return quad.kind == '_'; });
    ASSERT_THAT(lines, SizeIs(3));
    EXPECT_EQ(lines[0].place.x, letters[2].place.x);
    EXPECT_EQ(lines[2].place.x, letters.back().place.x);
    EXPECT_FLOAT_EQ(lines[2].place.width, letters.back().place.width);
    EXPECT_LE(lines[2].place.Top(), letters.back().place.y + 0.01f);
    EXPECT_EQ(lines[2].color, Color32(255, 0, 0));
    EXPECT_GT(lines[2].place.height, 0);
    // The first one ends with its line, and the second one begins the next.
    EXPECT_GT(lines[0].place.y, lines[1].place.Top());
    EXPECT_EQ(lines[1].place.x, letters[static_cast<std::size_t>(text.GetGenerator().GetLines()[1].firstCharacter - 1)].place.x);
}

TEST_F(EmojiTextTest, OnlyItsLinksTakeTheTap) {
    SceneObject& behind = Add("Behind", {0, 0, 400, 300});
    AddImage(behind);
    int behindTaps = 0;
    behind.AddComponent<Button>()->onClick.AddListener([&] { ++behindTaps; });
    EmojiText& text =
        AddText("ab <button><3>cdefghi [b] jklmnopqrstuvw</button> xyz <button><4>1</button>--<button><4>2</button>");
    std::vector<int> heard;
    for (const int link : {3, 4}) text.AddClickListener([&heard, link](float, float) { heard.push_back(link); }, link);
    RunFrame();
    ASSERT_THAT(text.GetGenerator().GetLines(), SizeIs(2));

    const std::string links = ".." + std::string(22, '3') + "...4..4";
    const std::vector<Drawn> letters = DrawnBy(text);
    ASSERT_EQ(letters.size(), links.size());
    for (std::size_t i = 0; i < links.size(); ++i) {
        heard.clear();
        behindTaps = 0;
        Click(letters[i].place.Center() + Vector2(10, 200));
        if (links[i] == '.') {
            EXPECT_THAT(heard, IsEmpty()) << i;
            EXPECT_EQ(behindTaps, 1) << i;
        } else {
            EXPECT_THAT(heard, ElementsAre(links[i] - '0')) << i;
            EXPECT_EQ(behindTaps, 0) << i;
        }
    }
}

TEST_F(EmojiTextTest, ALinkMayThrowOrDestroyItsText) {
    EmojiText& text = AddText("<button>MMM</button>");
    const Ref<EmojiText> held = &text;
    int calls = 0;
    text.AddClickListener(
        [&](float, float) {
            ++calls;
            throw std::runtime_error("on purpose");
        },
        -1);
    RunFrame();
    Click({20, 210});
    EXPECT_EQ(content->log.Count("on purpose"), 1);
    text.AddClickListener(
        [&](float x, float) {
            ++calls;
            EXPECT_EQ(x, 20);
            held->Clear();
            DestroyNow(&held->owner);
        },
        -1);
    Click({20, 210});
    EXPECT_EQ(calls, 2);
    EXPECT_FALSE(held);
}

TEST_F(EmojiTextTest, ShadowsLieUnderLettersAlone) {
    EmojiText& text = AddText("x[a]<line>y</line>[long]z");
    text.owner.AddComponent<EmojiTextShadow>()->SetEffectDistance({2, -1000});
    RunFrame();
    const std::vector<Drawn> quads = DrawnBy(text);
    ASSERT_EQ(KindsOf(quads),
              ".._."
              ".a._ce.");
    for (int i = 0; i < 4; ++i) EXPECT_EQ(quads[static_cast<std::size_t>(i)].color, Color32(0, 0, 0, 128));
    EXPECT_EQ(quads[0].place.x, quads[4].place.x + 2);
    EXPECT_EQ(quads[0].place.y, quads[4].place.y - 600);
}

TEST_F(EmojiTextTest, ItsSizeFollowsTheTextBetweenTwoWidths) {
    EmojiText& text = AddText("");
    const Vector2 empty = text.GetRectSize();
    EXPECT_EQ(empty.x, 21);
    text.SetText("nnnnnn");
    const Vector2 one = text.GetRectSize();
    EXPECT_NEAR(one.x, text.GetPreferredWidth() + 1, 0.01f);
    text.SetText("nnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnn");
    EXPECT_EQ(text.GetRectSize().x, 201);
    EXPECT_GT(text.GetRectSize().y, 1.8f * one.y);
    text.SetText("nnnnnn");
    EXPECT_EQ(text.GetRectSize(), one);
    text.SetIconScale(3);
    text.SetText("[a]");
    const float high = text.GetRectSize().y;
    EXPECT_GT(high, 2 * one.y);
    text.SetNotChangeHeight(true);
    EXPECT_NEAR(text.GetRectSize().y, one.y, 1.1f);
    text.SetNotChangeHeight(false);
    text.SetFontSize(10);    // the emoji shrinks with the text
    EXPECT_LT(text.GetRectSize().y, high * 0.6f);
    text.SetRichText(false);    // tags that the parser has added must not show
    text.SetIconScale(2);
    text.SetText("[a]");
    RunFrame();
    EXPECT_EQ(KindsOf(DrawnBy(text)), "a");
    text.SetRichText(true);
    for (const float wild : {0.0f, -1.0f, 1e30f, std::numeric_limits<float>::quiet_NaN()}) {
        text.SetIconScale(wild);
        text.SetTextOffect(wild == 1e30f ? 5 : wild);
        text.SetTextOffectLine(wild == 1e30f ? 5 : wild);
        text.SetText("[a]<line>x</line>" + std::to_string(wild));
        RunFrame();
        for (const Vector3& position : text.GetRenderer().mesh->positions)
            ASSERT_TRUE(std::isfinite(position.x + position.y)) << wild;
    }
}

}    // namespace
}    // namespace client
