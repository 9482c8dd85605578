/*
 * Turns markup into the text that a text generator lays out, and keeps beside it which characters
 * are links, underlined, flashing or emojis. A text takes a handle from the pool; ParseText
 * empties it and lets one shared Parser fill it. Run writes the output with an owner for each
 * character, numbers the visible ones and, for long emojis, inserts line feeds. The queries take
 * the number of a visible character, which indexMap turns into a position in the output before
 * those line feeds; GetLineOffset tells how many to add. Without a table from BuildEmojiLookUp,
 * texts stay unparsed.
 */
#include "ui/emoji/EmojiTextUtil.h"

#include <array>
#include <bit>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"

namespace client {
namespace {

constexpr char32_t breakingSpace = 0x20, noBreakingSpace = 0xa0;
// Stands in the output for each cell of an emoji, so that the generator reserves room for it.
constexpr std::string_view emojiChar = "%";
constexpr std::size_t mostCharacters = 16'000;    // the text generator shows no more

constexpr std::pair<std::string_view, int> customLabel[] = {
    {"button", EmojiTextUtil::buttonLayer}, {"line", EmojiTextUtil::underLineLayer}, {"flash", EmojiTextUtil::flashLayer}};

// Returns 0 for a tag that is left to the text generator, so a layer can't have the value 0.
int LayerOf(std::string_view label) {
    for (const auto& [name, layer] : customLabel)
        if (name == label) return layer;
    return 0;
}

/// The line of a character; for a character that was cut off, the last line.
std::size_t FindLine(const TextGenerator& generator, int character) {
    const auto isBefore = [](int wanted, const TextGenerator::Line& line) { return wanted < line.firstCharacter; };
    const auto& lines = generator.GetLines();
    const auto next = std::upper_bound(lines.begin(), lines.end(), character, isBefore);
    return static_cast<std::size_t>(std::max<std::ptrdiff_t>(next - lines.begin() - 1, 0));
}

// A missing column, text that is no number, and infinite or NaN values throw; BuildEmojiLookUp
// catches this and logs it.
template <class T>
T ReadField(const std::vector<std::string>& fields, std::size_t index) {
    const std::optional<T> number = index < fields.size() ? ParseNumber<T>(Trim(fields[index])) : std::nullopt;
    if (!number || !std::isfinite(static_cast<float>(*number)))
        throw std::runtime_error(Format("no number in column {0}", index));
    return *number;
}

}    // namespace

/// Parses markup in one pass. Its lists keep their capacity for the next text.
class EmojiTextUtil::Parser {
public:
    // Adds to the lists of the handle without emptying them, so the caller has to clear it first.
    // The result is a member of the parser and lasts until the next run.
    const std::string& Run(const std::string& content, const EmojiTextSetting& newSetting, EmojiTextHandle& newHandle);

private:
    /// A tag of the text generator, such as `<color=red>`.
    struct LableInfo {
        // A view of the parsed content or of a literal, not a copy, so it may be used only during
        // the run that stored it.
        std::string_view lable;      // the text between the angle brackets
        bool isRichLable = false;    // has its counterpart, so it is not shown
    };
    // Each character of the output has an owner that decides whether it is visible: the label with this number, or one of
    // these.
    static constexpr int visible = -1, hidden = -2;

    std::size_t EndAngle(std::string_view content, std::size_t start, std::size_t end);
    std::size_t ReadButtonIndex(std::string_view content, std::size_t start);
    void EndBracket(std::string_view body);
    void SwitchLayer(int layer, int step);

    void RichLabelBegin(std::string_view body, std::string_view lable);
    void RichLabelEnd(std::string_view name);
    void AppendEmoji(const EmojiInfo& emoji);
    std::optional<int> GetEmojiSize(const EmojiInfo& emoji) const;

    void Append(std::string_view text, int owner);
    void Append(char32_t character, int owner);
    void NumberVisible();
    void AutoPadding();
    static bool NeedNewLine(const TextGenerator& generator, int character, int cellCount);

