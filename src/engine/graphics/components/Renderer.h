#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/components/DrawItem.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"

namespace engine {

/// A component that can rest while no camera sees any renderer below it. The call comes for each that is seen, in every frame,
/// and before anything of it is drawn: objects may still be moved.
class SeenListener {
public:
    virtual void OnSeen() = 0;

protected:
    ~SeenListener() = default;
};

/// Draws a mesh where its object is, each part of it with the material of the same place. The base of all kinds of
/// renderers: they say what their mesh is and where it reaches.
class Renderer : public Component, public DrawSource {
public:
    static void Describe();

    std::vector<Ref<Material>> materials;    // shared with others; the last one serves all further parts of the mesh
    Ref<Material> GetMaterial() const { return materials.empty() ? nullptr : materials.front(); }
    void SetMaterial(const Ref<Material>& material) { materials.assign(1, material); }

    bool isForcedOff = false;    // hidden, yet enabled
    std::uint32_t renderingLayers = 1;
    int sortingLayer = 0, sortingOrder = 0;
    bool castsShadows = true, receivesShadows = true;
    int lightProbes = 1;                  // 0: none; nothing reads it yet but content
    int reflectionProbes = 1;             // 0: none, only the scene's own reflection
    int lightmap = -1;                    // in `RenderSettings::lightmaps`
    Vector4 lightmapPlace{1, 1, 0, 0};    // scale and offset

    /// What this renderer sets differently from its materials; null for nothing.
    const PropertyBlock* GetPropertyBlock() const { return block.get(); }
    void SetPropertyBlock(const PropertyBlock* values);

    /// The box around it in the world.
    const Bounds& GetBounds();
    /// Some camera saw it in this frame or the last.
    bool IsVisible() const;

    void AddTo(DrawList& list) override;
    void OnEnabled() override { SetShown(true); }
    void OnDisabled() override { SetShown(false); }

protected:
    /// The mesh that it draws, or null. Cheap: it is asked for every camera.
    virtual Mesh* GetDrawnMesh() = 0;
    /// The same, ready for this camera and frame; only when it is seen.
    virtual Mesh* PrepareMesh(const Camera& /*camera*/) { return GetDrawnMesh(); }
    int drawnBones = -1;    // which of the `FrameBones` bend it
    /// The box around that mesh, which may be null, and where that box is.
    virtual Bounds GetLocalBounds(const Mesh* drawn) const { return drawn ? drawn->bounds : Bounds(); }
    virtual const Transform& GetBoundsPlace() const { return GetTransform(); }
    /// Whether the mesh and its box are given in the world, not as seen from the object.
    virtual bool IsDrawnInWorld() const { return false; }

private:
    Ref<SeenListener> FindSeenListener() const;

    std::unique_ptr<PropertyBlock> block;
    Ref<SeenListener> seenListener;
    // The box in the world and what it was found from.
    Bounds bounds, localBounds;
    const Transform* boundsPlace = nullptr;
    unsigned boundsVersion = 0;
    bool isMirrored = false;
    int lastSeen = -10;    // frame
};

}    // namespace engine
