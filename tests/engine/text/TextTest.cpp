#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <random>

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/Describe.h"
#include "engine/text/TextGenerator.h"
#include "support/Rounds.h"

namespace engine {
namespace {

using testing::ElementsAre;

class TextTest : public testing::Test {
protected:
    TextTest() {
        DescribeObjects();
        DescribeGraphics();
        Font::Describe();
        Graphics::Initialize({.isSilent = true});
        settings.fontData = FontData::Default();
        settings.fontData.fontSize = 20;
        settings.extents = {200, 200};
    }
    ~TextTest() override { Graphics::ShutDown(); }

    std::vector<std::string> Lines(const std::string& text, float width) {
        settings.extents.x = width;
        generator.Populate(text, settings);
        const std::u32string characters = ToCharacters(text);
        std::vector<std::string> lines;
        for (std::size_t i = 0; i < generator.GetLines().size(); ++i) {
            const int first = generator.GetLines()[i].firstCharacter;
            const int end = i + 1 < generator.GetLines().size() ? generator.GetLines()[i + 1].firstCharacter
                                                                : generator.GetVisibleCharacterCount();
            std::string line;
            for (int c = first; c < end; ++c) AppendCharacter(line, characters[c]);
            lines.push_back(line);
        }
        return lines;
    }
    float WidthOf(const std::string& text) { return generator.GetPreferredWidth(text, settings); }

