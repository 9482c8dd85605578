/*
 * Makes resources without a GPU behind them: writes are dropped, but a mesh still works out the
 * bytes it would need, and reading back gives zeros in the size of the texture.
 */
#include "engine/graphics/device/silent/SilentDevice.h"

namespace engine {
namespace {

class SilentTexture final : public GpuTexture {
public:
    using GpuTexture::GpuTexture;
    void Write(int, int, int, int, int, const void*) override {}
    void MakeMips() override {}
    void SetSampling(const TextureSampling&) override {}
};

class SilentMesh final : public GpuMesh {
public:
    void Write(int vertexCount, std::span<const VertexStream> streams, std::span<const std::uint32_t> indices) override {
        // An index takes 2 bytes up to 65536 vertices, since the highest index is then 65535. For
        // example, 300 indices and 100 vertices with a stride of 32 give 600 + 3200 = 3800 bytes.
        std::size_t bytes = indices.size() * (vertexCount > 65536 ? 4 : 2);
        for (const VertexStream& stream : streams) bytes += vertexCount * stream.GetStride();
        SetBytes(bytes);
    }
    void WriteRange(std::span<const VertexStream>, std::span<const std::uint32_t>, const MeshRange&) override {}
};

}    // namespace

std::unique_ptr<GpuTexture> SilentDevice::CreateTexture(const GpuTextureInfo& info) {
    return std::make_unique<SilentTexture>(info);
}
std::unique_ptr<GpuMesh> SilentDevice::CreateMesh() { return std::make_unique<SilentMesh>(); }
std::unique_ptr<GpuBuffer> SilentDevice::CreateBuffer(std::span<const Vector4>) { return std::make_unique<GpuBuffer>(); }
std::unique_ptr<GpuProgram> SilentDevice::CreateProgram(const ProgramSource&, std::string&) {
    return std::make_unique<GpuProgram>();
}

// The cast comes before the multiplication, so the product is computed in std::size_t and not in
// int.
std::vector<Color32> SilentDevice::ReadPixels(GpuTexture& texture) {
    return std::vector<Color32>(static_cast<std::size_t>(texture.info.width) * texture.info.height, Color32(0, 0, 0, 0));
}

std::vector<Vector4> SilentDevice::ReadNumbers(GpuTexture& texture, int mip) {
    return std::vector<Vector4>(static_cast<std::size_t>(texture.info.GetWidth(mip)) * texture.info.GetHeight(mip));
}

}    // namespace engine
