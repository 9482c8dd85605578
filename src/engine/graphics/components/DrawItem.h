#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/graphics/shading/PropertySheet.h"

namespace engine {

class Camera;
class Material;
class Mesh;

/// One thing to draw: a part of a mesh with a material. Renderers and canvases make the same ones.
struct DrawItem {
    // What is looked at to choose and to order them comes first: with many thousands of them memory is what costs.
    Mesh* mesh = nullptr;    // with neither mesh nor material nothing is drawn
    Material* material = nullptr;
    const PropertyBlock* block = nullptr;
    Vector3 sortPoint;    // its distance from the camera decides the order; batches of one canvas share it
    int part = 0;         // of the mesh
    int layer = 0;
    std::uint32_t renderingLayers = 1;
    int sortingLayer = 0, sortingOrder = 0;
    int lightmap = -1;    // in `RenderSettings::lightmaps`
    int bones = -1;       // in `FrameBones`; -1: the mesh is drawn as it is
    bool castsShadows = false;
    bool usesProbes = false;    // it shows the reflection probe around it
    bool isMirrored = false;    // its matrix turns front faces into back faces
    bool keepsOrder = false;    // among equals it is drawn in the order of the list, whatever that costs
    Matrix4 matrix{1.0f};
    Bounds bounds;                        // in the world
    Vector4 lightmapPlace{1, 1, 0, 0};    // scale and offset
};

/// Gathers what one camera sees.
class DrawList {
public:
    /// Null for what lies over all cameras, measured in pixels of the screen from the bottom left.
    const Camera* camera = nullptr;
    FrustumPlanes planes;
    LayerMask layers;
    bool isForShadows = false;    // it needs none that throw no shadow
    std::vector<DrawItem> items;

    /// A fresh item to fill, sorted by the middle of its bounds unless you say otherwise. Items with equal sorting values
    /// are drawn in the order in which they came.
    DrawItem& Add(const Bounds& bounds) {
        DrawItem& item = items.emplace_back();
        item.bounds = bounds;
        item.sortPoint = bounds.center;
        return item;
    }
};

/// Something in the scene that is drawn: it is asked once for each camera, and for each shadow.
class DrawSource {
public:
    virtual void AddTo(DrawList& list) = 0;

    /// Asks all that are shown, in the order in which they came to be.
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