    const EmojiTextSetting* setting = nullptr;
    EmojiTextHandle* handle = nullptr;
    std::string output, sizeLable;
    std::vector<int> owners;    // one for each character of the output
    int layerMask = 0;
    std::array<int, 4> openCounts{};    // open tags of each layer, by bit
    int curButtonIndex = -1, curUnderLineIndex = -1;
    std::vector<LableInfo> labelList;
    std::vector<int> openLabels;    // labels that may still find their counterpart
    bool hasLongEmoji = false;
};

const std::string& EmojiTextUtil::Parser::Run(const std::string& content, const EmojiTextSetting& newSetting,
                                              EmojiTextHandle& newHandle) {
    setting = &newSetting;
    handle = &newHandle;
    output.clear();
    owners.clear();
    layerMask = 0;
    openCounts = {};
    curButtonIndex = curUnderLineIndex = -1;
    labelList.clear();
    openLabels.clear();
    hasLongEmoji = false;

    // `start` is where the current label begins, or otherwise the text that has not been handled yet.
    std::size_t start = 0;
    char label = 0;
    for (std::size_t i = 0; i < content.size() && owners.size() < mostCharacters; ++i) {
        const char character = content[i];
        if (character == '<' || character == '[') {
            // Puts out the text before the bracket. An earlier bracket that was not closed is
            // still part of it, because `start` points there, and is thus shown as plain text.
            Append(std::string_view(content).substr(start, i - start), visible);
            start = i;
            label = character;
        } else if (character == '>' && label == '<') {
            start = EndAngle(content, start + 1, i);
            // The loop adds 1 again and goes on at `start`, which may lie behind the number of a
            // link.
            i = start - 1;
            label = 0;
        } else if (character == ']' && label == '[') {
            EndBracket(std::string_view(content).substr(start + 1, i - start - 1));
            start = i + 1;
            label = 0;
        }
    }
    Append(std::string_view(content).substr(start), visible);
    // Has to wait for the end of the text: whether an opening tag is hidden depends on a closing
    // tag that may come much later.
    NumberVisible();
    if (hasLongEmoji && setting->text) AutoPadding();
    return output;
}

/// Handles the tag between `start` and `end`, and returns where the text after it begins.
std::size_t EmojiTextUtil::Parser::EndAngle(std::string_view content, std::size_t start, std::size_t end) {
    const std::string_view body = content.substr(start, end - start);
    if (body.starts_with('/')) {
        const int layer = LayerOf(body.substr(1));
        if (layer == 0) {
            RichLabelEnd(body.substr(1));
        } else {
            SwitchLayer(layer, -1);
            if (layer == buttonLayer) curButtonIndex = -1;
        }
        return end + 1;
    }
    const int layer = LayerOf(body);
    if (layer == 0) {
        RichLabelBegin(body, body);
        return end + 1;
    }
    SwitchLayer(layer, 1);
    // Each opening tag takes a new number, so two underlined runs that touch can still be told
    // apart.
    if (layer == underLineLayer) ++curUnderLineIndex;
    return layer == buttonLayer ? ReadButtonIndex(content, end + 1) : end + 1;
}

// Reads the number of a link from the tag directly behind the opening one. If that tag begins at 8
// and holds 7, the text goes on at 11. Without a valid number the link gets -1 and `start` is
// returned unchanged, so that what stands there is parsed like other text.
std::size_t EmojiTextUtil::Parser::ReadButtonIndex(std::string_view content, std::size_t start) {
    curButtonIndex = -1;
    if (start >= content.size() || content[start] != '<') return start;
    const std::size_t end = content.find('>', start);
    if (end == content.npos) return start;
    const std::optional<int> number = ParseNumber<int>(content.substr(start + 1, end - start - 1));
    if (!number) return start;
    curButtonIndex = *number;
    return end + 1;
}

// A leading exclamation mark keeps a key from becoming an emoji: [!star] is shown as [star]. An
// unknown key is shown with its brackets, too.
void EmojiTextUtil::Parser::EndBracket(std::string_view body) {
    if (body.starts_with('!')) {
        body.remove_prefix(1);
    } else if (const auto emoji = emojiLookup->find(body); emoji != emojiLookup->end()) {
        return AppendEmoji(emoji->second);
    }
    Append("[", visible);
    Append(body, visible);
    Append("]", visible);
}

/// A layer is on while it has more opening than closing tags. So a closing tag too many cancels the next opening one.
void EmojiTextUtil::Parser::SwitchLayer(int layer, int step) {
    // A layer is a single bit, and the place of this bit selects its count: a layer of value 4
    // uses openCounts[2].
    int& count = openCounts[static_cast<std::size_t>(std::countr_zero(static_cast<unsigned>(layer)))];
    count += step;
    layerMask = count > 0 ? layerMask | layer : layerMask & ~layer;
}

// Writes `body` and remembers `lable` for the comparison with closing tags. The characters get the
// number of the label as their owner, so a later closing tag can hide them all at once by setting
// isRichLable.
void EmojiTextUtil::Parser::RichLabelBegin(std::string_view body, std::string_view lable) {
    const int number = static_cast<int>(labelList.size());
    labelList.push_back({lable});
    openLabels.push_back(number);
    Append("<", number);
    Append(body, number);
    Append(">", number);
}

void EmojiTextUtil::Parser::RichLabelEnd(std::string_view name) {
    // Far deeper than real texts nest. Without a limit, thousands of tags that never match would take seconds.
    constexpr std::size_t mostSearched = 64;
    const auto matches = [&](int number) {
        const std::string_view lable = labelList[static_cast<std::size_t>(number)].lable;
        // The shorter of both decides: the closing tag color fits color=red, since the first 5
        // characters agree. Empty names fit nothing.
        const std::size_t length = std::min(lable.size(), name.size());
        return length > 0 && lable.substr(0, length) == name.substr(0, length);
    };
    const auto last = openLabels.rbegin(), end = last + static_cast<std::ptrdiff_t>(std::min(openLabels.size(), mostSearched));
    const auto match = std::find_if(last, end, matches);
    int owner = visible;
    if (match != end) {
        labelList[static_cast<std::size_t>(*match)].isRichLable = true;
        // The outermost closing tag is hidden. An inner one is shown or hidden together with the label that was opened last.
        const bool isOutermost = match + 1 == openLabels.rend();
        owner = isOutermost ? hidden : static_cast<int>(labelList.size()) - 1;
        // Also drops the labels that were opened after the match. If b is opened, then i, and b is
        // closed, i can't find its counterpart any more and stays visible.
        openLabels.erase(match.base() - 1, openLabels.end());
    }
    Append("</", owner);
    Append(name, owner);
    Append(">", owner);
}

void EmojiTextUtil::Parser::AppendEmoji(const EmojiInfo& emoji) {
    const int outerMask = layerMask;
    // Emojis inside an underlined run are not underlined, and neither are their size tags; links
    // and flashing stay on. The old mask is restored at the end.
    layerMask &= ~underLineLayer;
    const std::optional<int> size = GetEmojiSize(emoji);
    if (size) {
        sizeLable = "size=";
        sizeLable += std::to_string(*size);
        // Registers the literal instead of sizeLable, whose content the next emoji overwrites.
        RichLabelBegin(sizeLable, "size=");
    }
    // Covers the placeholders but not the size tags around them, because TryGetEmojiInfo takes
    // this bit as proof that a placeholder exists at the position.
    layerMask |= emojiLayer;
    for (int i = 0; i < emoji.CountCells() && owners.size() < mostCharacters; ++i) {
        // Each cell gets its own entry, taken before Append so that the size of `owners` is its
        // position. The entries are thus sorted by position, which GetEmojiInfo and NumberVisible
        // need. The index is filled in by NumberVisible.
        handle->emojiInfoDic.push_back({static_cast<int>(owners.size()), 0, emoji});
        Append(emojiChar, visible);
    }
    hasLongEmoji |= emoji.IsLongEmoji();
    layerMask &= ~emojiLayer;
    // Finds the tag opened above at once, as it is the last open label.
    if (size) RichLabelEnd("size");
    layerMask = outerMask;
}

/// No value if the emoji is as large as the text around it.
std::optional<int> EmojiTextUtil::Parser::GetEmojiSize(const EmojiInfo& emoji) const {
    float scale = 1;
    if (emoji.IsIgnoreScale()) return std::nullopt;
    // A later scale applies only while the earlier ones have left the value at 1. A scale of 1.3
    // at font size 24 gives 31.
    if (emoji.IsNormalEmoji()) scale = setting->emojiScale;
    if (emoji.IsBigEmoji() && scale == 1) scale = setting->bigEmojiScale;
    if (emoji.IsLongEmoji() && scale == 1) scale = setting->longEmojiScale;
    const float size = std::floor(scale * static_cast<float>(setting->fontSize));
    // Written as a negation so that NaN is refused as well; it would pass the clamp and could not
    // be converted to int.
    if (scale == 1 || !(size >= 0)) return std::nullopt;
    return static_cast<int>(std::clamp(size, 1.0f, 1000.0f));    // the generator shows a tag with size 0 as text
}

void EmojiTextUtil::Parser::Append(std::string_view text, int owner) {
    for (std::size_t position = 0; position < text.size() && owners.size() < mostCharacters;)
        Append(NextCharacter(text, position), owner);
}

void EmojiTextUtil::Parser::Append(char32_t character, int owner) {
    // Both stay in the output but are left out of the numbering of visible characters.
    if (character == '\t' || character == '\n') owner = hidden;
    // Keeps lines from breaking at spaces. One character replaces one, so positions are not
    // affected.
    if (character == breakingSpace) character = noBreakingSpace;
    if (layerMask != 0) {
        // Entries are made only up to the last character with a layer. If the first one is at
        // position 5, five plain entries are filled in before it; GetCharInfo treats positions
        // beyond the end as plain.
        handle->charInfoDic.resize(owners.size());
        handle->charInfoDic.push_back(
            {layerMask, layerMask & buttonLayer ? curButtonIndex : -1, layerMask & underLineLayer ? curUnderLineIndex : -1});
    }
    owners.push_back(owner);
    AppendCharacter(output, character);
}

// Builds indexMap, from the number of a visible character to its position in the output. For an
// "a" between an opening and a closing tag b, the opening tag takes positions 0 to 2, so the map
// holds just 3.
void EmojiTextUtil::Parser::NumberVisible() {
    auto placeholder = handle->emojiInfoDic.begin();
    for (std::size_t position = 0; position < owners.size(); ++position) {
        const int owner = owners[position];
        if (owner == hidden || (owner >= 0 && labelList[static_cast<std::size_t>(owner)].isRichLable)) continue;
        // Placeholders are appended as visible, so none is skipped above and one pass over both
        // sorted lists is enough.
        if (placeholder != handle->emojiInfoDic.end() && placeholder->position == static_cast<int>(position))
            placeholder++->index = static_cast<int>(handle->indexMap.size());
        handle->indexMap.push_back(static_cast<int>(position));
    }
}

/// Inserts line feeds before long emojis that the end of a line would split.
void EmojiTextUtil::Parser::AutoPadding() {
    // Each line feed moves all that follows, so the text is laid out again. This limit keeps very long texts fast: their last
    // emojis may be split.
    constexpr std::size_t mostLaidOut = 20'000;
    std::size_t laidOut = 0;
    const TextGenerationSettings settings = setting->text->GetGenerationSettings({setting->workingRowWidth, 99999});
    TextGenerator& generator = setting->text->GetGenerator();
    generator.Populate(output, settings);
    for (std::size_t i = 0; i < handle->emojiInfoDic.size() && laidOut < mostLaidOut;) {
        const auto& [position, index, emoji] = handle->emojiInfoDic[i];
        const int cellCount = emoji.CountCells();
        i += static_cast<std::size_t>(cellCount);
        // Emojis are handled in ascending order, so the line feeds inserted so far are before this
        // one: position 40 is character 42 after two of them.
        const int character = position + static_cast<int>(handle->offsetList.size());
        if (!emoji.IsLongEmoji() || !NeedNewLine(generator, character, cellCount)) continue;
        std::size_t byte = 0;
        // Characters can take several bytes, so the place to insert has to be found by stepping
        // through the text.
        for (int passed = 0; passed < character; ++passed) NextCharacter(output, byte);
        output.insert(byte, 1, '\n');
        // Stores the position without line feeds. `owners` and indexMap are not moved either;
        // GetLineOffset and FindPosition convert between both countings.
        handle->offsetList.push_back(position);
        // With 5,000 characters, the limit is reached after four line feeds.
        laidOut += owners.size();
        generator.Populate(output, settings);
    }
}

// Expects the generator to hold the layout of the current output, and `character` to count the
// line feeds inserted so far.
bool EmojiTextUtil::Parser::NeedNewLine(const TextGenerator& generator, int character, int cellCount) {
    const std::size_t line = FindLine(generator, character);
    if (line == FindLine(generator, character + cellCount - 1)) return false;
    // An emoji at the beginning of its row is wider than the row, and is split in any case.
    const auto& quads = generator.GetQuads();
    const std::size_t first = static_cast<std::size_t>(generator.GetLines()[line].firstCharacter);
    return quads[static_cast<std::size_t>(character)].pen > quads[first].pen;
}

void EmojiTextUtil::EmojiTextHandle::Clear() {
    charInfoDic.clear();
    emojiInfoDic.clear();
    indexMap.clear();
    offsetList.clear();
}

const EmojiTextUtil::CharInfo& EmojiTextUtil::EmojiTextHandle::GetCharInfo(int position) const {
    static const CharInfo plain;
    const auto index = static_cast<std::size_t>(position);
    return index < charInfoDic.size() ? charInfoDic[index] : plain;
}

// Valid only for the position of a placeholder, since the result of the search is not checked
// against the end of the list.
const EmojiInfo& EmojiTextUtil::EmojiTextHandle::GetEmojiInfo(int position) const {
    const auto isBefore = [](const Placeholder& each, int wanted) { return each.position < wanted; };
    return std::lower_bound(emojiInfoDic.begin(), emojiInfoDic.end(), position, isBefore)->emoji;
}

// Converts a character of the laid out text to its position before line feeds were inserted. With
// offsets 5 and 9, character 11 becomes 10 and then 9. An inserted line feed itself gives the
// position of the emoji behind it.
int EmojiTextUtil::EmojiTextHandle::FindPosition(int character) const {
    for (const int offset : offsetList) {
        if (offset >= character) break;
        --character;
    }
    return character;
}

void EmojiTextUtil::BuildEmojiLookUp(std::string_view emojiContent) {
    emojiLookup.emplace();
    const std::vector<std::string> lines = Split(emojiContent, '\n');
    for (std::size_t i = 1; i < lines.size(); ++i) {    // the first one names the columns
        if (Trim(lines[i]).empty()) continue;
        try {
            const std::vector<std::string> fields = Split(lines[i], '\t');
            EmojiInfo emoji;
            emoji.x = ReadField<float>(fields, 3);
            emoji.y = ReadField<float>(fields, 4);
            emoji.size_x = ReadField<float>(fields, 5);
            emoji.size_y = ReadField<float>(fields, 6);
            emoji.advanced = ReadField<int>(fields, 7);
            emoji.emojiCount = ReadField<int>(fields, 2);
            // Column 1 exists here, because column 7 has been read.
            if (!emojiLookup->emplace(fields[1], emoji).second)
                throw std::runtime_error("the key " + fields[1] + " exists twice");
        } catch (const std::runtime_error& error) {
            // Ends the reading: the emojis of earlier lines stay usable, the remaining lines are
            // skipped.
            return Log::Error("[EmojiTextUtil] emoji.txt, line {0}: {1}", i + 1, error.what());
        }
    }
}

// An id is a place in handleList, so released handles remain there and the first free one is used
// again.
int EmojiTextUtil::AllocEmojiTextHandle() {
    auto free = std::find_if(handleList.begin(), handleList.end(), [](const EmojiTextHandle& each) { return !each.isUsed; });
    if (free == handleList.end()) free = handleList.emplace(free);
    free->isUsed = true;
    return static_cast<int>(free - handleList.begin());
}

// The id may go to another text afterwards, so its holder must not use it any longer.
void EmojiTextUtil::ReleaseEmojiTextHandle(int id) {
    if (!IsInPool(id)) return Log::Error("ReleaseEmojiTextHandle out of list Index:{0} ListCount:{1}", id, handleList.size());
    EmojiTextHandle& handle = handleList[static_cast<std::size_t>(id)];
    handle.Clear();
    handle.isUsed = false;
}

const std::string& EmojiTextUtil::ParseText(const std::string& content, const EmojiTextSetting& setting, int handleID) {
    // Shared by all texts: the returned reference is overwritten when the next text is parsed, so
    // the result has to be copied if it is needed longer. With an unknown handle or without a
    // table, the reference is to `content` itself.
    static Parser parser;
    if (!IsInPool(handleID)) return content;
    EmojiTextHandle& handle = handleList[static_cast<std::size_t>(handleID)];
    handle.Clear();
    return emojiLookup ? parser.Run(content, setting, handle) : content;
}

// Gives one number for each cell, so an emoji of three cells appears three times.
std::vector<int> EmojiTextUtil::GetEmojiIndex(int handleID) {
    std::vector<int> indices;
    for (const auto& placeholder : GetHandle(handleID).emojiInfoDic) indices.push_back(placeholder.index);
    return indices;
}

// For a number outside the visible characters, newIndex becomes -1 and the result is false;
// GetCharInfo then answers with a plain character.
bool EmojiTextUtil::TryGetNewIndex(int handleID, int index, int& newIndex) {
    const std::vector<int>& positions = GetHandle(handleID).indexMap;
    const bool isThere = index >= 0 && index < static_cast<int>(positions.size());
    newIndex = isThere ? positions[static_cast<std::size_t>(index)] : -1;
    return isThere;
}

EmojiTextUtil::CharInfo EmojiTextUtil::GetCharInfo(int handleID, int index) {
    int position = 0;
    return TryGetNewIndex(handleID, index, position) ? GetHandle(handleID).GetCharInfo(position) : CharInfo();
}

bool EmojiTextUtil::TryGetEmojiInfo(int handleID, int index, EmojiInfo& emojiInfo) {
    int position = 0;
    const bool isEmoji = TryGetNewIndex(handleID, index, position) && (GetCharInfo(handleID, index).customLayer & emojiLayer);
    emojiInfo = isEmoji ? GetHandle(handleID).GetEmojiInfo(position) : EmojiInfo::Empty();
    return isEmoji;
}

// True with a buttonIndex of -1 means a link without a number.
bool EmojiTextUtil::TryGetButtonIndex(int handleID, int index, int& buttonIndex) {
    const CharInfo info = GetCharInfo(handleID, index);
    buttonIndex = info.buttonIndex;
    return (info.customLayer & buttonLayer) != 0;
}

bool EmojiTextUtil::TryGetUnderLineIndex(int handleID, int index, int& lineIndex) {
    const CharInfo info = GetCharInfo(handleID, index);
    lineIndex = info.lineIndex;
    return (info.customLayer & underLineLayer) != 0;
}

bool EmojiTextUtil::IsFlash(int handleID, int index) { return (GetCharInfo(handleID, index).customLayer & flashLayer) != 0; }

// With fewer than two lines the numbers are not checked at all. Otherwise a number outside the
// visible characters gives false.
bool EmojiTextUtil::IsSameLine(int handleID, const TextGenerator& textGenerator, int indexA, int indexB) {
    if (textGenerator.GetLines().size() < 2) return true;
    int a = 0, b = 0;
    if (!TryGetNewIndex(handleID, indexA, a) || !TryGetNewIndex(handleID, indexB, b)) return false;
    return FindLine(textGenerator, a + GetLineOffset(handleID, a)) == FindLine(textGenerator, b + GetLineOffset(handleID, b));
}

// Counts the line feeds inserted at or before a position. One at the position itself counts, as it
// stands before the emoji: with offsets 5 and 9, position 8 gives 1 and position 9 gives 2.
int EmojiTextUtil::GetLineOffset(int handleID, int position) {
    const std::vector<int>& offsets = GetHandle(handleID).offsetList;
    return static_cast<int>(std::upper_bound(offsets.begin(), offsets.end(), position) - offsets.begin());
}

}    // namespace client
