#pragma once

#include <array>

#include "engine/base/Curve.h"
#include "engine/graphics/components/Renderer.h"

namespace engine {

class ParticleSystem;

/// Draws the particles of the `ParticleSystem` on its object, each as a picture that faces the camera, or as a mesh with the
/// object's rotation. It is sorted with other renderers and canvases by `sortingOrder`.
class ParticleSystemRenderer final : public Renderer {
public:
    static void Describe();
    ParticleSystemRenderer() { castsShadows = false; }

    bool drawsMeshes = false;    // without a mesh, nothing is drawn then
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
    Ref<Mesh> corners;    // the vertices of all particles
    // The state that the vertices were created from.
    unsigned writtenVersion = 0, writtenPlace = 0;
    Quaternion writtenFacing;
    ObjectId writtenShape = 0;

    /// Colour and size for each part of a life. Evaluating the curve and the gradient for each particle would take three times as
    /// long.
    struct Look {
        Color32 color;
        float size = 1;
    };
    std::array<Look, 256> looks;
    float largest = 1;    // the largest size in `looks`
    Gradient colors;      // the values that `looks` was created from
    Curve sizes;
};

}    // namespace engine
