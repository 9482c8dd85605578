#include "engine/graphics/resources/Texture.h"

#include <SDL2/SDL_image.h>

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/base/Log.h"
#include "engine/graphics/QualitySettings.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/resources/BuiltIn.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

struct Picture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;    // red, green, blue, opacity; the bottom row first
};

/// Adds full opacity to a picture. The library's own conversion takes about as long as decoding, and photographs are the
/// largest pictures.
Picture MakeOpaque(const SDL_Surface& rgb) {
    const std::size_t width = rgb.w;
    Picture picture{rgb.w, rgb.h, std::vector<std::uint8_t>(width * rgb.h * 4, 255)};
    for (int y = 0; y < rgb.h; ++y) {
        const auto* from = static_cast<const std::uint8_t*>(rgb.pixels) + std::ptrdiff_t{y} * rgb.pitch;
        std::uint8_t* to = &picture.pixels[width * 4 * (rgb.h - 1 - y)];
        for (std::size_t x = 0; x < width; ++x) std::memcpy(to + x * 4, from + x * 3, 3);
    }
    return picture;
}

/// The library of Debian 12 decodes a grey PNG with a transparent colour into pairs of grey and opacity, but labels them as 16-bit
/// colours.
Picture FromGreyPairs(const SDL_Surface& pairs) {
    Picture picture{pairs.w, pairs.h, {}};
    for (int y = pairs.h - 1; y >= 0; --y) {
        const auto* from = static_cast<const std::uint8_t*>(pairs.pixels) + std::ptrdiff_t{y} * pairs.pitch;
        for (int x = 0; x < pairs.w; ++x, from += 2)
            picture.pixels.insert(picture.pixels.end(), {from[0], from[0], from[0], from[1]});
    }
    return picture;
}

/// Null for the library's other formats: a damaged file of an old one makes it write outside its memory.
SDL_Surface* ReadSurface(SDL_RWops* file) {
    if (IMG_isPNG(file)) return IMG_LoadPNG_RW(file);
    if (IMG_isJPG(file)) return IMG_LoadJPG_RW(file);
    return IMG_isPNM(file) ? IMG_LoadPNM_RW(file) : nullptr;
}

std::optional<Picture> Decode(std::string_view encoded) {
    if (encoded.empty()) return std::nullopt;
    const std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> file(
        SDL_RWFromConstMem(encoded.data(), static_cast<int>(encoded.size())), SDL_RWclose);
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> read(ReadSurface(file.get()), SDL_FreeSurface);
    if (!read) return std::nullopt;
    if (read->format->BytesPerPixel == 2) return FromGreyPairs(*read);
    if (read->format->format == SDL_PIXELFORMAT_RGB24 && !SDL_HasColorKey(read.get())) return MakeOpaque(*read);
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
        SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!surface) return std::nullopt;
    Picture picture{surface->w, surface->h, {}};
    const std::size_t row = static_cast<std::size_t>(surface->w) * 4;
    picture.pixels.resize(row * surface->h);
    for (int y = 0; y < surface->h; ++y)
        std::memcpy(&picture.pixels[row * (surface->h - 1 - y)], static_cast<char*>(surface->pixels) + y * surface->pitch, row);
    // The library labels a JPEG's printing colours (cyan, magenta, yellow, black) as blue, green, red and opacity. The usual
    // programs store them inverted: 255 means no ink.
    if (read->format->format == SDL_PIXELFORMAT_BGRA32)
        for (Color32& color : std::span(reinterpret_cast<Color32*>(picture.pixels.data()), picture.pixels.size() / 4))
            color = Color32(color.b * color.a / 255, color.g * color.a / 255, color.r * color.a / 255);
    return picture;
}

std::size_t BytesPerPixel(TextureFormat format) { return BitsPerPixel(format) / 8; }

Ref<Texture> OneColor(const char* name, Color32 color) {
    return BuiltIn<Texture>(name, [&] {
        Ref<Texture> texture = Texture::Create(1, 1);
        texture->SetPixels(std::span(&color, 1));
        return texture;
    });
}

}    // namespace

int BitsPerPixel(TextureFormat format) {
    switch (format) {
        case TextureFormat::R8:
            return 8;
        case TextureFormat::Rgb565:
        case TextureFormat::RHalf:
        case TextureFormat::Depth:
            return 16;
        case TextureFormat::RgbaHalf:
            return 64;
        default:
            return 32;
    }
}

