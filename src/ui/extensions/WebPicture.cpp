#include "ui/extensions/WebPicture.h"

#include "engine/base/ByteReader.h"

namespace client {
namespace {

constexpr std::uint32_t mostPixels = 4096;    // along a side

/// Both formats store the high byte first.
std::uint32_t ReadNumber(ByteReader& reader, int bytes) {
    std::uint32_t number = 0;
    while (bytes-- > 0) number = number << 8 | reader.Read<std::uint8_t>();
    return number;
}

/// The longer side according to the file's header; 0 if it is neither a PNG nor a JPEG file.
std::uint32_t ReadSize(std::string_view encoded) {
    ByteReader reader(encoded);
    if (encoded.starts_with("\x89PNG\r\n\x1a\n")) {
        reader.Seek(16);
        const std::uint32_t width = ReadNumber(reader, 4), height = ReadNumber(reader, 4);
        return std::max(width, height);
    }
    if (!encoded.starts_with("\xff\xd8")) return 0;
    reader.Seek(2);
    while (reader.IsGood() && reader.Read<std::uint8_t>() == 0xff) {
        std::uint8_t kind = 0xff;
        while (kind == 0xff) kind = reader.Read<std::uint8_t>();    // any number of 0xff bytes may fill a gap
        const std::uint32_t length = ReadNumber(reader, 2);
        const bool isFrame = kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc;
        if (isFrame) {
            reader.ReadBytes(1);
            const std::uint32_t height = ReadNumber(reader, 2), width = ReadNumber(reader, 2);
            return std::max(width, height);
        }
        reader.ReadBytes(std::int64_t{length} - 2);
    }
    return 0;
}

}    // namespace

Ref<Texture> ReadWebPicture(std::string_view encoded) {
    const std::uint32_t size = ReadSize(encoded);
    return size > 0 && size <= mostPixels ? Texture::Load(encoded) : nullptr;
}

}    // namespace client
