#include "Picture.h"

#include <SDL_image.h>

#include <cstring>

namespace builder {
namespace {

using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

}    // namespace

Picture::Picture(std::string_view bytes, const Path& file) {
    const Surface any(IMG_Load_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1), SDL_FreeSurface);
    const Surface surface(any ? SDL_ConvertSurfaceFormat(any.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr, SDL_FreeSurface);
    if (!surface) throw SourceError(file, "this is no picture");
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