    TextGenerator generator;
    TextGenerationSettings settings;
};

TEST_F(TextTest, LinesEndWhereReadersExpectIt) {
    const float four = WidthOf("四个汉字");
    EXPECT_THAT(Lines("四个汉字四个汉字四", four), ElementsAre("四个汉字", "四个汉字", "四"));
    EXPECT_THAT(Lines("四个汉字，四个", four), ElementsAre("四个汉", "字，四个")) << "no line begins with a comma";
    EXPECT_THAT(Lines("四个汉《书》", four), ElementsAre("四个汉", "《书》")) << "nor ends with an opening bracket";
    EXPECT_THAT(Lines("go to the door", WidthOf("go to the ")), ElementsAre("go to the ", "door"));
    EXPECT_THAT(Lines("hmmmmmmmm", WidthOf("mmm")), ElementsAre("hmm", "mmm", "mmm"));
    EXPECT_THAT(Lines("attack -25%", WidthOf("attack -2")), ElementsAre("attack ", "-25%")) << "a number keeps its sign";
    EXPECT_THAT(Lines("一\n\n二", 500), ElementsAre("一\n", "\n", "二"));
    settings.fontData.horizontalOverflow = HorizontalWrapMode::Overflow;
    EXPECT_THAT(Lines("四个汉字四个汉字", four), ElementsAre("四个汉字四个汉字"));
}

TEST_F(TextTest, ATextFitsTheSizeThatItAskedFor) {
    // At this scale, sizes in units are no whole numbers of pixels.
    settings.scaleFactor = 1.37f;
    for (const char* text : {"重试", "Level 12 提升", "第一行\n第二行，长一些"}) {
        settings.extents = {WidthOf(text) / settings.scaleFactor, 0};
        settings.extents.y = generator.GetPreferredHeight(text, settings) / settings.scaleFactor;
        generator.Populate(text, settings);
        EXPECT_EQ(generator.GetVisibleCharacterCount(), static_cast<int>(ToCharacters(text).size())) << text;
        const auto wanted = std::count(text, text + std::strlen(text), '\n') + 1;
        EXPECT_EQ(static_cast<long>(generator.GetLines().size()), wanted) << text;
    }
}

TEST_F(TextTest, WhatDoesNotFitIsCutLineByLineButOneLineAlwaysShows) {
    const float line = generator.GetPreferredHeight("一", settings);
    settings.extents = {500, line * 2.5f};
    generator.Populate("一\n二\n三\n四", settings);
    EXPECT_EQ(generator.GetLines().size(), 2u);
    EXPECT_EQ(generator.GetVisibleCharacterCount(), 4);
    settings.extents.y = line * 0.5f;
    generator.Populate("一\n二", settings);
    EXPECT_EQ(generator.GetLines().size(), 1u);
    settings.fontData.verticalOverflow = VerticalWrapMode::Overflow;
    generator.Populate("一\n二\n三\n四", settings);
    EXPECT_EQ(generator.GetLines().size(), 4u);
}

TEST_F(TextTest, ATextThatFitsAtOneScaleFitsAtAll) {
    settings.extents = {500, generator.GetPreferredHeight("一\n二\n三", settings)};
    for (settings.scaleFactor = 0.3f; settings.scaleFactor < 3; settings.scaleFactor += 0.01f) {
        generator.Populate("一\n二\n三\n四", settings);
        EXPECT_EQ(generator.GetLines().size(), 3u) << settings.scaleFactor;
    }
}

TEST_F(TextTest, BestFitIsTheLargestSizeThatFits) {
    settings.fontData.bestFit = true;
    settings.extents = {120, 60};
    generator.Populate("正在下载资源", settings);
    const int size = generator.GetFittedSize();
    const auto fits = [&](int fontSize) {
        TextGenerationSettings plain = settings;
        plain.fontData.bestFit = false;
        plain.fontData.fontSize = fontSize;
        return generator.GetPreferredHeight("正在下载资源", plain) <= 60;
    };
    EXPECT_TRUE(fits(size));
    EXPECT_FALSE(fits(size + 1));
    generator.Populate("短", settings);
    EXPECT_EQ(generator.GetFittedSize(), 40) << "never above the largest allowed one";
    settings.fontData.maxSize = std::numeric_limits<int>::max();
    generator.Populate("正在下载资源", settings);
    EXPECT_EQ(generator.GetFittedSize(), size) << "whatever that is";
}

TEST_F(TextTest, EveryCharacterHasItsQuadAndThoseOfTagsHaveNoArea) {
    settings.color = {1, 1, 1, 0.5f};
    generator.Populate("a <color=#ff0000>红</color>\nb", settings);
    ASSERT_EQ(generator.GetVisibleCharacterCount(), 28);
    std::string visible;
    for (const TextGenerator::Quad& quad : generator.GetQuads())
        if (quad.place.width > 0) visible += std::to_string(quad.character) + " ";
    EXPECT_EQ(visible, "0 17 27 ");
    EXPECT_EQ(generator.GetQuads()[17].color, Color32(255, 0, 0, 128)) << "a faded text fades in all its colours";
    for (const TextGenerator::Quad& quad : generator.GetQuads())
        EXPECT_EQ(quad.place.x, std::round(quad.place.x)) << "letters stand on whole pixels";
}

TEST_F(TextTest, TagsCountOnlyInPairs) {
    const std::tuple<const char*, const char*> cases[] = {
        {"<b>x</b>", "x"},
        {"<b>x", "<b>x"},
        {"x</b>", "x</b>"},
        {"<size=20><color=red><b>X</color>Y</size>", "<b>XY"},
        {"<color=nocolor>x</color>", "<color=nocolor>x</color>"},
        {"<size=0>x</size>", "<size=0>x</size>"},
        {"1 < 2 <i>and</i> 3 > 2", "1 < 2 and 3 > 2"},
        {"<color=\"#f80\">x</color>", "x"},
        {"<<b>x</b>>", "<x>"},
    };
    for (const auto& [text, expected] : cases) {
        RichText rich;
        rich.Read(text, true);
        std::string visible;
        for (const RichText::Character& character : rich.characters)
            if (!character.isTag) AppendCharacter(visible, character.code);
        EXPECT_EQ(visible, expected) << text;
    }
    RichText rich;
    rich.Read("<size=30><b>x</b>y</size>z", true);
    const auto styleAt = [&](std::size_t i) { return rich.styles[rich.characters[i].style]; };
    EXPECT_TRUE(styleAt(12).isBold && styleAt(12).size == 30);
    EXPECT_TRUE(!styleAt(17).isBold && styleAt(17).size == 30);
    EXPECT_EQ(styleAt(25).size, 0);
}

TEST_F(TextTest, AnchorsPutTheTextWhereTheySay) {
    settings.fontData.alignByGeometry = true;
    settings.pivot = {0.5f, 0.5f};
    for (int anchor = 0; anchor < 9; ++anchor) {
        settings.fontData.alignment = static_cast<TextAnchor>(anchor);
        generator.Populate("中中", settings);
        const Rectangle first = generator.GetQuads().front().place, last = generator.GetQuads().back().place;
        const float left = first.x + 100, right = 100 - last.Right(), top = 100 - first.Top(), bottom = first.y + 100;
        EXPECT_NEAR(left - right, (anchor % 3 - 1) * (left + right), 1) << anchor;
        EXPECT_NEAR(top - bottom, (anchor / 3 - 1) * (top + bottom), 1) << anchor;
    }
}

TEST_F(TextTest, AFullTextureGrowsAndSendsAnEvent) {
    const Ref<Font> font = Font::System();
    int rebuilds = 0;
    const Event<Font*>::Listener listener = [&](Font* rebuilt) { rebuilds += rebuilt == font.Get(); };
    Font::TextureRebuilt().AddListener(listener);
    const Glyph known = font->GetGlyph(U'国', 60);
    ASSERT_TRUE(known.IsVisible());
    const Rectangle before = known.uv;
    const int width = font->GetTexture()->GetWidth();
    for (char32_t character = 0x4e00; rebuilds == 0 && character < 0x5200; ++character) font->GetGlyph(character, 60);
    EXPECT_EQ(rebuilds, 1);
    EXPECT_EQ(font->GetTexture()->GetWidth(), width * 2);
    EXPECT_EQ(font->GetGlyph(U'国', 60).uv.x, before.x / 2) << "the letter kept its place";

    // Far more letters than fit: the texture starts over once in each frame, and keeps its size.
    for (int frame = 0; frame < 3; ++frame) {
        Clock::BeginFrame();
        for (int size = 100; size < 110; ++size)
            for (char32_t character = 0x4e00; character < 0x4f00; ++character) font->GetGlyph(character, size);
        EXPECT_EQ(rebuilds, 3 + frame);
        EXPECT_EQ(font->GetTexture()->GetWidth(), 4096);
    }
    EXPECT_TRUE(font->GetGlyph(0x4f00, 109).isWaiting);
    Clock::BeginFrame();
    EXPECT_TRUE(font->GetGlyph(0x4f00, 109).IsVisible());
    Font::TextureRebuilt().RemoveListener(listener);

    generator.Populate("国家", settings);
    EXPECT_EQ(generator.GetQuads()[0].uv, font->GetGlyph(U'国', 20).uv);
}

TEST_F(TextTest, ALetterThatNoFontHasIsABox) {
    for (const char32_t unknown : {U'\U0001f44d', U'한', U'ไ', U'\U00080000'}) {
        EXPECT_FALSE(Font::System()->HasCharacter(unknown));
        for (const int size : {1, 14, 300})
            EXPECT_TRUE(Font::System()->GetGlyph(unknown, size).IsVisible()) << static_cast<int>(unknown);
        EXPECT_GT(Font::System()->GetAdvance(unknown, 14), 5);
    }
    EXPECT_EQ(WidthOf("a\u200d\ufe0fb"), WidthOf("ab")) << "marks that only say how others are written take no room";
}

TEST_F(TextTest, SizesAreFoundWithoutDrawing) {
    const float width = WidthOf("一二三");
    EXPECT_FALSE(Font::System()->GetTexture());
    generator.Populate("一\n二", settings);
    EXPECT_EQ(width, 3 * Font::System()->GetGlyph(U'一', 20).advance);
}

TEST_F(TextTest, TagsOfAnyNumberAreReadInOnePass) {
    // Searching all open tags for each closing one would take hours.
    std::string text;
    for (int i = 0; i < 100'000; ++i) text += "<b><i>";
    for (int i = 0; i < 100'000; ++i) text += "</size></color>";
    for (int i = 0; i < 100'000; ++i) text += "</i>";
    RichText rich;
    rich.Read(text, true);
    const auto isTag = [](const RichText::Character& character) { return character.isTag; };
    EXPECT_EQ(std::count_if(rich.characters.begin(), rich.characters.end(), isTag), 100'000 * 7);
}

TEST_F(TextTest, ADamagedFontFileIsRefusedOrDrawn) {
    const std::string whole = ReadFile("/usr/share/fonts/opentype/lobstertwo/LobsterTwo-Bold.otf").value();
    std::mt19937 dice(IsLongRun() ? std::random_device{}() : 7);
    int readable = 0;
    for (int i = Rounds(150); i > 0; --i, FinishDestroys()) {
        std::string damaged = whole;
        // Most of the important tables are at the beginning.
        for (unsigned changes = 1 + dice() % 8; changes > 0; --changes)
            damaged[dice() % (dice() % 2 ? 2000 : damaged.size())] = static_cast<char>(dice());
        if (dice() % 8 == 0) damaged.resize(dice() % damaged.size());
        const Ref<Font> font = Font::FromBytes(std::move(damaged));
        if (!font) continue;
        ++readable;
        settings.fontData.font = font;
        generator.Populate("Breeze <size=200><i>Isle</i></size> 云", settings);
        for (const TextGenerator::Quad& quad : generator.GetQuads()) {
            ASSERT_TRUE(std::abs(quad.place.x) < 1e5f && std::abs(quad.place.y) < 1e5f && quad.place.width < 2000);
            ASSERT_LT(quad.place.height, 2000);
        }
    }
    EXPECT_GT(readable, 20);
    settings.fontData.font = nullptr;
}

TEST_F(TextTest, ACharacterIsFoundAtThePlaceOfItsCaret) {
    settings.extents = {WidthOf("四个汉字"), 200};
    const std::string text = "四个汉字又四个";
    generator.Populate(text, settings);
    for (int character = 0; character <= 7; ++character) {
        const auto place = generator.FindPlace(character);
        ASSERT_TRUE(place);
        EXPECT_EQ(generator.FindCharacterAt({place->x + 1, place->top - place->height / 2}), character);
    }
    EXPECT_FALSE(generator.FindPlace(8));
}

}    // namespace
}    // namespace engine
