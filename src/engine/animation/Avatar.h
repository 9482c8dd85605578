#pragma once

#include <unordered_map>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/object/Object.h"

namespace engine {

class SceneObject;

/// Where a bone stands below its parent.
struct BonePose {
    static void Describe();
    Vector3 position;
    Quaternion rotation = noRotation;
    Vector3 scale{1, 1, 1};

    Matrix4 ToMatrix() const { return Pose(position, rotation, scale); }
};

/// The skeleton of a model as data: all objects below a figure, and how they stand at rest. Parents come before their
/// children, so one pass over a pose is enough. Many figures share one, and clips find their bones in it once for all.
class Avatar final : public Object {
public:
    static void Describe();

    struct Bone {
        static void Describe();
        std::string name;
        int parent = -1;    // -1 stands for the figure itself
    };
    const std::vector<Bone>& GetBones() const { return bones; }
    /// One for each bone.
    const std::vector<BonePose>& GetRest() const { return rest; }
    /// By its path below the figure: "hips/spine/head". -1 when there is none.
    int Find(std::string_view path) const;
    std::string PathOf(int bone) const;

    /// That of a figure which came without one: it stands at rest as it stands now.
    static Ref<Avatar> Of(const SceneObject& figure);

    /// Throws a `ContentError` when the bones form no tree.
    void OnLoaded() override;

private:
    friend class AnimationClip;

    std::vector<Bone> bones;
    std::vector<BonePose> rest;
    mutable std::unordered_map<ObjectId, std::vector<std::int16_t>>
        bonesOfClips;    // by the clip's paths; -1 where there is none
};

}    // namespace engine
