// Effects that move whole letters, against the same text without them.
#include "ui/effects/EffectFixture.h"
#include "ui/effects/meshes/TextSpacing.h"
#include "ui/effects/meshes/UILetterSpacing.h"
#include "ui/effects/meshes/UITextExpand.h"
#include "ui/effects/meshes/VirticalText.h"
#include "ui/emoji/EmojiText.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::FloatNear;

class LetterEffectTest : public EffectFixture {
protected:
    /// How far the effect moves each character to the right. With an outline, all copies must move with it.
    std::vector<float> MovesOf(Component& effect) {
        // A character has six vertices, and its first and third are opposite corners, so half
        // their sum is the middle of the letter.
        const auto middles = [&] {
            std::vector<UIVertex> corners = CornersOf(effect);
            std::vector<Vector2> places;
            for (std::size_t i = 0; i < corners.size(); i += 6)
                places.push_back((corners[i].position + corners[i + 2].position) * 0.5f);
            return places;
        };
        // The same text is measured with the effect and then without it. CornersOf updates the UI
        // at each call, so the mesh is built anew after the switch.
        const std::vector<Vector2> moved = middles();
        effect.SetEnabled(false);
        const std::vector<Vector2> before = middles();
        effect.SetEnabled(true);
        EXPECT_EQ(moved.size(), before.size());
        // An outline multiplies the vertices but not this count. The first block of this size is
        // recorded, and later blocks are compared with it character by character.
        const auto count = static_cast<std::size_t>(effect.owner.GetComponent<Text>()->GetGenerator().GetVisibleCharacterCount());
        std::vector<float> moves;
        for (std::size_t i = 0; i < moved.size(); ++i) {
            EXPECT_NEAR(moved[i].y, before[i].y, 1e-3f);
            // Rounding to hundredths removes the float noise, so callers can compare the moves
            // with exact numbers.
            const float move = std::round((moved[i].x - before[i].x) * 100) / 100;
            if (i < count)
                moves.push_back(move);
            else
                EXPECT_EQ(move, moves[i % count]) << "copy of character " << i % count;
        }
        return moves;
    }
};

// Alignment decides which letter stays. Four letters have three gaps of 2, so a right-aligned line
// starts at -6 and ends at 0. The trailing space in "abc " does not count when centring: three
// letters span 4, so they start at -2. A line feed takes the next step of its line, and the line
// after it starts afresh.
TEST_F(LetterEffectTest, SpacingCountsLettersAndNotTheirTags) {
    struct Case {
        const char* words;
        TextAnchor anchor;
        std::vector<float> moves;
    };
    // Characters of a tag still have places in the mesh, so they appear in the lists. All but the
    // last of a tag stay put. The last takes the step just before the next letter: in the
    // right-aligned case "a" moves by -2, so the bracket before it moves by -4.
    const float none = 0;
    // Each letter moves 2 units further than the one before: a tenth of the font size.
    const Case cases[] = {
        {"abcd", TextAnchor::UpperLeft, {0, 2, 4, 6}},
        {"abcd", TextAnchor::MiddleRight, {-6, -4, -2, 0}},
        {"abc ", TextAnchor::LowerCenter, {-2, 0, 2, 4}},
        {"ab\ncde", TextAnchor::UpperLeft, {0, 2, 4, 0, 2, 4}},
        {"ab\ncde", TextAnchor::UpperCenter, {-1, 1, 3, -2, 0, 2}},
        {"a<b>bc</b>", TextAnchor::UpperLeft, {0, none, none, 0, 2, 4, none, none, none, 4}},
        {"<b>ab</b>", TextAnchor::UpperRight, {none, none, -4, -2, 0, none, none, none, 0}},
        {"a<b>", TextAnchor::UpperLeft, {0, 2, 4, 6}},    // the tag is not closed, so it is shown as text
        {"", TextAnchor::UpperLeft, {}},
    };
    for (const bool hasOutline : {false, true}) {
        for (const Case& each : cases) {
            SCOPED_TRACE(each.words);
            Text& text = AddText({0, 0, 300, 100}, each.words);
            text.SetAlignment(each.anchor);
            if (hasOutline) text.owner.AddComponent<Outline>();
            auto& spacing = *text.owner.AddComponent<UILetterSpacing>();
            // A tenth of the font size, which AddText leaves at 20, gives the step of 2.
            spacing.spacing = 0.1f;
            EXPECT_EQ(MovesOf(spacing), each.moves);
        }
    }
}

TEST_F(LetterEffectTest, AnImageMayHaveFewerCornersThanAQuad) {
    Image& image = AddImage(Add("rest", {0, 0, 100, 100}));
    image.SetType(ImageType::Filled);
    image.SetFillAmount(0.05f);
    // So small a part of the picture is a single triangle of three vertices. An effect that
    // assumed six for each quad would read past the end.
    EXPECT_EQ(CornersOf(*image.owner.AddComponent<TextSpacing>()).size(), 3u);
}

