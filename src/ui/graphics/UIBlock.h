#pragma once

#include "core/Client.h"
#include "engine/physics/Polygon2D.h"
#include "engine/ui/graphics/Graphic.h"

namespace client {

/// Invisible, but receives all pointer events over its rectangle, so that nothing below gets them.
class UIBlock final : public Graphic {
public:
    static void Describe();
    void FillMesh(MeshBuilder&) override {}
    bool AcceptsRay(Vector2, Camera*) override { return true; }
};

/// Blocks only the area of the `Polygon2D` on its object.
class UIBlockPolygon final : public Graphic {
public:
    static void Describe();
    Polygon2D* GetPolygon();
    void FillMesh(MeshBuilder&) override {}
    bool AcceptsRay(Vector2 screenPoint, Camera* camera) override;

private:
    Ref<Polygon2D> polygon;
};

}    // namespace client
