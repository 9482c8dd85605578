/*
 * Stands in for a real device, so that callers need no special case: the Create methods return
 * real objects, state and draw calls have empty bodies, and reading back gives blank data of the
 * expected size.
 */
#pragma once

#include "engine/graphics/device/Device.h"

namespace engine {

/// Accepts all calls and draws nothing: for tests, tools and servers without a GPU. Resources are still counted.
class SilentDevice : public Device {
public:
    std::unique_ptr<GpuTexture> CreateTexture(const GpuTextureInfo& info) override;
    std::unique_ptr<GpuMesh> CreateMesh() override;
    std::unique_ptr<GpuBuffer> CreateBuffer(std::span<const Vector4> values) override;
    // Always succeeds without looking at the source, and leaves `failure` as it was. Shader errors
    // therefore do not show up on this device.
    std::unique_ptr<GpuProgram> CreateProgram(const ProgramSource& source, std::string& failure) override;
    // Callers that ask before they choose a format never have to take a fallback here.
    bool IsSupported(TextureFormat) const override { return true; }

    void SetTarget(GpuTexture*, int, GpuTexture*, bool, bool) override {}
    void SetViewport(const PixelArea&) override {}
    void SetScissor(const std::optional<PixelArea>&) override {}
    void SetInvertedWinding(bool) override {}
    void Clear(bool, bool, bool, const Color&) override {}
    void SetState(const DrawState&) override {}
    void UseProgram(GpuProgram&) override {}
    void SetNumbers(const ProgramInput&, const float*, int) override {}
    void SetTexture(const ProgramInput&, GpuTexture&, int) override {}
    void SetBuffer(const ProgramInput&, GpuBuffer&) override {}
    void WriteBones(std::span<const Vector4>) override {}
    void SetBones(const ProgramInput&, int) override {}
    void Draw(GpuMesh&, MeshTopology, int, int) override {}
    void DrawInstanced(GpuMesh&, MeshTopology, int, int, std::span<const Matrix4>) override {}
    void Dispatch(int, int, int) override {}
    // All pixels are transparent black.
    std::vector<Color32> ReadPixels(GpuTexture& texture) override;
    // All numbers are zero, and there are as many as the given mip has pixels, not the whole
    // texture.
    std::vector<Vector4> ReadNumbers(GpuTexture& texture, int mip) override;
    void Present(GpuTexture&) override {}
};

}    // namespace engine
