/*
 * Declares the OpenGL texture, which owns its texture name and refers to a device that must
 * outlive it.
 */
#pragma once

#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/gl/Gl.h"

namespace engine {

class GlDevice;

class GlTexture final : public GpuTexture {
public:
    GlTexture(GlDevice& device, const GpuTextureInfo& info);
    ~GlTexture() override;

    void Write(int face, int x, int y, int width, int height, const void* pixels) override;
    void MakeMips() override;
    void SetSampling(const TextureSampling& sampling) override;

    GLuint GetName() const { return name; }
    GLenum GetTarget() const { return info.isCube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D; }
    GLenum GetInternalFormat() const;

private:
    GlDevice& device;
    GLuint name = 0;
    // First mip that shaders read, from 0 to mipCount - 1. SetSampling sets it, and MakeMips
    // restores it.
    int skippedMips = 0;
};

}    // namespace engine
