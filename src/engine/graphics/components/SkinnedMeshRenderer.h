#pragma once

#include "engine/graphics/components/Renderer.h"

namespace engine {

/// How many bones may influence a vertex.
enum class SkinQuality { Auto = 0, OneBone = 1, TwoBones = 2, FourBones = 4 };

/// Bones without scene objects. The animation that moves them updates their matrices here.
struct BoneMatrices {
    Ref<Transform> figure;
    std::vector<Matrix4> places;    // relative to the figure
};

/// Draws a mesh that follows the bones of a skeleton: scene objects that an animation moves. A mesh that needs bones is not
/// drawn while `bones` is empty.
class SkinnedMeshRenderer final : public Renderer {
public:
    static void Describe();

    Ref<Mesh> mesh;
    std::vector<Ref<Transform>> bones;    // in the order of the mesh's bind poses
    Ref<Transform> rootBone;              // the bounds move with it; none: with this object
    Bounds localBounds;                   // relative to the root bone, also without a mesh; if empty, the mesh's bounds are used
    SkinQuality quality = SkinQuality::Auto;

    /// The matrices of bones whose objects have been removed. `boneSlots` has an index into them for each of `bones`, or -1.
    /// Null if all bones have objects.
    std::shared_ptr<const BoneMatrices> loose;
    std::vector<int> boneSlots;
    int looseRoot = -1;

    /// Writes the mesh in its current pose, relative to this object. The lists of `target` keep their capacity.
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
    /// The skinning matrix of each bone, relative to this object. Valid until the next call.
    const std::vector<Matrix4>& FindMoves() const;
    int CountPullingBones() const { return quality == SkinQuality::Auto ? 4 : static_cast<int>(quality); }

    int posedFrame = -1;
    ObjectId posedMesh = 0;
};

}    // namespace engine