TEST_F(LetterEffectTest, ACutTextIsSpacedAsFarAsItShows) {
    Text& text = AddText({0, 0, 50, 30}, "一二三四五六");    // there is room for one line of two letters
    text.SetAlignment(TextAnchor::UpperCenter);
    auto& spacing = *text.owner.AddComponent<UILetterSpacing>();
    spacing.spacing = 0.1f;
    // The centring uses the two letters that show, with one gap of 2 between them. Counting all
    // six would start the line at -5.
    EXPECT_THAT(MovesOf(spacing), ElementsAre(-1, 1));
}

TEST_F(LetterEffectTest, ATextWithLinksIsSpacedAsItShows) {
    EmojiText::Describe();
    EmojiText::BuildEmojiLookUp("head\n1\tsmile\t1\t0\t0\t0.5\t0.5\t1");
    SceneObject& object = Add("text", {0, 0, 300, 30});
    auto& text = *object.AddComponent<EmojiText>();
    text.SetText("a<button><7>bc</button>");
    auto& expand = *object.AddComponent<UITextExpand>();
    // The markup leaves three letters, so the 20 spare units are shared by two gaps of 10.
    expand.fitWidth = text.GetPreferredWidth() + 20;
    EXPECT_THAT(MovesOf(expand), ElementsAre(0, 10, 20));
}

TEST_F(LetterEffectTest, TagsAreFoundInOnePass) {
    std::size_t length = 0;
    // A line feed ends the search for a tag, so the eight characters of the second size tag stay
    // text, while an empty value still makes a tag. With "x" and "y" that leaves ten characters
    // outside of tags, which is what the length reports.
    const auto tags =
        UILetterSpacing::GetRegexMatchedTags(U"<b>x</b><size=12>y<size=\n><color=red></material><material=>", length);
    std::vector<std::pair<std::size_t, std::size_t>> found;
    for (const auto& tag : tags) found.emplace_back(tag.index, tag.length);
    EXPECT_THAT(found, ElementsAre(std::pair(0, 3), std::pair(4, 4), std::pair(8, 9), std::pair(26, 11), std::pair(37, 11),
                                   std::pair(48, 11)));
    EXPECT_EQ(length, 10u);

    // This must be fast. A simple search would scan the rest of the text for the end of each tag.
    std::u32string open;
    for (int i = 0; i < 200000; ++i) open += U"<color=";
    EXPECT_TRUE(UILetterSpacing::GetRegexMatchedTags(open, length).empty());
    // No tag is closed, so the whole text counts as visible.
    EXPECT_EQ(length, open.size());
}

// The spare width is shared by the gaps, 20 / 2 = 10 for "abc", and alignment decides which end
// stays. A skipped gap gets nothing and the rest share its part; 0 is the gap after the first
// letter and -1 the last gap. The line feed in "ab\ncd" counts as a character, so there are four
// gaps of 5, but the second line starts again at 0. If the text is wider than the target, nothing
// moves.
TEST_F(LetterEffectTest, ExpandedTextsFillTheWidth) {
    struct Case {
        const char* words;
        TextAnchor anchor;
        float spare;    // width that the text leaves free
        std::vector<std::int32_t> skips;
        std::vector<float> moves;
    };
    const Case cases[] = {
        {"abc", TextAnchor::UpperLeft, 20, {}, {0, 10, 20}},
        {"abc", TextAnchor::UpperCenter, 20, {}, {-10, 0, 10}},
        {"abc", TextAnchor::UpperRight, 20, {}, {-20, -10, 0}},
        {"abc", TextAnchor::UpperLeft, 20, {-1}, {0, 20, 20}},
        {"abc", TextAnchor::UpperLeft, 20, {0}, {0, 0, 20}},
        {"abc", TextAnchor::UpperLeft, 20, {0, 1}, {0, 0, 0}},
        {"abc", TextAnchor::UpperLeft, -20, {}, {0, 0, 0}},
        {"ab\ncd", TextAnchor::UpperLeft, 20, {}, {0, 5, 0, 0, 5}},
        {"<i>ab</i>c", TextAnchor::UpperLeft, 20, {}, {0, 0, 0, 0, 10, 0, 0, 0, 0, 20}},
        {"a", TextAnchor::UpperLeft, 20, {}, {0}},
    };
    for (const bool hasOutline : {false, true}) {
        for (const Case& each : cases) {
            SCOPED_TRACE(each.words);
            Text& text = AddText({0, 0, 300, 100}, each.words);
            text.SetAlignment(each.anchor);
            if (hasOutline) text.owner.AddComponent<Outline>();
            auto& expand = *text.owner.AddComponent<UITextExpand>();
            expand.fitWidth = text.GetPreferredWidth() + each.spare;
            expand.skips = each.skips;
            EXPECT_EQ(MovesOf(expand), each.moves);
        }
    }
    Text& text = AddText({0, 0, 300, 100}, "ab");
    auto& expand = *text.owner.AddComponent<UITextExpand>();
    // Without a width to fit, the effect uses the 300 of the rectangle, and the single gap takes
    // all that is left.
    EXPECT_NEAR(MovesOf(expand)[1], 300 - text.GetPreferredWidth(), 0.01f) << "of the rectangle";
}

