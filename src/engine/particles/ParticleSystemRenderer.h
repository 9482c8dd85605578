#pragma once

#include <array>

#include "engine/base/Curve.h"
#include "engine/graphics/components/Renderer.h"

namespace engine {

class ParticleSystem;

/// Draws the particles of the `ParticleSystem` on its object: each as a picture that turns its face to the camera, or as a
/// mesh that is turned like the object. It sorts with other renderers and canvases by `sortingOrder`.
class ParticleSystemRenderer final : public Renderer {
public:
    static void Describe();
    ParticleSystemRenderer() { castsShadows = false; }

    bool drawsMeshes = false;    // with no mesh nothing is drawn then
    Ref<Mesh> mesh;

protected:
    Mesh* GetDrawnMesh() override;
    Mesh* PrepareMesh(const Camera& camera) override;
    Bounds GetLocalBounds(const Mesh* drawn) const override;
    bool IsDrawnInWorld() const override { return true; }

private:
    void FindLooks();
    void WritePictures(const Camera& camera);
    void WriteMeshes();

    Ref<ParticleSystem> system;
    Ref<Mesh> corners;    // of all particles
    // What the corners were written from.
    unsigned writtenVersion = 0, writtenPlace = 0;
    Quaternion writtenFacing;
    ObjectId writtenShape = 0;

    /// How particles look in each part of their life. To ask curve and gradient for each would take three times as long.
    struct Look {
        Color32 color;
        float size = 1;
    };
    std::array<Look, 256> looks;
    float largest = 1;    // of the sizes
    Gradient colors;      // what the looks were found from
    Curve sizes;
};

}    // namespace engine
