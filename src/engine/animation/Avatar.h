#pragma once

#include <unordered_map>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/object/Object.h"

namespace engine {

class SceneObject;

/// The pose of a bone relative to its parent.
struct BonePose {
    static void Describe();
    Vector3 position;
    Quaternion rotation = noRotation;
    Vector3 scale{1, 1, 1};

    Matrix4 ToMatrix() const { return Pose(position, rotation, scale); }
};

/// The skeleton of a model as data: all objects below a figure, and their pose at rest. Parents are stored before their children,
/// so a single pass over a pose is enough. Can be shared by many figures; clips look their bones up only once for each avatar.
class Avatar final : public Object {
public:
    static void Describe();

    struct Bone {
        static void Describe();
        std::string name;
        int parent = -1;    // -1: the figure itself
    };
    const std::vector<Bone>& GetBones() const { return bones; }
    /// The pose at rest, one entry for each bone.
    const std::vector<BonePose>& GetRest() const { return rest; }
    /// Finds a bone by its path below the figure, such as "hips/spine/head". Returns -1 if there is none.
    int Find(std::string_view path) const;
    std::string PathOf(int bone) const;

    /// Creates an avatar for a figure without one. Its current pose becomes the pose at rest.
    static Ref<Avatar> Of(const SceneObject& figure);

    /// Throws a `ContentError` if the bones don't form a tree.
    void OnLoaded() override;

private:
    friend class AnimationClip;

    std::vector<Bone> bones;
    std::vector<BonePose> rest;
    /// For each clip, the bone of each of its paths; -1 if there is none.
    mutable std::unordered_map<ObjectId, std::vector<std::int16_t>> bonesOfClips;
};

}    // namespace engine
