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

/// What happens to a target's content when it is bound and left. Hints for tile-based GPUs.
struct BufferAction {
    bool isLoaded = true, isStored = true;
};

/// Drawing steps that are written down and then run in order, as often as you like.
///     const auto buffer = CommandBuffer::Take("Bloom");    // goes back to the pool by itself
///     buffer->Blit(scene, half, material, 0);
///     context.Execute(*buffer);
/// A target that is bound gets the whole of it as viewport and no scissor. All settings stay for later draws until they
/// are set again, those of other buffers too.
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
    /// Depth clears to far, stencil to 0.
    void ClearTarget(ClearFlags flags, Color color = clear);

    /// A texture that every shader sees under this name until the camera is finished or it is released. Asking again with
    /// an equal description keeps it with its content.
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

    /// Pass -1: all passes in order. The block is copied.
    void DrawMesh(const Ref<Mesh>& mesh, const Matrix4& matrix, const Ref<Material>& material, int part = 0, int pass = -1,
                  const PropertyBlock* block = nullptr);
    /// All copies at once, for what is in every frame: it may come a little later than its shader's program. Mirroring
    /// matrices need a material that draws the other side.
    void DrawInstanced(const Ref<Mesh>& mesh, int part, const Ref<Material>& material, int pass,
                       std::span<const Matrix4> matrices, const PropertyBlock* block = nullptr);
    /// Fills `to` with `from`, which the material sees as "_MainTex". `to` stays bound. Without a material it is a copy
    /// that fits size and format.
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
