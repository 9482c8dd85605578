#pragma once

#include <array>
#include <deque>
#include <map>
#include <tuple>

#include "engine/base/Files.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/gl/Gl.h"

struct SDL_Window;

namespace engine {

class GlMesh;
class GlProgram;
class GlTexture;

/// OpenGL ES 3.1 in an SDL window. It remembers what is bound and set, and skips GL calls that would change nothing.
class GlDevice final : public Device {
public:
    /// Null if the window can't have such a context; `failure` then has the reason.
    static std::unique_ptr<GlDevice> Create(SDL_Window& window, const Path& cache, std::string& failure);
    ~GlDevice() override;

    std::unique_ptr<GpuTexture> CreateTexture(const GpuTextureInfo& info) override;
    std::unique_ptr<GpuMesh> CreateMesh() override;
    std::unique_ptr<GpuBuffer> CreateBuffer(std::span<const Vector4> values) override;
    std::unique_ptr<GpuProgram> CreateProgram(const ProgramSource& source, std::string& failure) override;
    bool IsSupported(TextureFormat format) const override;
    std::array<int, 4> GetWorkGroupLimits() const override { return workGroupLimits; }
    int CountSparePrograms() const override { return static_cast<int>(spares.size()); }

    void SetTarget(GpuTexture* color, int mip, GpuTexture* depth, bool keepsColor, bool keepsDepth) override;
    void SetViewport(const PixelArea& area) override;
    void SetScissor(const std::optional<PixelArea>& area) override;
    void SetInvertedWinding(bool isInverted) override;
    void Clear(bool color, bool depth, bool stencil, const Color& value) override;

    void SetState(const DrawState& state) override;
    void UseProgram(GpuProgram& program) override;
    void SetNumbers(const ProgramInput& input, const float* numbers, int count) override;
    void SetTexture(const ProgramInput& input, GpuTexture& texture, int mip) override;
    void SetBuffer(const ProgramInput& input, GpuBuffer& buffer) override;
    void WriteBones(std::span<const Vector4> rows) override;
    void SetBones(const ProgramInput& input, int firstRow) override;
    void Draw(GpuMesh& mesh, MeshTopology topology, int first, int count) override;
    void DrawInstanced(GpuMesh& mesh, MeshTopology topology, int first, int count, std::span<const Matrix4> matrices) override;
    void Dispatch(int groupsX, int groupsY, int groupsZ) override;

    std::vector<Color32> ReadPixels(GpuTexture& texture) override;
    std::vector<Vector4> ReadNumbers(GpuTexture& texture, int mip) override;
    void Present(GpuTexture& screen) override;

    // For the GL resources in this folder.
    void Bind(const GlMesh& mesh);
    void BindForChange(const GlTexture& texture);
    void Forget(const GlMesh& mesh);
    void Forget(const GlTexture& texture);
    /// Keeps the GL program of a destroyed `GlProgram`, in case the same code is requested again.
    void Keep(std::string code, GLuint program);

private:
    GlDevice(SDL_Window& window, void* context, const Path& cache);
    void ReadInto(void* numbers, GLenum type, GpuTexture& texture, int mip);
    GLuint FindFramebuffer(const GlTexture* color, int mip, const GlTexture* depth);
    Path CacheFileOf(const ProgramSource& source) const;
    GLuint LoadProgram(const Path& file) const;
    void StoreProgram(const Path& file, GLuint program) const;

    SDL_Window& window;
    void* context;
    Path cache;
    std::array<int, 4> workGroupLimits{};
    std::string driver;    // cached programs work only with the driver that compiled them
    // After a restart the game requests the same programs again. Deleting and loading them would take a tenth of the restart.
    std::deque<std::pair<std::string, GLuint>> spares;    // source code and GL program, the oldest first

    static constexpr int unitCount = 32, changeUnit = 31;
    std::array<GLuint, unitCount> boundTextures{};
    int activeUnit = 0;
    GLuint boundArray = 0, boundProgram = 0, boundFramebuffer = 0;
    std::map<std::tuple<GLuint, GLuint, int>, GLuint> framebuffers;    // by colour and depth texture, and mip
    GLuint instances = 0, bones = 0;
    std::optional<DrawState> state;
};

}    // namespace engine
