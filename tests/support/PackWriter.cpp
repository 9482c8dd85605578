/*
 * Builds the binary formats as strings, from single numbers up to whole packs. Everything rests on
 * `Little`: lengths, offsets and ids are all written through it. The body functions put a table of
 * offsets before the joined contents, and `Plain` or `Compressed` then adds the header. `Mutate`
 * damages such bytes to test how readers take broken input.
 */
#include "support/PackWriter.h"

#include <brotli/encode.h>

#include <algorithm>

namespace packs {
namespace {

// Writes the lowest byte first: 300 in two bytes is 44, 1. Higher bytes that do not fit are
// dropped, and -1 becomes all 255.
std::string Little(std::int64_t value, int bytes) {
    std::string text;
    for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> (8 * i));
    return text;
}

// The first number includes the header itself, and the last is the size after unpacking. A plain
// body of 5 bytes gets 17, 0, 5.
std::string Pack(const std::string& stored, int flag, std::size_t size) {
    return Int32(static_cast<std::int64_t>(12 + stored.size())) + Int32(flag) + Int32(static_cast<std::int64_t>(size)) + stored;
}

// The number in front is the table's size in bytes, not its number of files. Offsets count from
// the first content byte, so files of 3 and 5 bytes get the offsets 0 and 3.
std::string Table(const Files& files, std::string (*name)(const std::string&)) {
    std::string table, contents;
    for (const auto& [fileName, content] : files) {
        table +=
            name(fileName) + Int32(static_cast<std::int64_t>(contents.size())) + Int32(static_cast<std::int64_t>(content.size()));
        contents += content;
    }
    return Int32(static_cast<std::int64_t>(table.size())) + table + contents;
}

}    // namespace

std::string Int16(std::int64_t value) { return Little(value, 2); }
std::string Int32(std::int64_t value) { return Little(value, 4); }
std::string Text16(const std::string& text) { return Int16(static_cast<std::int64_t>(text.size())) + text; }
std::string Text32(const std::string& text) { return Int32(static_cast<std::int64_t>(text.size())) + text; }

std::string Compressed(const std::string& body) {
    std::string packed(BrotliEncoderMaxCompressedSize(body.size()) + 16, '\0');
    // Goes in as the room available and comes back as the number of bytes written, to which
    // `packed` is then cut.
    std::size_t size = packed.size();
    BrotliEncoderCompress(1, BROTLI_DEFAULT_WINDOW, BROTLI_MODE_GENERIC, body.size(),    // 1 is fast
                          reinterpret_cast<const std::uint8_t*>(body.data()), &size,
                          reinterpret_cast<std::uint8_t*>(packed.data()));
    packed.resize(size);
    return Pack(packed, 1, body.size());
}

std::string Plain(const std::string& body) { return Pack(body, 0, body.size()); }

std::string BundlePackBody(const Files& files) { return Table(files, Text16); }
std::string LuaPackBody(const Files& files) { return Table(files, Text32); }

// Returns the id already encoded in four bytes. A text that was added before keeps its id, so
// repeated calls agree.
std::string Texts::Id(const std::string& text) {
    auto found = std::find(texts.begin(), texts.end(), text);
    if (found == texts.end()) found = texts.insert(texts.end(), text);
    return Int32(found - texts.begin());
}

std::string Texts::Section() const {
    std::string offsets, contents;
    for (const std::string& text : texts) {
        // Offsets count from the end of the leading count and so include the offset list. "ab" and
        // "c" get 8 and 10; no lengths are stored.
        offsets += Int32(static_cast<std::int64_t>(texts.size() * 4 + contents.size()));
        contents += text;
    }
    return Int32(static_cast<std::int64_t>(texts.size())) + offsets + contents;
}

std::string ConfigurationBody(const std::vector<std::string>& sections) {
    std::string table = Int32(static_cast<std::int64_t>(sections.size())), contents;
    for (const std::string& section : sections) {
        table += Int32(static_cast<std::int64_t>(contents.size())) + Int32(static_cast<std::int64_t>(section.size()));
        contents += section;
    }
    return table + contents;
}

std::string Mutate(std::string bytes, std::mt19937& random) {
    // Stops early once the bytes are empty, as there is no place left to pick.
    for (int changes = 1 + static_cast<int>(random() % 4); changes > 0 && !bytes.empty(); --changes) {
        const std::size_t place = random() % bytes.size();
        switch (random() % 5) {
            case 0:
                bytes[place] = static_cast<char>(random());
                break;
            case 1:
                bytes[place] ^= static_cast<char>(1 << random() % 8);
                break;
            case 2:
                bytes.resize(place);
                break;
            case 3:
                bytes.insert(place, 1 + random() % 8, static_cast<char>(random()));
                break;
            case 4: {
                // Shifting by a random distance yields small numbers as often as huge ones. Near
                // the end fewer than four bytes are replaced, so the text grows.
                const std::string number = Int32(random() % 2 ? -1 : static_cast<std::int32_t>(random()) >> random() % 32);
                bytes.replace(place, std::min<std::size_t>(4, bytes.size() - place), number);
            }
        }
    }
    return bytes;
}

}    // namespace packs
