#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Flags.h"
#include "engine/graphics/drawing/TargetId.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"

namespace engine {

enum class ClearFlags : std::uint8_t { Nothing = 0, Color = 1, Depth = 2, Stencil = 4, DepthStencil = 6, All = 7 };
constexpr bool IsFlags(ClearFlags) { return true; }

/// What happens to a target's content when the target is bound and when it is left. Hints for tile-based GPUs.
struct BufferAction {
    bool isLoaded = true, isStored = true;
};

/// Drawing commands that are recorded, and then run in order as often as you like.
///     const auto buffer = CommandBuffer::Take("Bloom");    // returns to the pool by itself
///     buffer->Blit(scene, half, material, 0);
///     context.Execute(*buffer);
/// Binding a target sets the viewport to all of it (for `CameraTarget`, to the camera's part of it) and disables the scissor.
/// All other settings stay until they are changed, also for the buffers that run later.
class CommandBuffer {
public:
    struct Returner {
        void operator()(CommandBuffer* buffer) const;
    };
    using Pooled = std::unique_ptr<CommandBuffer, Returner>;
    static Pooled Take(std::string_view name);

    CommandBuffer();
    ~CommandBuffer();
    std::string name;
    void Clear();
    bool IsEmpty() const;

    void SetTarget(const TargetId& color, BufferAction colorAction = {});
    void SetTarget(const TargetId& color, BufferAction colorAction, const TargetId& depth, BufferAction depthAction = {});
    /// Clears the depth to the far plane and the stencil to 0.
    void ClearTarget(ClearFlags flags, Color color = clear);

    /// Creates a texture that all shaders see under this name until it is released or the camera is finished. Another call with
    /// an equal description keeps the texture and its content.
    void TakeTemporary(PropertyId id, const RenderTextureDescription& description,
                       TextureFilter filter = TextureFilter::Bilinear);
    void ReleaseTemporary(PropertyId id);

    void SetGlobalFloat(PropertyId id, float value);
    void SetGlobalVector(PropertyId id, const Vector4& value);
    void SetGlobalColor(PropertyId id, const Color& value) { SetGlobalVector(id, value.ToVector()); }
    void SetGlobalMatrix(PropertyId id, const Matrix4& value);
    void SetGlobalVectors(PropertyId id, std::span<const Vector4> values);
    void SetGlobalMatrices(PropertyId id, std::span<const Matrix4> values);
    void SetGlobalTexture(PropertyId id, const TargetId& texture);
    void SetKeyword(Keyword keyword, bool isOn);

    void SetViewProjection(const Matrix4& view, const Matrix4& projection);
    void SetViewport(const Rectangle& pixels);
    void SetScissor(const Rectangle& pixels);
    void DisableScissor();
    void SetInvertedWinding(bool isInverted);    // for mirrored views

    /// Pass -1 draws all passes in order. The block is copied.
    void DrawMesh(const Ref<Mesh>& mesh, const Matrix4& matrix, const Ref<Material>& material, int part = 0, int pass = -1,
                  const PropertyBlock* block = nullptr);
    /// Draws all copies with one call. Meant for what is drawn in every frame: the copies may be missing for a few frames while
    /// the shader's program is new. Matrices that mirror need a material that draws the other side.
    void DrawInstanced(const Ref<Mesh>& mesh, int part, const Ref<Material>& material, int pass,
                       std::span<const Matrix4> matrices, const PropertyBlock* block = nullptr);
    /// Draws `from` over all of `to`, which stays bound. The material sees `from` as "_MainTex". Without a material it is
    /// copied, and scaled and converted if necessary.
    void Blit(const TargetId& from, const TargetId& to, const Ref<Material>& material = nullptr, int pass = -1);

    void SetComputeTexture(const Ref<Shader>& shader, int kernel, PropertyId id, const TargetId& texture, int mip = 0);
    void SetComputeVector(const Ref<Shader>& shader, PropertyId id, const Vector4& value);
    void Dispatch(const Ref<Shader>& shader, int kernel, int groupsX, int groupsY, int groupsZ);

    struct Data;

private:
    friend class RenderContext;
    void SetGlobal(PropertyId id, PropertySheet::Kind kind, const float* values, std::size_t count);
    int CopyBlock(const PropertyBlock* block);

    std::unique_ptr<Data> data;
};

}    // namespace engine
