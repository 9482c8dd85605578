#pragma once

#include "engine/animation/Skeletal.h"
#include "engine/ui/graphics/MaskableGraphic.h"

namespace engine::skeletal {

class SkeletonGraphic;

/// The mesh of a figure.
struct MeshBuffers {
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
};

using UpdateBones = Callback<void(SkeletonGraphic*), struct UpdateBonesTag>;
using GenerateMesh = Callback<void(const MeshBuffers&), struct GenerateMeshTag>;
using Rendered = Callback<void(SkeletonGraphic*), struct RenderedTag>;

/// A flat figure in a screen. Its origin is the pivot of the rectangle, and a pixel of its pictures is one unit wide.
///     graphic->SetData(bird);
///     graphic->state->Play(0, "fly", true);
/// Without data it is empty, and animations wait.
class SkeletonGraphic final : public MaskableGraphic {
public:
    static void Describe();

    const Ref<SkeletonData>& GetData() const { return data; }
    void SetData(const Ref<SkeletonData>& value);

    std::shared_ptr<AnimationState> state = std::make_shared<AnimationState>();
    std::string startingAnimation;    // loops on track 0 until something else plays there
    bool isFrozen = false;

    UpdateBones updateBones;      // called when the bones have moved
    GenerateMesh generateMesh;    // called when its mesh has been rebuilt
    Rendered rendered;            // called when it is ready to be drawn

    Ref<Texture> GetMainTexture() override { return data ? data->GetTexture() : nullptr; }
    void FillMesh(MeshBuilder& mesh) override;
    void OnUpdateFinished() override;
    void OnEnabled() override;
    void OnAnimate() override;

protected:
    MeshPool& GetMeshPool() override { return MeshPool::OfSkeletons(); }

private:
    void Advance(float seconds);

    /// A two-dimensional transformation: rotation, scale and position.
    struct Frame {
        Vector2 right{1, 0}, up{0, 1}, origin{0, 0};
        Vector2 At(Vector2 point) const { return right * point.x + up * point.y + origin; }
        Frame Below(const Place& place) const;
    };
    Ref<SkeletonData> data;
    bool hasBegun = false;        // `startingAnimation` has been handled
    std::vector<Frame> frames;    // of the bones, while it is drawn
};

}    // namespace engine::skeletal
