#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/graphics/Text.h"
#include "ui/emoji/EmojiInfo.h"

namespace client {

/// Reads the markup of emoji texts:
///     [smile]                                    an emoji of the table; [!smile] shows the letters themselves
///     <button><3>Go</button>                     a link with the number 3
///     <line>...</line>  <flash>...</flash>       underlined; flashing
/// The result is a text for the text generator, with "%" in place of emojis. What the markup said about each character is
/// stored in a handle, one for each text. Characters are counted either in the resulting text ("positions"), or only among
/// those that can be seen ("indices": without tabs, line feeds and rich text tags).
class EmojiTextUtil {
public:
    // What a character is, or is part of.
    static constexpr int emojiLayer = 1, buttonLayer = 2, underLineLayer = 4, flashLayer = 8;

    struct CharInfo {
        int customLayer = 0;     // the layers that it belongs to, as bits
        int buttonIndex = -1;    // the number of the link
        int lineIndex = -1;      // underlined runs are counted from 0
    };
    struct EmojiTextHandle {
        struct Placeholder {
            int position, index;
            EmojiInfo emoji;
        };
        std::vector<CharInfo> charInfoDic;        // by position; ends after the last character with markup
        std::vector<Placeholder> emojiInfoDic;    // in the order of the text
        std::vector<int> indexMap;                // from an index to its position
        std::vector<int> offsetList;              // positions with an inserted line feed before them, itself not counted
        bool isUsed = false;

        void Clear();
        const CharInfo& GetCharInfo(int position) const;
        /// Only for a position in the emoji layer.
        const EmojiInfo& GetEmojiInfo(int position) const;
        /// Converts a character of the laid-out text, which contains the inserted line feeds, to a position.
        int FindPosition(int character) const;
    };
    struct EmojiTextSetting {
        int fontSize = 0;
        float emojiScale = 1, bigEmojiScale = 1, longEmojiScale = 1;    // in font sizes
        float workingRowWidth = 0;    // a long emoji begins a new row if it doesn't fit into the rest of one with this width
        Text* text = nullptr;         // finds the rows; without it no line feeds are inserted
    };

    /// Replaces the table of emojis by the content of "emoji.txt". A line that can't be read is logged and ends the table.
    static void BuildEmojiLookUp(std::string_view emojiContent);

    static int AllocEmojiTextHandle();
    static void ReleaseEmojiTextHandle(int id);
    static const EmojiTextHandle& GetHandle(int id) { return handleList.at(static_cast<std::size_t>(id)); }

    /// The result is valid until the next call. Without a table it is the markup itself.
    static const std::string& ParseText(const std::string& content, const EmojiTextSetting& setting, int handleID);

    static bool HasEmoji(int handleID) { return !GetHandle(handleID).emojiInfoDic.empty(); }
    static std::vector<int> GetEmojiIndex(int handleID);
    static bool TryGetNewIndex(int handleID, int index, int& newIndex);
    static bool TryGetEmojiInfo(int handleID, int index, EmojiInfo& emojiInfo);
    static bool TryGetButtonIndex(int handleID, int index, int& buttonIndex);
    static bool TryGetUnderLineIndex(int handleID, int index, int& lineIndex);
    static bool IsFlash(int handleID, int index);

    /// Whether two characters stand on one line of the text as the generator has laid it out.
    static bool IsSameLine(int handleID, const TextGenerator& textGenerator, int indexA, int indexB);
    /// How many line feeds were inserted before a position.
    static int GetLineOffset(int handleID, int position);

private:
    class Parser;
    static bool IsInPool(int id) { return id >= 0 && id < static_cast<int>(handleList.size()); }
    static CharInfo GetCharInfo(int handleID, int index);

    static inline std::vector<EmojiTextHandle> handleList;
    static inline std::optional<std::map<std::string, EmojiInfo, std::less<>>> emojiLookup;
};

}    // namespace client
