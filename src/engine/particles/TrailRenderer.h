#pragma once

#include "engine/base/Color.h"
#include "engine/graphics/components/Renderer.h"

namespace engine {

/// Draws a ribbon along the way that its object took in the last seconds.
class TrailRenderer final : public Renderer {
public:
    static void Describe();

    float time = 5;                    // seconds until a piece is gone
    float minVertexDistance = 0.1f;    // between the points that it remembers
    float startWidth = 1, endWidth = 1;
    Color startColor = white, endColor = white;

    /// Forgets the way so far; call it after a jump.
    void Clear() {}

protected:
    Mesh* GetDrawnMesh() override { return nullptr; }
};

}    // namespace engine
