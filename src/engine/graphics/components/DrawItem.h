#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/graphics/shading/PropertySheet.h"

namespace engine {

class Camera;
class Material;
class Mesh;

/// One thing to draw: a part of a mesh with a material. Renderers and canvases produce them alike.
struct DrawItem {
    // Culling and sorting read the first members. They stand together because memory access is the main cost of many thousand
    // items.
    Mesh* mesh = nullptr;    // an item without mesh or material is not drawn
    Material* material = nullptr;
    const PropertyBlock* block = nullptr;
    Vector3 sortPoint;    // its distance from the camera decides the order; all batches of a canvas share it
    int part = 0;         // index of the mesh's part
    int layer = 0;
    std::uint32_t renderingLayers = 1;
    int sortingLayer = 0, sortingOrder = 0;
    int lightmap = -1;    // index in `RenderSettings::lightmaps`
    int bones = -1;       // index in `FrameBones`; -1: not skinned
    bool castsShadows = false, receivesShadows = true;
    bool usesProbes = false;    // reflects the reflection probe around it
    bool isMirrored = false;    // the matrix mirrors, so front faces become back faces
    bool keepsOrder = false;    // never reordered to save state changes
    Matrix4 matrix{1.0f};
    Bounds bounds;                        // in the world
    Vector4 lightmapPlace{1, 1, 0, 0};    // scale and offset
};

/// Collects what one camera sees.
class DrawList {
public:
    /// Null for overlays, which are drawn on top of all cameras and measured in pixels of the screen from the bottom left.
    const Camera* camera = nullptr;
    FrustumPlanes planes;
    LayerMask layers;
    bool isForShadows = false;    // sources may leave out what casts no shadow
    std::vector<DrawItem> items;

    /// Adds an item to fill in. It is sorted by the center of its bounds unless the caller changes `sortPoint`. Items with
    /// equal sorting values are drawn in the order in which they were added.
    DrawItem& Add(const Bounds& bounds) {
        DrawItem& item = items.emplace_back();
        item.bounds = bounds;
        item.sortPoint = bounds.center;
        return item;
    }
};

/// Something in the scene that is drawn. `AddTo` is called once for each camera, and once more for that camera's shadows.
class DrawSource {
public:
    virtual void AddTo(DrawList& list) = 0;

    /// Calls `AddTo` of all sources that are shown, in the order in which they were shown.
    static void CollectAll(DrawList& list);

protected:
    DrawSource() = default;
    ~DrawSource() { SetShown(false); }
    void SetShown(bool isNowShown);

private:
    bool isShown = false;
    std::size_t place = 0;
};

}    // namespace engine
