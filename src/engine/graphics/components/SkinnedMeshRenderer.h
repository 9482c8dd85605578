#pragma once

#include "engine/graphics/components/Renderer.h"

namespace engine {

/// How many bones may pull at a vertex.
enum class SkinQuality { Auto = 0, OneBone = 1, TwoBones = 2, FourBones = 4 };

/// Bones that are no objects. Who moves them keeps their places up to date.
struct LooseBones {
    Ref<Transform> figure;
    std::vector<Matrix4> places;    // below the figure
};

/// Draws a mesh that follows the bones of a skeleton: scene objects that an animation moves. Until it has bones, a mesh that
/// needs them is not drawn.
class SkinnedMeshRenderer final : public Renderer {
public:
    static void Describe();

    Ref<Mesh> mesh;
    std::vector<Ref<Transform>> bones;    // in the order of the mesh's bind poses
    Ref<Transform> rootBone;              // the bounds move with it; none: with this object
    Bounds localBounds;                   // in its space, also while there is no mesh; without extents: those of the mesh
    SkinQuality quality = SkinQuality::Auto;

    /// Where the objects of bones have been removed, their places come from here: `looseSlots` has one for each of `bones`,
    /// or -1. Null for a skeleton of objects.
    std::shared_ptr<const LooseBones> loose;
    std::vector<int> looseSlots;
    int looseRoot = -1;

    /// Writes the mesh as it looks now, in the space of this object. It keeps its lists' room from call to call.
    void Bake(Mesh& target);

protected:
    Mesh* GetDrawnMesh() override { return mesh.Get(); }
    Mesh* PrepareMesh(const Camera& camera) override;
    Bounds GetLocalBounds(const Mesh* drawn) const override;
    const Transform& GetBoundsPlace() const override {
        return rootBone ? *rootBone : IsRootLoose() ? *loose->figure : GetTransform();
    }

private:
    bool IsRootLoose() const { return loose && loose->figure && looseRoot >= 0 && !rootBone; }
    /// Where each bone has taken what was made around it, seen from this object. Good until the next call.
    const std::vector<Matrix4>& FindMoves() const;
    int CountPullingBones() const { return quality == SkinQuality::Auto ? 4 : static_cast<int>(quality); }

    int posedFrame = -1;
    ObjectId posedMesh = 0;
};

}    // namespace engine
