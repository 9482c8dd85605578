#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/object/Describe.h"
#include "support/CapturedLog.h"
#include "ui/emoji/EmojiTextUtil.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

const std::string table =
    "number\tkey\tcells\tx\ty\twidth\theight\tkind\n"
    "1\tsmile\t1\t0\t0.5\t0.25\t0.25\t1\n"
    "2\tsun\t1\t0.25\t0.5\t0.25\t0.25\t2\r\n"
    "\n"
    "3\thi\t3\t0.5\t0\t0.25\t0.25\t4\n"
    "4\tdot\t1\t0.75\t0.5\t0.25\t0.25\t9\tmore\n";

class Markup : public testing::Test {
protected:
    Markup() { EmojiTextUtil::BuildEmojiLookUp(table); }
    ~Markup() override { EmojiTextUtil::ReleaseEmojiTextHandle(id); }

    std::string Parse(const std::string& text) { return EmojiTextUtil::ParseText(text, {.fontSize = 20}, id); }
    /// For each visible character the number of its link, "-" for a link without a number, or "." without a link.
    std::string Links(const std::string& text) {
        Parse(text);
        std::string links;
        for (int i = 0, position = 0, button = 0; EmojiTextUtil::TryGetNewIndex(id, i, position); ++i)
            links += EmojiTextUtil::TryGetButtonIndex(id, i, button) ? (button < 0 ? "-" : std::to_string(button)) : ".";
        return links;
    }
    std::string Lines(const std::string& text) {
        Parse(text);
        std::string lines;
        for (int i = 0, position = 0, line = 0; EmojiTextUtil::TryGetNewIndex(id, i, position); ++i)
            lines += EmojiTextUtil::TryGetUnderLineIndex(id, i, line) ? std::to_string(line) : ".";
        return lines;
    }
    /// The places of the visible characters.
    std::vector<int> Visible(const std::string& text) {
        Parse(text);
        return EmojiTextUtil::GetHandle(id).indexMap;
    }

    int id = EmojiTextUtil::AllocEmojiTextHandle();
};

TEST_F(Markup, EmojisBecomePlaceholdersAndAllElseStays) {
    const std::pair<const char*, const char*> cases[] = {
        {"a[smile]b", "a%b"},
        {"[!smile][nokey][a[smile]", "[smile][nokey][a%"},
        {"[hi]!", "%%%!"},
        {"a b", "a\u00a0b"},
        {"<button><3>Go</button> <line>on</line><flash>!</flash>", "Go\u00a0on!"},
        {"<button><x>Go</button>", "<x>Go"},
        {"<button", "<button"},
        {"1 < 2 > [1] ] <<line>>", "1\u00a0<\u00a02\u00a0>\u00a0[1]\u00a0]\u00a0<>"},
        {"<color=red>x</color></b>", "<color=red>x</color></b>"},
        {"你[smile]👍", "你%👍"},
        {"\xe4<flash>\xbd\xa0", "\ufffd\ufffd\ufffd"},    // the bytes of a split character are not joined
        {"[smile", "[smile"},
        {"", ""},
    };
    for (const auto& [markup, text] : cases) EXPECT_EQ(Parse(markup), text) << markup;
}

TEST_F(Markup, TagsAreInvisibleWhenTheyHaveTheirCounterpart) {
    EXPECT_THAT(Visible("a[smile]b"), ElementsAre(0, 1, 2));
    EXPECT_THAT(Visible("a\t\nb"), ElementsAre(0, 3));
    EXPECT_THAT(Visible("<b>x</b>"), ElementsAre(3));
    EXPECT_THAT(Visible("<b>x"), ElementsAre(0, 1, 2, 3));
    EXPECT_THAT(Visible("x</b>"), ElementsAre(0, 1, 2, 3, 4));
    EXPECT_THAT(Visible("<i><b>x</b>y</i>"), ElementsAre(6, 11));
    // The inner tag stays open. After it, the closing tag of the colour counts as text, too.
    EXPECT_EQ(Parse("<size=20><color=red><b>X</color>Y</size>"), "<size=20><color=red><b>X</color>Y</size>");
    EXPECT_THAT(Visible("<size=20><color=red><b>X</color>Y</size>").size(), 3u + 1 + 8 + 1);
}

