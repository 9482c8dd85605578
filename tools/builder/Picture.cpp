#include "Picture.h"

#include <SDL_image.h>

#include <algorithm>
#include <cstring>

#include "engine/base/Format.h"
#include "engine/graphics/resources/Texture.h"

namespace builder {
namespace {

using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

constexpr unsigned longestSide = 8192;

/// Reads the numbers of a file header. Those behind its end are 0.
struct Numbers {
    std::string_view bytes;
    bool isLowestFirst = false;

    unsigned operator()(std::size_t place, std::size_t count) const {
        unsigned number = 0;
        for (std::size_t i = 0; i < count && place + count <= bytes.size(); ++i)
            number = number << 8 | static_cast<unsigned char>(bytes[place + (isLowestFirst ? count - 1 - i : i)]);
        return number;
    }
};

struct PictureFacts {
    unsigned width = 0, height = 0;
    unsigned colors = 0;         // numbers for each pixel of a JPEG
    unsigned orientation = 0;    // of a JPEG: 2 to 8 if it must be rotated or mirrored before it is shown
};

/// Reads the segment in which cameras describe a photo. It is a list of tags with 12 bytes each, behind the segment's length.
unsigned ReadOrientation(std::string_view segment) {
    constexpr std::string_view start("Exif\0\0", 6);
    constexpr unsigned orientationTag = 0x0112;
    if (segment.find(start) != 2) return 0;
    const std::string_view tags = segment.substr(2 + start.size());
    const Numbers read{tags, tags.starts_with("II")};
    const std::size_t list = read(4, 4), end = list + 2 + 12 * read(list, 2);
    for (std::size_t tag = list + 2; tag < end; tag += 12)
        if (read(tag, 2) == orientationTag) return read(tag + 8, 2);
    return 0;
}

/// Zeros for anything but a PNG or JPEG.
PictureFacts ReadFacts(std::string_view bytes) {
    const Numbers read{bytes};
    if (bytes.starts_with("\x89PNG")) return {read(16, 4), read(20, 4)};
    PictureFacts facts;
    if (!bytes.starts_with("\xFF\xD8")) return facts;
    // A JPEG is a list of segments, each with a marker and a length. The frame segment contains the size. Its
    // marker depends on the type of compression.
    for (std::size_t i = 2; read(i, 1) == 0xFF;) {
        const unsigned mark = read(i + 1, 1), length = read(i + 2, 2);
        if (mark >= 0xC0 && mark <= 0xCF && mark != 0xC4 && mark != 0xC8 && mark != 0xCC)
            return {read(i + 7, 2), read(i + 5, 2), read(i + 9, 1), facts.orientation};
        if (mark == 0xE1 && facts.orientation == 0) facts.orientation = ReadOrientation(bytes.substr(i + 2, length));
        i += mark == 0xFF ? 1 : 2 + length;    // markers may have bytes of padding before them
    }
    return facts;
}

}    // namespace

void CheckPicture(std::string_view bytes) {
    const auto [width, height, colors, orientation] = ReadFacts(bytes);
    if (std::max(width, height) > longestSide)
        throw ContentError(
            engine::Format("the picture has {0} x {1} pixels, but at most {2} a side can be shown", width, height, longestSide));
    if (colors == 4) throw ContentError("the picture has printing colours (CMYK); save it with RGB colours");
    if (orientation >= 2 && orientation <= 8)
        throw ContentError("the picture is rotated by a tag, which the game ignores; rotate the picture itself");
}

Picture::Picture(std::string_view bytes, const Path& file) {
    InSource(file, [&] { CheckPicture(bytes); });
    const engine::Ref<engine::Texture> texture = engine::Texture::Load(bytes);
    if (!texture) throw SourceError(file, "is not a PNG or JPEG");
    *this = Picture(texture->GetWidth(), texture->GetHeight());
    for (int y = 0; y < height; ++y)
        std::memcpy(&At(0, y), &texture->GetPixels()[static_cast<std::size_t>(height - 1 - y) * width], width * 4);
    engine::DestroyNow(texture);    // frees its pixels, as the builder has no end of a frame
}

std::string Picture::ToPng() {
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32),
                          SDL_FreeSurface);
    std::string bytes(pixels.size() * 5 + 4096, '\0');    // more than any PNG of this size
    SDL_RWops* const memory = SDL_RWFromMem(bytes.data(), static_cast<int>(bytes.size()));
    const bool isSaved = surface && IMG_SavePNG_RW(surface.get(), memory, 0) == 0;
    bytes.resize(isSaved ? SDL_RWtell(memory) : 0);
    SDL_RWclose(memory);
    if (!isSaved) throw std::runtime_error("a picture can't be saved: " + std::string(IMG_GetError()));
    return bytes;
}

}    // namespace builder
