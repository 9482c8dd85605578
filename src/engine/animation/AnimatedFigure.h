#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/animation/Skeleton.h"
#include "engine/object/Component.h"

namespace engine {

/// Everything that clips move on an object and its children. To play clips, mix a pose and apply it:
///     figure.Include(walk);                            // once
///     figure.SetToRest(pose);
///     figure.Sample(walk, seconds, pose);
///     figure.Apply(pose);
/// While an included clip is not part of the pose, everything that it moves returns to rest. Bones and fields that no included
/// clip moves are never written.
class AnimatedFigure {
public:
    /// The bones in the order of the avatar, and the values of fields.
    struct Pose {
        std::vector<BonePose> bones;
        std::vector<Vector4> fields;
    };
    /// The bones and fields that a pose applies to.
    struct Mask {
        std::vector<std::uint8_t> bones, fields;
    };

    /// Without an avatar, the skeleton is read from the objects when a clip first needs it.
    void Bind(SceneObject& object, const Ref<Avatar>& avatar);
    bool IsBound() const { return object.GetId() != 0; }
    /// Changes whenever the figure forgets clips. The number is unique among all figures.
    int GetEdition() const { return edition; }
    Skeleton& GetSkeleton();
    bool IsOptimized() const { return skeleton.IsOptimized(); }
    void Include(AnimationClip& clip);
    /// Forgets all clips that move anything outside of the mask. What they moved may then be written by others.
    void KeepOnly(const Mask& mask);
    void SetToRest(Pose& target) const;
    /// Writes into the pose everything that an included clip moves.
    void Sample(AnimationClip& clip, float seconds, Pose& target) const;
    /// Blends `target` towards `other`; with 1 it becomes equal to `other`.
    void Mix(Pose& target, const Pose& other, float part, const Mask* mask = nullptr) const;

    /// Moves the objects to the pose.
    void Apply(const Pose& pose);

    /// Adds everything that an included clip moves to the mask.
    void AddMoved(AnimationClip& clip, Mask& mask) const;
    /// Everything at or below one of the paths. Without paths, everything.
    Mask MakeMask(const std::vector<std::string>& paths) const;
    /// The number of bones and fields. Older masks and poses may have fewer.
    int GetSize() const { return static_cast<int>(moved.size() + fields.size()); }

private:
    struct Field {
        std::string path;
        Ref<Object> owner;    // a component, or a scene object if the field is its active state
        const ScriptMember* setter = nullptr;
        bool isMoved = true;    // whether an included clip moves it
    };
    struct IncludedClip {
        ObjectId id;
        std::vector<int> fields;    // index in the figure's `fields` for each track of the clip; -1: nothing to move
    };
    int FindField(const AnimationClip::FieldTrack& track);
    const std::vector<int>& FindFields(const AnimationClip& clip) const;

    static inline int latestEdition = 0;
    int edition = 0;
    Ref<SceneObject> object;
    Ref<Avatar> avatar;
    Skeleton skeleton;
    std::vector<std::uint8_t> moved;    // the parts that clips move, for each bone
    std::vector<Field> fields;
    std::vector<Vector4> restOfFields;
    std::vector<IncludedClip> clips;    // included clips that move fields
};

}    // namespace engine
