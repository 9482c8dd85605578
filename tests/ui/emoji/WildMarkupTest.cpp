#include <random>

#include "engine/base/Text.h"
#include "engine/graphics/device/Device.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "support/AllocationCounter.h"
#include "support/PackWriter.h"
#include "support/Rounds.h"
#include "ui/emoji/EmojiFixture.h"
#include "ui/emoji/EmojiTextShadow.h"

namespace client {
namespace {

class WildMarkup : public EmojiFixture {
protected:
    ~WildMarkup() override { EmojiTextUtil::ReleaseEmojiTextHandle(id); }

    /// Shows a markup. Each emoji must have its own placeholder, and each corner of the mesh a finite position.
    void Show(EmojiText& text, const std::string& markup) {
        text.SetText(markup);
        RunFrame();
        for (const Vector3& position : text.GetRenderer().mesh->positions) ASSERT_TRUE(std::isfinite(position.x + position.y));
        const std::u32string shown =
            ToCharacters(EmojiTextUtil::ParseText(markup, {.fontSize = 20, .workingRowWidth = 200, .text = &text}, id));
        const EmojiTextUtil::EmojiTextHandle& handle = EmojiTextUtil::GetHandle(id);
        for (const auto& placeholder : handle.emojiInfoDic) {
            const int character = placeholder.position + EmojiTextUtil::GetLineOffset(id, placeholder.position);
            ASSERT_EQ(shown.at(static_cast<std::size_t>(character)), U'%');
            ASSERT_EQ(handle.FindPosition(character), placeholder.position);
        }
    }

    const int id = EmojiTextUtil::AllocEmojiTextHandle();
};

TEST_F(WildMarkup, AnyMixtureOfItsPartsIsShown) {
    constexpr const char* parts[] = {"<b>",
                                     "</b>",
                                     "<color=red>",
                                     "</color>",
                                     "<size=40>",
                                     "</size>",
                                     "<size=999999999>",
                                     "<size=0>",
                                     "<material=1>",
                                     "<button>",
                                     "</button>",
                                     "<3>",
                                     "<99999999>",
                                     "<line>",
                                     "</line>",
                                     "<flash>",
                                     "</flash>",
                                     "[a]",
                                     "[A]",
                                     "[long]",
                                     "[!a]",
                                     "[",
                                     "]",
                                     "<",
                                     ">",
                                     "/",
                                     "\n",
                                     "\t",
                                     " ",
                                     "word",
                                     "%",
                                     "你",
                                     "👍",
                                     "\xf0\x9f",
                                     "\xff",
                                     "</",
                                     "<>",
                                     "</>",
                                     "\u200b",
                                     "[long]",
                                     "nnnnnnnn",
                                     "</button",
                                     "size=",
                                     "\r",
                                     "<i>"};
    const int count = Rounds(1000);
    EmojiText& text = AddText("");
    std::mt19937 random(1);
    for (int i = 0; i < count && !HasFatalFailure(); ++i) {
        std::string markup;
        for (auto left = random() % 40; left > 0; --left) markup += parts[random() % std::size(parts)];
        SCOPED_TRACE(markup);
        Show(text, markup);
    }
}

TEST_F(WildMarkup, AnyTableOfEmojisIsSurvived) {
    const std::string table =
        "head\n1\ta\t1\t0\t0\t0.25\t0.25\t1\n2\tb\t3\t0.5\t0\t0.071429\t0.25\t4\n3\tc\t2\t0.5\t0\t0.25\t0.5\t12\n";
    EmojiText& text = AddText("");
    std::mt19937 random(1);
    for (int i = Rounds(1000); i > 0 && !HasFatalFailure(); --i) {
        const std::string mutated = packs::Mutate(table, random);
        SCOPED_TRACE(mutated);
        EmojiText::BuildEmojiLookUp(mutated);
        Show(text, "[a][b] <button><1>[c]</button> " + std::to_string(i));
    }
    content->log.Clear();
}

TEST_F(WildMarkup, SixtyFourKilobytesOfAnythingAreShown) {
    EmojiText& text = AddText("");
    for (const std::string part : {"<b>", "</b>", "<x>", "<a><b></a>", "[a]", "[long]", "<button><1>a", "<line>a</line>",
                                   "<flash>", "<size=200>龙", "[", "<", "\xe4", "<x></y>"}) {
        std::string markup;
        while (markup.size() < 64 * 1024) markup += part;
        SCOPED_TRACE(part);
        Show(text, markup);
    }
}

TEST_F(WildMarkup, ANewLineAsLongAsTheLastOneAllocatesNothing) {
    Device::Set(nullptr);    // allocations of the driver don't count
    const std::string lines[] = {"<color=#ffd98a>Kai</color>  <button><1><line>12</line></button> [a] <flash>now</flash> [b]",
                                 "<color=#ffd98a>Mia</color>  <button><3><line>45</line></button> [b] <flash>won</flash> [a]"};
    EmojiText &plain = AddText(""), &outlined = AddText(""), &shaded = AddText("");
    outlined.owner.AddComponent<Outline>();
    shaded.owner.AddComponent<EmojiTextShadow>();
    plain.SetText(lines[0]);
    LoadAtlas();
    int before = 0;
    for (int frame = 0; frame < 20; ++frame) {
        if (frame == 10) before = CountAllocations();
        for (EmojiText* text : {&plain, &outlined, &shaded})
            if (frame % 4 < 2) text->SetText(lines[frame % 2]);    // in the other frames, it only flashes
        RunFrame();
        Graphics::Render();
    }
    EXPECT_EQ(CountAllocations(), before);
}

}    // namespace
}    // namespace client
