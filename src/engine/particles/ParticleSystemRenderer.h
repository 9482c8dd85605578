#pragma once

#include "engine/graphics/components/Renderer.h"

namespace engine {

/// Draws the particles of the `ParticleSystem` on its object: each as a picture that turns its face to the camera, or as a mesh.
/// It sorts with other renderers and canvases by `sortingOrder`.
class ParticleSystemRenderer final : public Renderer {
public:
    static void Describe();

    bool drawsMeshes = false;    // with no mesh nothing is drawn then
    Ref<Mesh> mesh;

protected:
    Mesh* GetDrawnMesh() override { return nullptr; }
};

}    // namespace engine