void Texture::Describe() {
    DescribeEnum<TextureFormat>("TextureFormat", {{"Rgba8", TextureFormat::Rgba8},
                                                  {"Rgb565", TextureFormat::Rgb565},
                                                  {"R8", TextureFormat::R8},
                                                  {"RgbaHalf", TextureFormat::RgbaHalf},
                                                  {"Rg11B10Float", TextureFormat::Rg11B10Float},
                                                  {"RHalf", TextureFormat::RHalf},
                                                  {"RFloat", TextureFormat::RFloat},
                                                  {"Depth", TextureFormat::Depth},
                                                  {"Shadow", TextureFormat::Shadow}});
    DescribeEnum<TextureFilter>(
        "TextureFilter",
        {{"Point", TextureFilter::Point}, {"Bilinear", TextureFilter::Bilinear}, {"Trilinear", TextureFilter::Trilinear}});
    DescribeEnum<TextureWrap>("TextureWrap",
                              {{"Repeat", TextureWrap::Repeat}, {"Clamp", TextureWrap::Clamp}, {"Mirror", TextureWrap::Mirror}});
    Description<Texture>("Texture")
        .Base<Object>()
        .Stored("image", &Texture::image)
        .Stored("hasMips", &Texture::hasMips)
        .Field("filter", &Texture::filter)
        .Field("wrap", &Texture::wrap)
        .Field("isReadable", &Texture::isReadable)
        .Stored("mipBias", &Texture::mipBias)
        .Property("mipBias", &Texture::GetMipBias, &Texture::SetMipBias)
        .Property("width", &Texture::GetWidth)
        .Property("height", &Texture::GetHeight);
}

Texture::Texture() = default;
Texture::~Texture() = default;

Ref<Texture> Texture::Create(int width, int height, TextureFormat format, bool hasMips) {
    Ref<Texture> texture = MakeAsset<Texture>();
    texture->width = std::max(width, 1);
    texture->height = std::max(height, 1);
    texture->format = format;
    texture->hasMips = hasMips;
    texture->isReadable = true;
    texture->pixels.resize(static_cast<std::size_t>(texture->width) * texture->height * BytesPerPixel(format));
    texture->changedTo = texture->height;
    return texture;
}

Ref<Texture> Texture::Load(std::string_view encoded, bool hasMips) {
    Ref<Texture> texture = MakeAsset<Texture>();
    texture->hasMips = hasMips;
    return texture->LoadImage(encoded) ? texture : nullptr;
}

Ref<Texture> Texture::White() { return OneColor("White", {255, 255, 255}); }
Ref<Texture> Texture::Black() { return OneColor("Black", {0, 0, 0}); }
Ref<Texture> Texture::Gray() { return OneColor("Gray", {128, 128, 128}); }
Ref<Texture> Texture::FlatNormal() { return OneColor("FlatNormal", {128, 128, 255}); }

bool Texture::LoadImage(std::string_view encoded) {
    std::optional<Picture> picture = Decode(encoded);
    if (!picture) return false;
    if (picture->width != width || picture->height != height || format != TextureFormat::Rgba8) gpu.reset();
    width = picture->width;
    height = picture->height;
    format = TextureFormat::Rgba8;
    pixels = std::move(picture->pixels);
    changedFrom = 0;
    changedTo = height;
    return true;
}

void Texture::SetPixels(std::span<const Color32> newPixels) {
    const std::size_t bytes = static_cast<std::size_t>(width) * height * 4;
    if (format != TextureFormat::Rgba8 || newPixels.size_bytes() != bytes)
        throw std::invalid_argument("SetPixels: " + std::to_string(width) + " x " + std::to_string(height) + " pixels expected");
    pixels.resize(bytes);
    std::memcpy(pixels.data(), newPixels.data(), bytes);
    changedFrom = 0;
    changedTo = height;
}

void Texture::SetPixels(int x, int y, int partWidth, int partHeight, const void* part) {
    if (x < 0 || y < 0 || partWidth < 0 || partHeight < 0 || partWidth > width - x || partHeight > height - y)
        throw std::out_of_range("SetPixels: the part leaves the texture");
    if (pixels.empty()) throw std::logic_error("SetPixels: " + name + " is not readable");
    const std::size_t size = BytesPerPixel(format), row = partWidth * size;
    for (int line = 0; line < partHeight; ++line)
        std::memcpy(&pixels[((static_cast<std::size_t>(y) + line) * width + x) * size],
                    static_cast<const char*>(part) + line * row, row);
    changedFrom = changedFrom < changedTo ? std::min(changedFrom, y) : y;
    changedTo = std::max(changedTo, y + partHeight);
}

