#include "engine/animation/Skeletal.h"

#include "engine/object/Describe.h"

namespace engine::skeletal {

void SkeletonAtlas::Describe() {
    Description<SkeletonAtlas>("Skeletal.SkeletonAtlas")
        .Base<Object>()
        .Field("places", &SkeletonAtlas::places)
        .Field("pages", &SkeletonAtlas::pages);
}

void SkeletonData::Describe() {
    Description<SkeletonData>("Skeletal.SkeletonData")
        .Base<Object>()
        .Field("skeleton", &SkeletonData::skeleton)
        .Field("atlases", &SkeletonData::atlases);
}

void SkeletonAnimation::Describe() {
    Description<SkeletonAnimation>("Skeletal.Engine.SkeletonAnimation")
        .Base<Component>()
        .Variable("state", &SkeletonAnimation::state);
}

void SkeletonGraphic::Describe() {
    Description<SkeletonGraphic>("Skeletal.Engine.SkeletonGraphic")
        .Base<Component>()
        .Variable("state", &SkeletonGraphic::state)
        .Field("isFrozen", &SkeletonGraphic::isFrozen);
}

void Describe() {
    Description<TrackEntry>("Skeletal.TrackEntry")
        .Variable("track", &TrackEntry::track)
        .Variable("animation", &TrackEntry::animation)
        .Variable("isLooping", &TrackEntry::isLooping)
        .Variable("time", &TrackEntry::time);
    Description<AnimationEvent>("Skeletal.AnimationEvent")
        .Variable("name", &AnimationEvent::name)
        .Variable("text", &AnimationEvent::text)
        .Variable("number", &AnimationEvent::number)
        .Variable("time", &AnimationEvent::time);
    Description<AnimationState>("Skeletal.AnimationState")
        .Variable("tracks", &AnimationState::tracks)
        .Variable("timeScale", &AnimationState::timeScale);
    Description<MeshBuffers>("Skeletal.MeshBuffers")
        .Variable("vertices", &MeshBuffers::vertices)
        .Variable("triangles", &MeshBuffers::triangles);
    SkeletonAtlas::Describe();
    SkeletonData::Describe();
    SkeletonAnimation::Describe();
    SkeletonGraphic::Describe();
    lua::DescribeCallback<TrackEntryCallback>("Skeletal.AnimationState.TrackEntryCallback");
    lua::DescribeCallback<TrackEntryEventCallback>("Skeletal.AnimationState.TrackEntryEventCallback");
    lua::DescribeCallback<UpdateBones>("Skeletal.Engine.UpdateBones");
    lua::DescribeCallback<GenerateMesh>("Skeletal.Engine.GenerateMesh");
    lua::DescribeCallback<Rendered>("Skeletal.Engine.SkeletonGraphic.Rendered");
}

}    // namespace engine::skeletal
