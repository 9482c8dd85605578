#pragma once

#include "engine/graphics/components/Renderer.h"

namespace engine {

/// Draws a ribbon along its points that always faces the camera.
class LineRenderer final : public Renderer {
public:
    static void Describe();

    std::vector<Vector3> positions;
    bool isInWorld = true;    // whether the points are in world space; otherwise they move with the object
    bool isLoop = false;
    float startWidth = 1, endWidth = 1;
    Color startColor = white, endColor = white;

protected:
    Mesh* GetDrawnMesh() override;
    Mesh* PrepareMesh(const Camera& camera) override;
    bool IsDrawnInWorld() const override { return true; }

private:
    Ref<Mesh> ribbon;
};

}    // namespace engine
