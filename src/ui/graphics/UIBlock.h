#pragma once

#include "core/Client.h"
#include "engine/physics/Polygon2D.h"
#include "engine/ui/graphics/Graphic.h"

namespace client {

/// Shows nothing and takes all pointers over its rectangle, so that what lies below is out of reach.
class UIBlock final : public Graphic {
public:
    static void Describe();
    void FillMesh(MeshBuilder&) override {}
    bool AcceptsRay(Vector2, Camera*) override { return true; }
};

/// The same over the `Polygon2D` on its object alone.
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
