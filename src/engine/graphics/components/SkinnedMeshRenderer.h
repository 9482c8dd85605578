#pragma once

#include "engine/graphics/components/Renderer.h"

namespace engine {

/// How many bones may pull at a vertex.
enum class SkinQuality { Auto = 0, OneBone = 1, TwoBones = 2, FourBones = 4 };

/// Draws a mesh that follows the bones of a skeleton: scene objects that an animation moves.
class SkinnedMeshRenderer final : public Renderer {
public:
    static void Describe();

    Ref<Mesh> mesh;
    std::vector<Ref<Transform>> bones;    // in the order of the mesh's bind poses
    Ref<Transform> rootBone;              // the bounds move with it; none: with this object
    Bounds localBounds;                   // in its space, also while there is no mesh; without extents: those of the mesh
    SkinQuality quality = SkinQuality::Auto;

    /// Writes the mesh as it looks now, in the space of this object. It keeps its lists' room from call to call.
    void Bake(Mesh& target);

protected:
    Mesh* GetDrawnMesh() override { return mesh.Get(); }
    Mesh* PrepareMesh(const Camera& camera) override;
    Bounds GetLocalBounds(const Mesh* drawn) const override {
        return localBounds.extents == Vector3() ? Renderer::GetLocalBounds(drawn) : localBounds;
    }
    const Transform& GetBoundsPlace() const override { return rootBone ? *rootBone : GetTransform(); }

private:
    Ref<Mesh> posed;
    int posedFrame = -1;
    ObjectId posedMesh = 0;
};

}    // namespace engine
