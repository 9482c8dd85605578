/*
 * Turns a component with a mesh and materials into draw items for one camera. `AddTo` first
 * rejects by flags, layer and shadow use, then tests the world bounds against the planes of the
 * list, and only for a renderer that passes does it call the listener, ask for the prepared mesh
 * and write the items. The world bounds are cached until the transform, its version or the local
 * box changes. `AddTo` also stores the frame in `lastSeen`, from which `IsVisible` answers and
 * which decides when the listener is searched again.
 */
#include "engine/graphics/components/Renderer.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

void Renderer::Describe() {
    Description<Renderer>("Renderer")
        .Base<Component>()
        .Field("materials", &Renderer::materials)
        .Field("isForcedOff", &Renderer::isForcedOff)
        .Field("renderingLayers", &Renderer::renderingLayers)
        .Field("sortingLayer", &Renderer::sortingLayer)
        .Field("sortingOrder", &Renderer::sortingOrder)
        .Field("castsShadows", &Renderer::castsShadows)
        .Field("receivesShadows", &Renderer::receivesShadows)
        .Field("lightProbes", &Renderer::lightProbes)
        .Field("reflectionProbes", &Renderer::reflectionProbes)
        .Field("lightmap", &Renderer::lightmap)
        .Field("lightmapPlace", &Renderer::lightmapPlace)
        .Property("material", &Renderer::GetMaterial, &Renderer::SetMaterial)
        .Property("isVisible", &Renderer::IsVisible);
}

// Null and an empty block both mean no overrides, so `GetPropertyBlock` returns null for either.
// An existing block is overwritten in place and keeps its address, which draw items point to.
void Renderer::SetPropertyBlock(const PropertyBlock* values) {
    if (!values || values->IsEmpty())
        block.reset();
    else if (block)
        *block = *values;
    else
        block = std::make_unique<PropertyBlock>(*values);
}

const Bounds& Renderer::GetBounds() {
    const Bounds box = GetLocalBounds(GetDrawnMesh());
    if (IsDrawnInWorld()) return bounds = box;
    const Transform& place = GetBoundsPlace();
    // The address is compared as well as the version, because another transform may happen to have
    // the same version number.
    if (&place != boundsPlace || place.GetVersion() != boundsVersion || box != localBounds) {
        boundsPlace = &place;
        boundsVersion = place.GetVersion();
        localBounds = box;
        bounds = box.Transformed(place.GetLocalToWorld());
        // Comes from the same matrix as the bounds and is cached with them, so `AddTo` has to call
        // `GetBounds` before it reads this.
        isMirrored = IsMirrored(place.GetLocalToWorld());
    }
    return bounds;
}

// Seen in frame 7, it is visible in 7 and 8, but not in 9. The initial -10 keeps a new renderer
// invisible even in frame 0.
bool Renderer::IsVisible() const { return Clock::FrameCount() - lastSeen <= 1; }

Ref<SeenListener> Renderer::FindSeenListener() const {
    // Starts at the object that the bounds follow, which may be a bone instead of the renderer's
    // own object. The nearest listener on the way up wins.
    for (const SceneObject* object = &GetBoundsPlace().owner; object; object = object->GetParent())
        for (Component* component : object->GetComponents())
            if (auto* listener = As<SeenListener>(component)) return {listener, *component};
    return nullptr;
}

void Renderer::AddTo(DrawList& list) {
    if (isForcedOff || materials.empty() || !list.camera || !list.layers.Has(owner.GetLayer())) return;
    if (list.isForShadows && !castsShadows) return;
    const Bounds& box = GetBounds();
    if (!IsInside(list.planes, box)) return;
    // Search for the listener only when the renderer comes into view: it hardly ever changes while the renderer is visible.
    if (!IsVisible()) seenListener = FindSeenListener();
    // Must precede `PrepareMesh`, so that whatever the listener moves is already in the pose that
    // gets drawn.
    if (seenListener) seenListener->OnSeen();
    Mesh* mesh = PrepareMesh(*list.camera);
    if (!mesh) return;
    lastSeen = Clock::FrameCount();
    const int parts = static_cast<int>(mesh->parts.size()), slots = static_cast<int>(materials.size());
    // Materials beyond the last part draw that part again.
    for (int i = 0; i < std::max(parts, slots); ++i) {
        // With 3 parts and 2 materials, the items use materials 0, 1, 1 for parts 0, 1, 2. With 2
        // parts and 3 materials, they use materials 0, 1, 2 for parts 0, 1, 1.
        Material* material = materials[std::min(i, slots - 1)].Get();
        if (!material || parts == 0) continue;
        DrawItem& item = list.Add(box);
        item.mesh = mesh;
        item.material = material;
        item.block = block.get();
        if (!IsDrawnInWorld()) item.matrix = GetTransform().GetLocalToWorld();
        item.part = std::min(i, parts - 1);
        item.layer = owner.GetLayer();
        item.renderingLayers = renderingLayers;
        item.sortingLayer = sortingLayer;
        item.sortingOrder = sortingOrder;
        item.lightmap = lightmap;
        item.bones = drawnBones;
        item.lightmapPlace = lightmapPlace;
        item.usesProbes = reflectionProbes != 0;
        item.castsShadows = castsShadows;
        item.receivesShadows = receivesShadows;
        item.isMirrored = isMirrored;
    }
}

}    // namespace engine
