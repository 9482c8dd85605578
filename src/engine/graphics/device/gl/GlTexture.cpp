/*
 * Wraps an OpenGL texture whose size, format and mip count are fixed when it is created. FormatOf
 * maps the engine's format to the OpenGL enums that both the storage and the uploads use, so the
 * two cannot disagree. The gl calls act on the bound texture, so the constructor and the methods
 * that change it first bind it through the device. Pixels are written to mip 0 only; MakeMips has
 * to run afterwards to bring the smaller mips up to date.
 */
#include "engine/graphics/device/gl/GlTexture.h"

#include "engine/graphics/device/gl/GlDevice.h"

namespace engine {
namespace {

struct PixelFormat {
    GLenum internal, format, type;
};

PixelFormat FormatOf(const GpuTextureInfo& info) {
    switch (info.format) {
        case TextureFormat::Rgba8:
            return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
        case TextureFormat::Rgb565:
            return {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
        case TextureFormat::R8:
            return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
        case TextureFormat::RgbaHalf:
            return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
        case TextureFormat::Rg11B10Float:
            return {GL_R11F_G11F_B10F, GL_RGB, GL_FLOAT};
        case TextureFormat::RHalf:
            return {GL_R16F, GL_RED, GL_HALF_FLOAT};
        case TextureFormat::RFloat:
            return {GL_R32F, GL_RED, GL_FLOAT};
        case TextureFormat::Depth:
        case TextureFormat::Shadow:
            break;
    }
    // Depth and Shadow get here and are chosen by bits: 16 gives plain depth, 24 adds a stencil,
    // and 32 gives float depth with a stencil.
    if (info.depthBits <= 16) return {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT};
    if (info.depthBits <= 24) return {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8};
    return {GL_DEPTH32F_STENCIL8, GL_DEPTH_STENCIL, GL_FLOAT_32_UNSIGNED_INT_24_8_REV};
}

}    // namespace

GlTexture::GlTexture(GlDevice& device, const GpuTextureInfo& info) : GpuTexture(info), device(device) {
    glGenTextures(1, &name);
    device.BindForChange(*this);
    // This storage is immutable: all mips are allocated now, and neither size nor format can
    // change later.
    glTexStorage2D(GetTarget(), info.mipCount, GetInternalFormat(), info.width, info.height);
    // Lookups in a shadow texture return the result of "reference <= stored depth", not the depth
    // itself.
    if (info.format == TextureFormat::Shadow) {
        glTexParameteri(GetTarget(), GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GetTarget(), GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
}

GlTexture::~GlTexture() {
    if (!IsUsable()) return;
    // The device is told before the name is freed, because OpenGL may give the same name to a
    // later texture.
    device.Forget(*this);
    glDeleteTextures(1, &name);
}

GLenum GlTexture::GetInternalFormat() const { return FormatOf(info).internal; }

void GlTexture::Write(int face, int x, int y, int width, int height, const void* pixels) {
    device.BindForChange(*this);
    const PixelFormat format = FormatOf(info);
    // The cube face enums are consecutive, so face 2 is the positive Y side.
    glTexSubImage2D(info.isCube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + face : GL_TEXTURE_2D, 0, x, y, width, height, format.format,
                    format.type, pixels);
}

void GlTexture::MakeMips() {
    device.BindForChange(*this);
    // The driver makes each mip from the first one that is read.
    glTexParameteri(GetTarget(), GL_TEXTURE_BASE_LEVEL, 0);
    glGenerateMipmap(GetTarget());
    // Puts back the limit from SetSampling, which would otherwise be lost.
    glTexParameteri(GetTarget(), GL_TEXTURE_BASE_LEVEL, skippedMips);
}

void GlTexture::SetSampling(const TextureSampling& sampling) {
    device.BindForChange(*this);
    // GPUs need not support filtering for these formats. If asked for it, some return black.
    const bool isExact = info.format == TextureFormat::RFloat || info.format == TextureFormat::Depth;
    const bool isPoint = isExact || sampling.filter == TextureFilter::Point;
    GLint smaller = isPoint ? GL_NEAREST : GL_LINEAR;
    if (info.mipCount > 1)
        smaller = isPoint                                      ? GL_NEAREST_MIPMAP_NEAREST
                  : sampling.filter == TextureFilter::Bilinear ? GL_LINEAR_MIPMAP_NEAREST
                                                               : GL_LINEAR_MIPMAP_LINEAR;
    const GLint edge = info.isCube || sampling.wrap == TextureWrap::Clamp ? GL_CLAMP_TO_EDGE
                       : sampling.wrap == TextureWrap::Repeat             ? GL_REPEAT
                                                                          : GL_MIRRORED_REPEAT;
    glTexParameteri(GetTarget(), GL_TEXTURE_MIN_FILTER, smaller);
    glTexParameteri(GetTarget(), GL_TEXTURE_MAG_FILTER, isPoint ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(GetTarget(), GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GetTarget(), GL_TEXTURE_WRAP_T, edge);
    // At least the smallest mip stays readable: 6 skipped mips of a texture with 4 become 3. The
    // number is kept because MakeMips has to restore it.
    skippedMips = std::min(sampling.skippedMips, info.mipCount - 1);
    glTexParameteri(GetTarget(), GL_TEXTURE_BASE_LEVEL, skippedMips);
}

}    // namespace engine
