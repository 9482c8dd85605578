#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/components/DrawItem.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"

namespace engine {

/// A component that can pause while no camera sees any renderer below it. `OnSeen` is called in every frame for each renderer
/// that is seen, possibly several times, and before it is drawn: objects may still be moved.
class SeenListener {
public:
    virtual void OnSeen() = 0;

protected:
    ~SeenListener() = default;
};

/// Draws a mesh at its object's place, each part with the material of the same index. The base class of all renderers, which
/// provide the mesh and its bounds.
class Renderer : public Component, public DrawSource {
public:
    static void Describe();

    std::vector<Ref<Material>> materials;    // shared with other renderers; the last one also serves all further parts
    Ref<Material> GetMaterial() const { return materials.empty() ? nullptr : materials.front(); }
    void SetMaterial(const Ref<Material>& material) { materials.assign(1, material); }

    bool isForcedOff = false;    // hides the renderer without disabling it
    std::uint32_t renderingLayers = 1;
    int sortingLayer = 0, sortingOrder = 0;
    bool castsShadows = true, receivesShadows = true;
    int lightProbes = 1;                  // 0: none; stored in content, but nothing uses it yet
    int reflectionProbes = 1;             // 0: use only the scene's own reflection
    int lightmap = -1;                    // index in `RenderSettings::lightmaps`
    Vector4 lightmapPlace{1, 1, 0, 0};    // scale and offset

    /// Values that override those of the materials, or null.
    const PropertyBlock* GetPropertyBlock() const { return block.get(); }
    void SetPropertyBlock(const PropertyBlock* values);

    /// The bounds in world space.
    const Bounds& GetBounds();
    /// Whether a camera has seen the renderer in this frame or the last.
    bool IsVisible() const;

    void AddTo(DrawList& list) override;
    void OnEnabled() override { SetShown(true); }
    void OnDisabled() override { SetShown(false); }

protected:
    /// The mesh to draw, or null. Must be cheap, as it is called for every camera.
    virtual Mesh* GetDrawnMesh() = 0;
    /// The same mesh, ready for this camera and frame. Called only when the renderer is seen.
    virtual Mesh* PrepareMesh(const Camera& /*camera*/) { return GetDrawnMesh(); }
    int drawnBones = -1;    // index in `FrameBones`; -1: not skinned
    /// The bounds of that mesh, which may be null, and the transform that they are relative to.
    virtual Bounds GetLocalBounds(const Mesh* drawn) const { return drawn ? drawn->bounds : Bounds(); }
    virtual const Transform& GetBoundsPlace() const { return GetTransform(); }
    /// Whether the mesh and its bounds are in world space, not relative to the object.
    virtual bool IsDrawnInWorld() const { return false; }

private:
    Ref<SeenListener> FindSeenListener() const;

    std::unique_ptr<PropertyBlock> block;
    Ref<SeenListener> seenListener;
    // The cached world bounds, and the values that they were computed from.
    Bounds bounds, localBounds;
    const Transform* boundsPlace = nullptr;
    unsigned boundsVersion = 0;
    bool isMirrored = false;
    int lastSeen = -10;    // frame
};

}    // namespace engine