TEST_F(LetterEffectTest, EachLetterGetsMoreRoomThanTheOneBefore) {
    for (const bool hasOutline : {false, true}) {
        Text& text = AddText({0, 0, 300, 100}, "ab\ncd");
        if (hasOutline) text.owner.AddComponent<Outline>();
        auto& spacing = *text.owner.AddComponent<TextSpacing>();
        spacing._textSpacing = 3;
        // The offset is the index in the whole text times 3 and does not restart with a line: "d"
        // has index 4 and moves by 12.
        EXPECT_EQ(MovesOf(spacing), std::vector<float>({0, 3, 6, 9, 12})) << "line feeds count too";
    }
}

// A column holds three letters, 60 / 20. A line feed directly after a full column does not open
// another one, so "d" in "abc\nd" stands in column 1, while a second line feed leaves a column
// empty.
TEST_F(LetterEffectTest, VerticalTextsRunInColumns) {
    struct Case {
        const char* words;
        std::vector<Vector2> cells;    // column and row of each letter that shows
    };
    const Case cases[] = {
        {"abcd", {{0, 0}, {0, 1}, {0, 2}, {1, 0}}},
        {"ab\nc", {{0, 0}, {0, 1}, {1, 0}}},
        {"abc\nd", {{0, 0}, {0, 1}, {0, 2}, {1, 0}}},
        {"abc\n\nd", {{0, 0}, {0, 1}, {0, 2}, {2, 0}}},
        {"a\n\nb", {{0, 0}, {2, 0}}},
        {"abcd\ne", {{0, 0}, {0, 1}, {0, 2}, {1, 0}, {2, 0}}},
        {"a<b>b</b>c", {{0, 0}, {0, 1}, {0, 2}}},
    };
    for (const bool hasOutline : {false, true}) {
        for (const auto orientation : {VirticalText::PosType::leftToRight, VirticalText::PosType::righTotLeft}) {
            // Mirrors x for texts that run from the right, so both directions share one table of
            // cells.
            const float way = orientation == VirticalText::PosType::leftToRight ? 1 : -1;
            for (const Case& each : cases) {
                SCOPED_TRACE(each.words);
                Text& text = AddText({0, 0, 200, 60}, each.words);    // three letters of 20 high
                text.SetVerticalOverflow(VerticalWrapMode::Overflow);
                if (hasOutline) {
                    text.owner.AddComponent<Outline>();
                    // The same rectangle, but it stretches with the canvas.
                    RectOf(text.owner).SetAnchors({0, 0}, {1, 1});
                    // The canvas is 400 x 300, so these offsets leave 200 x 60 again.
                    RectOf(text.owner).SetOffsets({0, 0}, {-200, -240});
                }
                text.owner.AddComponent<VirticalText>()->orientation = orientation;
                const std::vector<UIVertex> corners = CornersOf(text);
                const auto count = static_cast<std::size_t>(text.GetGenerator().GetVisibleCharacterCount()) * 6;
                std::vector<Vector2> cells;
                // The letters themselves are the last block of vertices, behind the copies of the
                // outline.
                for (std::size_t i = corners.size() - count; i < corners.size(); i += 6) {
                    // Line feeds and tags keep their places in the mesh, but without any area.
                    if (corners[i].position == corners[i + 2].position) continue;
                    const Vector2 middle = (corners[i].position + corners[i + 2].position) * 0.5f;
                    // Positions are relative to the middle of the rectangle. The first column has
                    // its middle at -100 + 10 = -90 and the first row at 30 - 10 = 20, so that
                    // letter gives (0, 0), and one letter size further gives 1.
                    cells.emplace_back((middle.x * way + 90) / 20, (20 - middle.y) / 20);
                    if (hasOutline) {
                        // The total is a multiple of the block size, so the remainder finds the
                        // same letter in the first copy.
                        const Vector2 copy = (corners[i % count].position + corners[i % count + 2].position) * 0.5f;
                        EXPECT_LT(glm::distance(copy, middle), 2) << "the outline stays around its letter";
                    }
                }
                ASSERT_EQ(cells.size(), each.cells.size());
                for (std::size_t i = 0; i < cells.size(); ++i) EXPECT_LT(glm::distance(cells[i], each.cells[i]), 1e-3f) << i;
            }
        }
    }
}

}    // namespace
}    // namespace client
