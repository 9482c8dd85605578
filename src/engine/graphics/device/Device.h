#pragma once

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Color.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/device/NameId.h"
#include "engine/graphics/device/RenderState.h"
#include "engine/graphics/device/TextureFormat.h"

namespace engine {

enum class MeshTopology;
struct MeshRange;

/// A resource on the GPU. It becomes unusable when its device is replaced; its owner then creates a new one.
class GpuResource {
public:
    GpuResource(int Graphics::Counts::*counter, std::size_t Graphics::Counts::*bytesCounter);
    GpuResource(const GpuResource&) = delete;
    virtual ~GpuResource();
    bool IsUsable() const { return serial == currentSerial; }
    static int GetDeviceSerial() { return currentSerial; }
    std::size_t GetBytes() const { return bytes; }

protected:
    void SetBytes(std::size_t bytes);

private:
    friend class Device;
    static int currentSerial;
    int Graphics::Counts::*counter;
    std::size_t Graphics::Counts::*bytesCounter;
    std::size_t bytes = 0;
    int serial = currentSerial;
};

struct GpuTextureInfo {
    int width = 0, height = 0;
    TextureFormat format = TextureFormat::Rgba8;
    int depthBits = 0;    // for depth formats; 24 and 32 include stencil
    int mipCount = 1;
    bool isCube = false;
    bool isWritable = false;

    int GetWidth(int mip) const { return std::max(width >> mip, 1); }
    int GetHeight(int mip) const { return std::max(height >> mip, 1); }
};

class GpuTexture : public GpuResource {
public:
    explicit GpuTexture(const GpuTextureInfo& info);
    const GpuTextureInfo info;

    /// `pixels` has rows without gaps, in the texture's format.
    virtual void Write(int face, int x, int y, int width, int height, const void* pixels) = 0;
    virtual void MakeMips() = 0;
    virtual void SetSampling(const TextureSampling& sampling) = 0;
};

class GpuBuffer : public GpuResource {
public:
    GpuBuffer() : GpuResource(&Graphics::Counts::buffers, nullptr) {}
};

/// The vertex attribute locations, which are the same for all shaders.
enum class VertexInput { Position, Normal, Tangent, Color, Uv0, Uv1, Uv2, Uv3, InstanceMatrix, Bones = 12, Weights, Count };

struct VertexStream {
    VertexInput input;
    int numbers;     // 2 to 4 for each vertex; 6 for `Bones`, whose lists hold `Mesh::BoneWeight` and also fill `Weights`
    bool isBytes;    // bytes from 0 to 255 that stand for 0 to 1; otherwise floats
    const void* data;
    std::size_t GetStride() const { return isBytes ? numbers : numbers * sizeof(float); }
};

class GpuMesh : public GpuResource {
public:
    GpuMesh() : GpuResource(&Graphics::Counts::meshes, &Graphics::Counts::meshBytes) {}
    virtual void Write(int vertexCount, std::span<const VertexStream> streams, std::span<const std::uint32_t> indices) = 0;
    /// Writes a part of the mesh again. The lists must have the same layout and length as in the last `Write`.
    virtual void WriteRange(std::span<const VertexStream> streams, std::span<const std::uint32_t> indices,
                            const MeshRange& range) = 0;
};

/// An input of a program: a uniform, a texture, an image or a uniform block.
struct ProgramInput {
    enum class Kind : std::uint8_t { Float, Int, Matrix3, Matrix4, Texture, CubeMap, ShadowMap, Image, Block };
    PropertyId name;
    Kind kind = Kind::Float;
    int width = 1;        // numbers in one element: 1 to 4 for `Float` and `Int`
    int count = 1;        // length of an array
    int location = -1;    // the unit for textures, images and blocks
};

class GpuProgram : public GpuResource {
public:
    GpuProgram() : GpuResource(&Graphics::Counts::programs, nullptr) {}
    std::vector<ProgramInput> inputs;
};

struct ProgramSource {
    std::string vertex, fragment, compute;
};

/// The state of a pass, with the values of all properties filled in.
struct DrawState {
    std::uint8_t cull, depthTest, depthWrite, colorMask;
    std::uint8_t sourceBlend, destinationBlend, sourceAlphaBlend, destinationAlphaBlend, blendOperation;
    std::uint8_t stencil, stencilCompare, stencilPass, stencilFail, stencilDepthFail, stencilReadMask, stencilWriteMask;
    float depthBias, slopeDepthBias;
    friend bool operator==(const DrawState&, const DrawState&) = default;
};

struct PixelArea {
    int x = 0, y = 0, width = 0, height = 0;
    friend bool operator==(const PixelArea&, const PixelArea&) = default;
};

/// The few calls that we need from a GPU. There is always a current device: the silent one until `Graphics::Initialize`. The
/// code above this interface is the same for all devices, and so is the trace.
class Device {
public:
    virtual ~Device() = default;
    static Device& Get();
    /// Null restores the silent device. All resources of the old device become unusable.
    static void Set(std::unique_ptr<Device> device);