std::span<const Color32> Texture::GetPixels() const {
    if (format != TextureFormat::Rgba8) return {};
    return {reinterpret_cast<const Color32*>(pixels.data()), pixels.size() / 4};
}

int Texture::GetMipCount() const { return hasMips ? std::bit_width(static_cast<unsigned>(std::max({width, height, 1}))) : 1; }

std::size_t Texture::GetMemorySize() const { return static_cast<std::size_t>(width) * height * BitsPerPixel(format) / 8; }

void Texture::SetMipBias(float bias) {
    if (std::exchange(mipBias, bias) != bias) ++mipBiasVersion;
}

GpuTexture& Texture::GetGpu() {
    if (changedFrom < changedTo || !gpu || !gpu->IsUsable()) Upload();
    const TextureSampling sampling{filter, wrap, hasMips ? QualitySettings::masterTextureLimit : 0};
    if (sampling != sentSampling) gpu->SetSampling(sentSampling.emplace(sampling));
    return *gpu;
}

void Texture::MakeGpu(const GpuTextureInfo& info) {
    gpu = Device::Get().CreateTexture(info);
    sentSampling.reset();
}

void Texture::Upload() {
    if (!gpu || !gpu->IsUsable()) {
        MakeGpu({.width = std::max(width, 1), .height = std::max(height, 1), .format = format, .mipCount = GetMipCount()});
        changedFrom = 0;
        changedTo = height;
    }
    if (pixels.empty() || changedFrom >= changedTo) {
        changedFrom = changedTo = 0;
        return;
    }
    const std::size_t row = width * BytesPerPixel(format);
    gpu->Write(0, 0, changedFrom, width, changedTo - changedFrom, &pixels[changedFrom * row]);
    if (hasMips) gpu->MakeMips();
    changedFrom = changedTo = 0;
    if (!isReadable) pixels = std::vector<std::uint8_t>();    // `{}` would keep the memory
}

void Texture::OnLoaded() {
    const std::string encoded = std::exchange(image.content, {});
    if (encoded.empty()) return;
    if (!LoadImage(encoded))
        Log::Error("Texture {0}: neither PNG nor JPEG", name);
    else if (!isReadable)
        GetGpu();    // upload now, so that the pixels don't stay in memory until the first draw
}

void Texture::OnDestroyed() {
    gpu.reset();
    pixels = std::vector<std::uint8_t>();
}

void CubeMap::Describe() { Description<CubeMap>("CubeMap").Base<Texture>().Stored("faces", &CubeMap::images); }

void CubeMap::OnLoaded() {
    const std::vector<Bytes> encoded = std::exchange(images, {});
    for (std::size_t face = 0; face < std::min<std::size_t>(encoded.size(), 6); ++face) {
        const std::optional<Picture> picture = Decode(encoded[face].content);
        if (!picture || picture->width != picture->height || (face > 0 && picture->width != width)) {
            Log::Error("Cube map {0}: face {1} is no square picture of the same size", name, face);
            continue;
        }
        SetFace(static_cast<int>(face), picture->width,
                {reinterpret_cast<const Color32*>(picture->pixels.data()), picture->pixels.size() / 4});
    }
}

void CubeMap::SetFace(int face, int size, std::span<const Color32> pixels) {
    if (face < 0 || face > 5 || size < 1 || pixels.size() != static_cast<std::size_t>(size) * size)
        throw std::invalid_argument("SetFace: a face from 0 to 5 and a square of pixels expected");
    if (size != width) faces.assign(pixels.size() * 6, Color32(0, 0, 0));
    width = height = size;
    std::copy(pixels.begin(), pixels.end(), faces.begin() + face * pixels.size());
    gpu.reset();
}

void CubeMap::Upload() {
    const int size = std::max(width, 1);
    if (faces.empty()) faces.assign(static_cast<std::size_t>(size) * size * 6, Color32(0, 0, 0));
    MakeGpu({.width = size, .height = size, .mipCount = GetMipCount(), .isCube = true});
    // The faces of a cube map are seen from inside, and their top row is stored first.
    std::vector<Color32> turned(static_cast<std::size_t>(size) * size);
    for (int face = 0; face < 6; ++face) {
        for (int y = 0; y < size; ++y)
            std::copy_n(&faces[(static_cast<std::size_t>(face) * size + size - 1 - y) * size], size,
                        &turned[static_cast<std::size_t>(y) * size]);
        gpu->Write(face, 0, 0, size, size, turned.data());
    }
    if (hasMips) gpu->MakeMips();
}

}    // namespace engine
