#pragma once

#include <vector>

#include "engine/graphics/components/Renderer.h"

namespace engine {

/// Draws a ribbon along the path of its object in the last seconds. The ribbon starts at the object.
class TrailRenderer final : public Renderer {
public:
    static void Describe();
    TrailRenderer() { castsShadows = false; }

    float time = 5;                // seconds until a part of the ribbon disappears
    float leastDistance = 0.1f;    // minimum distance between two points of the ribbon
    float startWidth = 1, endWidth = 1;
    Color startColor = white, endColor = white;

    /// Removes the ribbon so far, for example after the object has jumped.
    void Clear() { points.clear(); }

    void OnLateFrame() override;
    void OnDisabled() override;

protected:
    Mesh* GetDrawnMesh() override;
    Mesh* PrepareMesh(const Camera& camera) override;
    bool IsDrawnInWorld() const override { return true; }

private:
    struct Point {
        Vector3 position;
        float age = 0;    // seconds
    };
    std::vector<Point> points;    // oldest first; the last one moves with the object
    Ref<Mesh> ribbon;
};

}    // namespace engine