    virtual std::unique_ptr<GpuTexture> CreateTexture(const GpuTextureInfo& info) = 0;
    virtual std::unique_ptr<GpuMesh> CreateMesh() = 0;
    virtual std::unique_ptr<GpuBuffer> CreateBuffer(std::span<const Vector4> values) = 0;
    /// Null if the code does not compile; `failure` then has the compiler's message.
    virtual std::unique_ptr<GpuProgram> CreateProgram(const ProgramSource& source, std::string& failure) = 0;
    virtual bool IsSupported(TextureFormat format) const = 0;
    /// The largest work group of a compute shader in x, y, z, and in total. OpenGL ES 3.1 guarantees at least these values.
    virtual std::array<int, 4> GetWorkGroupLimits() const { return {128, 128, 64, 128}; }
    /// Programs that are not in use, but kept in case the same code is requested again. For leak tests.
    virtual int CountSparePrograms() const { return 0; }

    /// Either texture may be null. `mip` is a level of the colour texture.
    virtual void SetTarget(GpuTexture* color, int mip, GpuTexture* depth, bool keepsColor, bool keepsDepth) = 0;
    virtual void SetViewport(const PixelArea& area) = 0;
    virtual void SetScissor(const std::optional<PixelArea>& area) = 0;
    virtual void SetInvertedWinding(bool isInverted) = 0;
    virtual void Clear(bool color, bool depth, bool stencil, const Color& value) = 0;

    virtual void SetState(const DrawState& state) = 0;
    virtual void UseProgram(GpuProgram& program) = 0;
    // For the program in use.
    virtual void SetNumbers(const ProgramInput& input, const float* numbers, int count) = 0;
    virtual void SetTexture(const ProgramInput& input, GpuTexture& texture, int mip) = 0;
    virtual void SetBuffer(const ProgramInput& input, GpuBuffer& buffer) = 0;
    /// Uploads the bones for all following draws. `SetBones` then sets the row at which those of the next draw begin.
    virtual void WriteBones(std::span<const Vector4> rows) = 0;
    virtual void SetBones(const ProgramInput& input, int firstRow) = 0;
    virtual void Draw(GpuMesh& mesh, MeshTopology topology, int first, int count) = 0;
    virtual void DrawInstanced(GpuMesh& mesh, MeshTopology topology, int first, int count, std::span<const Matrix4> matrices) = 0;
    virtual void Dispatch(int groupsX, int groupsY, int groupsZ) = 0;

    virtual std::vector<Color32> ReadPixels(GpuTexture& texture) = 0;
    /// One mip level, as shaders see it. Only for floating-point textures: copy a depth texture into one of those first.
    virtual std::vector<Vector4> ReadNumbers(GpuTexture& texture, int mip) = 0;
    virtual void Present(GpuTexture& screen) = 0;

    static const Graphics::Counts& GetCounts() { return counts; }

private:
    friend class GpuResource;
    static Graphics::Counts counts;
};

}    // namespace engine
