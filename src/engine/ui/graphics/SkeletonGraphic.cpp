/*
 * Plays a skeletal animation and draws its pose as one quad for each part of the figure. Advance
 * moves the animation state on and marks the vertices when the pose has changed; FillMesh later
 * turns that pose into frames of the bones and these into corners. Enabling and new data advance
 * by zero seconds to get a pose at once, while OnAnimate advances by the frame time. Callbacks let
 * scripts step in after the bones, the mesh and the whole update.
 */
#include "engine/ui/graphics/SkeletonGraphic.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/ui/canvas/MeshBuilder.h"

namespace engine::skeletal {

void SkeletonGraphic::Describe() {
    Description<MeshBuffers>("Skeletal.MeshBuffers")
        .Variable("vertices", &MeshBuffers::vertices)
        .Variable("triangles", &MeshBuffers::triangles);
    Description<SkeletonGraphic>("Skeletal.Engine.SkeletonGraphic")
        .Base<MaskableGraphic>()
        .Field("data", &SkeletonGraphic::data, &SkeletonGraphic::SetData)
        .Field("startingAnimation", &SkeletonGraphic::startingAnimation)
        .Field("isFrozen", &SkeletonGraphic::isFrozen)
        .Variable("state", &SkeletonGraphic::state)
        .Variable("updateBones", &SkeletonGraphic::updateBones)
        .Variable("generateMesh", &SkeletonGraphic::generateMesh)
        .Variable("rendered", &SkeletonGraphic::rendered);
    lua::DescribeCallback<UpdateBones>("Skeletal.Engine.UpdateBones");
    lua::DescribeCallback<GenerateMesh>("Skeletal.Engine.GenerateMesh");
    lua::DescribeCallback<Rendered>("Skeletal.Engine.SkeletonGraphic.Rendered");
}

void SkeletonGraphic::SetData(const Ref<SkeletonData>& value) {
    if (data == value) return;
    data = value;
    // The old pose belongs to the bones of the previous figure.
    if (state) state->ForgetPose();
    if (IsActiveAndEnabled()) Advance(0);
    MarkVerticesDirty();
    MarkMaterialDirty();
}

void SkeletonGraphic::OnEnabled() {
    MaskableGraphic::OnEnabled();
    Advance(0);    // it never shows without a pose
}

void SkeletonGraphic::OnAnimate() {
    if (!isFrozen) Advance(Clock::FrameTime());
}

void SkeletonGraphic::Advance(float seconds) {
    const Figure* figure = data ? data->GetFigure() : nullptr;
    const std::shared_ptr<AnimationState> playing = state;    // a copy: scripts may replace it
    if (!figure || !playing) return;
    // This is reached only with a figure and a state, so the starting animation waits for data.
    // The exchange comes first: the one chance is used up even if the name is empty or track 0 is
    // already busy, and a state set later does not get it again.
    if (!std::exchange(hasBegun, true) && !startingAnimation.empty() && !playing->GetCurrent(0))
        playing->Play(0, startingAnimation, true);
    if (playing->Advance(*figure, seconds)) {
        MarkVerticesDirty();
        if (updateBones) Guarded("Figure", [&] { updateBones(this); });
    }
    // Callbacks come last, when the pose is up to date, and also run if it has not changed. The
    // local pointer keeps the state alive if one of them replaces it.
    playing->InvokeCallbacks();
}

// Turns the axes, scales each along itself and sends the position through this frame. In a default
// frame, 90 degrees with scale (2, 1) give right = (0, 2) and up = (-1, 0).
SkeletonGraphic::Frame SkeletonGraphic::Frame::Below(const Place& place) const {
    const float radians = place.angle * degreesToRadians, sine = std::sin(radians), cosine = std::cos(radians);
    return {(right * cosine + up * sine) * place.scale.x, (up * cosine - right * sine) * place.scale.y, At(place.position)};
}

void SkeletonGraphic::FillMesh(MeshBuilder& mesh) {
    const Figure* figure = data ? data->GetFigure() : nullptr;
    // The pose is indexed by bone below, so nothing is added unless both lists have the same
    // length.
    if (!figure || !state || state->GetPose().size() != figure->bones.size()) return;
    frames.clear();
    for (std::size_t i = 0; i < figure->bones.size(); ++i) {
        const int parent = figure->bones[i].parentIndex;
        // Parents must stand before their children in the list, since the frame of the parent is
        // read here. A negative index marks a bone without a parent.
        frames.push_back((parent < 0 ? Frame() : frames[parent]).Below(state->GetPose()[i]));
    }
    const Color32 tint = GetColor();
    for (const Figure::Part& part : figure->parts) {
        const Frame frame = frames[part.boneIndex].Below(part.place);
        std::array corners{Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)};
        // Corners are taken from the middle of the part: with size (10, 20), corner (1, 0) lies at
        // (5, -10).
        const auto placeOf = [&](Vector2 corner) { return frame.At((corner - 0.5f) * part.size); };
        constexpr float farthest = 1e6f;    // the scales of many bones add up to any distance
        // One corner too far away drops the whole part. A corner that is not a number fails the
        // comparison, too, and is dropped likewise.
        if (!std::all_of(corners.begin(), corners.end(), [&](Vector2 corner) { return glm::length(placeOf(corner)) < farthest; }))
            continue;
        // Counted from the mesh and not from the part number, because parts may have been skipped.
        // With first = 4 the triangles are 4, 5, 6 and 6, 7, 4.
        const int first = mesh.GetVertexCount();
        for (const Vector2& corner : corners)
            mesh.AddVertex(Vector3(placeOf(corner), 0), tint, part.uv.Position() + corner * part.uv.Size());
        mesh.AddTriangle(first, first + 1, first + 2);
        mesh.AddTriangle(first + 2, first + 3, first);
    }
    // The callback gets copies, with the indices as int, so the mesh itself stays untouched.
    if (generateMesh) generateMesh({mesh.positions, {mesh.indices.begin(), mesh.indices.end()}});
}

void SkeletonGraphic::OnUpdateFinished() {
    if (rendered) rendered(this);
}

}    // namespace engine::skeletal