TEST_F(Markup, LinksHaveNumbers) {
    EXPECT_EQ(Links("a<button><3>Go</button>b"), ".33.");
    EXPECT_EQ(Links("<button>Go</button>"), "--");
    EXPECT_EQ(Links("<button><x>G</button>"), "----");
    EXPECT_EQ(Links("<button><1>a<button><2>b</button>c</button>d"), "12-.");
    EXPECT_EQ(Links("<button><7>a[smile]</button>"), "77");
    EXPECT_EQ(Links("</button><button><1>a</button>"), ".");    // the extra closing tag cancels the next opening one
}

TEST_F(Markup, UnderlinedRunsAreCountedAndLeaveEmojisOut) {
    EXPECT_EQ(Lines("<line>a[smile]b</line>c<line>d</line>"), "0.0.1");
    EXPECT_EQ(Lines("</line><line>x</line>"), ".");
    Parse("a<flash>b</flash>");
    EXPECT_FALSE(EmojiTextUtil::IsFlash(id, 0));
    EXPECT_TRUE(EmojiTextUtil::IsFlash(id, 1));
    EXPECT_FALSE(EmojiTextUtil::IsFlash(id, 2));
}

TEST_F(Markup, EmojisAreScaledByKind) {
    const EmojiTextUtil::EmojiTextSetting setting{.fontSize = 21, .emojiScale = 1.5f, .bigEmojiScale = 2, .longEmojiScale = 0};
    EXPECT_EQ(EmojiTextUtil::ParseText("[smile][sun][dot]", setting, id), "<size=31>%</size><size=42>%</size>%");
    EXPECT_THAT(EmojiTextUtil::GetEmojiIndex(id), ElementsAre(0, 1, 2));
    EmojiInfo emoji;
    EXPECT_TRUE(EmojiTextUtil::TryGetEmojiInfo(id, 1, emoji));
    EXPECT_TRUE(emoji.IsBigEmoji());
    EXPECT_EQ(emoji.x, 0.25f);
    EXPECT_FALSE(EmojiTextUtil::TryGetEmojiInfo(id, 3, emoji));
}

TEST_F(Markup, TheLowestFreeHandleIsReusedFirst) {
    const int first = EmojiTextUtil::AllocEmojiTextHandle(), second = EmojiTextUtil::AllocEmojiTextHandle();
    Parse("[smile]");
    EmojiTextUtil::ReleaseEmojiTextHandle(first);
    EXPECT_EQ(EmojiTextUtil::AllocEmojiTextHandle(), first);
    EXPECT_FALSE(EmojiTextUtil::HasEmoji(first));
    EXPECT_TRUE(EmojiTextUtil::HasEmoji(id));
    EmojiTextUtil::ReleaseEmojiTextHandle(first);
    EmojiTextUtil::ReleaseEmojiTextHandle(second);
    CapturedLog log;
    EmojiTextUtil::ReleaseEmojiTextHandle(1000);
    EXPECT_THAT(log.Last(), HasSubstr("ReleaseEmojiTextHandle out of list Index:1000"));
    EXPECT_EQ(EmojiTextUtil::ParseText("[smile]", {}, 1000), "[smile]");
}

TEST_F(Markup, AWrongLineEndsTheTableAndIsLogged) {
    for (const char* line :
         {"3\tbad\t1", "3\tbad\t1\tx\t0\t0.5\t0.5\t1", "3\tbad\t1\tnan\t0\t0.5\t0.5\t1", "3\tsmile\t1\t0\t0\t0.5\t0.5\t1"}) {
        CapturedLog log;
        EmojiTextUtil::BuildEmojiLookUp("head\n1\tsmile\t1\t0\t0\t0.5\t0.5\t1\n" + std::string(line) +
                                        "\n4\tlater\t1\t0\t0\t0.5\t0.5\t1");
        EXPECT_THAT(log.Last(), HasSubstr("emoji.txt, line 3: ")) << line;
        EXPECT_EQ(Parse("[smile][later]"), "%[later]") << line;
    }
    EmojiTextUtil::BuildEmojiLookUp("1\tsmile\t1\t0\t0\t0.5\t0.5\t1");
    EXPECT_EQ(Parse("[smile]"), "[smile]");
}

}    // namespace
}    // namespace client
