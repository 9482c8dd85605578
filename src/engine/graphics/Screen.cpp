/*
 * Keeps one size and one texture for the whole program and makes the texture when someone first
 * asks for it. A change of size only drops the texture, so the next `GetTexture` makes one that
 * fits. Reading and saving go through `GetTexture` too, so they also work before a camera has
 * drawn.
 */
#include "engine/graphics/Screen.h"

#include <SDL2/SDL_image.h>

#include <algorithm>
#include <cstring>

#include "engine/graphics/device/Device.h"

namespace engine {
namespace {

// The holder is never deleted, so no static destructor releases the texture at exit. `Free` does
// that.
Ref<RenderTexture>& ScreenTexture() {
    static auto* const texture = new Ref<RenderTexture>;
    return *texture;
}

int screenWidth = 1280, screenHeight = 720;

}    // namespace

int Screen::GetWidth() { return screenWidth; }
int Screen::GetHeight() { return screenHeight; }

// A size of 0 by 0 becomes 1 by 1, so a texture can still be made. An unchanged size keeps the
// texture with its picture.
void Screen::Resize(int width, int height) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    if (width == screenWidth && height == screenHeight) return;
    screenWidth = width;
    screenHeight = height;
    Free();
}

void Screen::Free() { ScreenTexture() = nullptr; }

const Ref<RenderTexture>& Screen::GetTexture() {
    if (!ScreenTexture()) {
        ScreenTexture() = RenderTexture::Create({screenWidth, screenHeight, TextureFormat::Rgba8, 24});
        ScreenTexture()->name = "Screen";
        // GPUs don't clear new textures, and the cameras may not cover all of this one.
        const std::vector<Color32> pixels(static_cast<std::size_t>(screenWidth) * screenHeight, clear);
        ScreenTexture()->GetGpu().Write(0, 0, 0, screenWidth, screenHeight, pixels.data());
    }
    return ScreenTexture();
}

std::vector<Color32> Screen::ReadPixels() { return Device::Get().ReadPixels(GetTexture()->GetGpu()); }

bool Screen::SavePicture(const Path& file) {
    const std::vector<Color32> pixels = ReadPixels();
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
        SDL_CreateRGBSurfaceWithFormat(0, screenWidth, screenHeight, 24, SDL_PIXELFORMAT_RGB24), SDL_FreeSurface);
    if (!surface) return false;
    // The window ignores opacity, so the picture is saved without it.
    for (int y = 0; y < screenHeight; ++y) {
        // The pixels start with the bottom row, the surface with the top one. At a height of 720,
        // y = 0 takes row 719.
        const Color32* source = &pixels[static_cast<std::size_t>(screenHeight - 1 - y) * screenWidth];
        // Rows of the surface may be padded, so each starts at a multiple of the pitch.
        auto* target = static_cast<std::uint8_t*>(surface->pixels) + static_cast<std::size_t>(y) * surface->pitch;
        for (int x = 0; x < screenWidth; ++x, target += 3) std::memcpy(target, &source[x], 3);
    }
    return IMG_SavePNG(surface.get(), file.c_str()) == 0;
}

}    // namespace engine
