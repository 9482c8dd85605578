#include "Picture.h"

#include <SDL_image.h>

#include <algorithm>
#include <cstring>

#include "engine/base/Format.h"

namespace builder {
namespace {

using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

constexpr unsigned longestSide = 8192;

struct PictureSize {
    unsigned width = 0, height = 0;
};

/// Zeros for anything but a PNG or JPEG.
PictureSize ReadSize(std::string_view bytes) {
    const auto read = [&](std::size_t place, int count) {    // the highest byte comes first
        unsigned number = 0;
        for (int i = 0; i < count; ++i) number = number << 8 | static_cast<unsigned char>(bytes[place + i]);
        return number;
    };
    if (bytes.starts_with("\x89PNG") && bytes.size() >= 24) return {read(16, 4), read(20, 4)};
    if (!bytes.starts_with("\xFF\xD8")) return {};
    // A JPEG is a list of segments, each with a marker and a length. The frame segment contains the size. Its
    // marker depends on the type of compression.
    for (std::size_t i = 2; i + 9 <= bytes.size() && read(i, 1) == 0xFF;) {
        const unsigned mark = read(i + 1, 1);
        if (mark >= 0xC0 && mark <= 0xCF && mark != 0xC4 && mark != 0xC8 && mark != 0xCC) return {read(i + 7, 2), read(i + 5, 2)};
        i += mark == 0xFF ? 1 : 2 + read(i + 2, 2);    // markers may have bytes of padding before them
    }
    return {};
}

}    // namespace

void CheckPictureSize(std::string_view bytes) {
    const auto [width, height] = ReadSize(bytes);
    if (std::max(width, height) > longestSide)
        throw ContentError(
            engine::Format("the picture has {0} x {1} pixels, but at most {2} a side can be shown", width, height, longestSide));
}

Picture::Picture(std::string_view bytes, const Path& file) {
    InSource(file, [&] { CheckPictureSize(bytes); });
    const Surface any(IMG_Load_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1), SDL_FreeSurface);
    const Surface surface(any ? SDL_ConvertSurfaceFormat(any.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr, SDL_FreeSurface);
    if (!surface) throw SourceError(file, "is not a PNG or JPEG");
    *this = Picture(surface->w, surface->h);
    for (int y = 0; y < height; ++y)
        std::memcpy(&At(0, y), static_cast<const char*>(surface->pixels) + y * surface->pitch, width * 4);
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
