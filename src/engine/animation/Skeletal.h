#pragma once

#include "engine/base/Callback.h"
#include "engine/base/Maths.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"

// Flat figures that bones bend. These classes hold what scripts and callbacks hand around.
namespace engine::skeletal {

/// One animation on one track.
struct TrackEntry {
    int track = 0;
    std::string animation;
    bool isLooping = false;
    float time = 0;
};

/// A mark inside an animation.
struct AnimationEvent {
    std::string name, text;
    int number = 0;
    float time = 0;
};

/// What a figure plays.
struct AnimationState {
    std::vector<std::shared_ptr<TrackEntry>> tracks;
    float timeScale = 1;
};

/// The pictures of a figure.
class SkeletonAtlas final : public Object {
public:
    static void Describe();
    Ref<TextAsset> places;    // where each part lies on the pages
    std::vector<Ref<Material>> pages;
};

/// A figure: bones, parts and animations, as its editor wrote them.
class SkeletonData final : public Object {
public:
    static void Describe();
    Ref<TextAsset> skeleton;
    std::vector<Ref<SkeletonAtlas>> atlases;
};

struct MeshBuffers {
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
};

class SkeletonAnimation final : public Component {
public:
    static void Describe();
    std::shared_ptr<AnimationState> state = std::make_shared<AnimationState>();
};

/// The same inside the UI.
class SkeletonGraphic final : public Component {
public:
    static void Describe();
    std::shared_ptr<AnimationState> state = std::make_shared<AnimationState>();
    bool isFrozen = false;
};

using TrackEntryCallback = Callback<void(const std::shared_ptr<TrackEntry>&), struct TrackEntryTag>;
using TrackEntryEventCallback =
    Callback<void(const std::shared_ptr<TrackEntry>&, const AnimationEvent&), struct TrackEntryEventTag>;
using UpdateBones = Callback<void(SkeletonAnimation*), struct UpdateBonesTag>;
using GenerateMesh = Callback<void(const MeshBuffers&), struct GenerateMeshTag>;
using Rendered = Callback<void(SkeletonGraphic*), struct RenderedTag>;

void Describe();

}    // namespace engine::skeletal
