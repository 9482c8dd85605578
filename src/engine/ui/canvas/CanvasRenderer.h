#pragma once

#include <memory>
#include <optional>

#include "engine/graphics/resources/Texture.h"
#include "engine/graphics/shading/Material.h"
#include "engine/ui/canvas/MeshBuilder.h"

namespace engine {

class Graphic;

/// Keeps the meshes of hidden graphics for others that become visible.
class MeshPool {
public:
    explicit MeshPool(std::size_t most = 2048) : most(most) {}
    std::unique_ptr<MeshBuilder> Take();
    /// A full pool destroys the mesh.
    void Release(std::unique_ptr<MeshBuilder> mesh);
    void SetMost(std::size_t count);
    std::size_t Count() const { return free.size(); }

    static MeshPool& Plain();
    static MeshPool& OfTexts();
    static MeshPool& OfSkeletons();

private:
    std::size_t most;
    std::vector<std::unique_ptr<MeshBuilder>> free;
};

/// What a canvas draws for one graphic. The graphic fills it when it is rebuilt.
class CanvasRenderer {
public:
    explicit CanvasRenderer(Graphic& graphic) : graphic(graphic) {}
    ~CanvasRenderer();

    Graphic& graphic;
    std::unique_ptr<MeshBuilder> mesh;
    Ref<Texture> texture;    // "_MainTex"; null: the material's own

    int GetMaterialCount() const { return material ? 1 : 0; }
    const Ref<Material>& GetMaterial() const { return material; }
    void SetMaterial(const Ref<Material>& newMaterial) { Change(material, newMaterial); }
    /// Draws the mesh once more after everything below the graphic. A mask clears its stencil mark with that.
    int GetPopMaterialCount() const { return popMaterial ? 1 : 0; }
    const Ref<Material>& GetPopMaterial() const { return popMaterial; }
    void SetPopMaterial(const Ref<Material>& newMaterial) { Change(popMaterial, newMaterial); }

    /// Multiplies the colours of the mesh, for quick changes without a rebuild.
    const Color& GetTint() const { return tint; }
    void SetTint(const Color& color);

    bool IsCulled() const { return isCulled; }
    void SetCulled(bool culled);

    /// In the space of the graphic's own canvas. Nothing outside is drawn.
    void EnableClipping(const Rectangle& newClip);
    void DisableClipping();
    bool HasClip() const { return isClipping; }
    const Rectangle& GetClip() const { return clip; }

private:
    friend class CanvasRendererVisibles;
    void Change(Ref<Material>& field, const Ref<Material>& value);

    Ref<Material> material, popMaterial;
    Color tint = white;
    Rectangle clip;
    bool isClipping = false;
    bool isCulled = false;
    std::optional<std::uint32_t> reasons;    // to hide it, as bits; no value before the first one
};

/// Several callers can hide one graphic, each for a reason of its own. It is visible when no reason is left.
class CanvasRendererVisibles {
public:
    enum class RenderingReason { None, Disable, Maskable, ForceRenderingOff };

    static void SetCull(CanvasRenderer& renderer, bool isCull, RenderingReason reason);
    static bool IsCull(const CanvasRenderer& renderer, RenderingReason reason);
    static void Forget(CanvasRenderer& renderer);

    static inline int renderCount = 0;    // renderers that had a reason once
    static inline bool isWarmingLog = true;
};

}    // namespace engine
