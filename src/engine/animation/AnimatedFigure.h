#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/animation/Skeleton.h"
#include "engine/object/Component.h"

namespace engine {

/// All that clips move on one object and below it. Whoever plays clips mixes a pose and applies it:
///     figure.Include(walk);                            // once
///     figure.SetToRest(pose);
///     figure.Sample(walk, seconds, pose);
///     figure.Apply(pose);
/// What an included clip moves goes back to its place at rest while no clip in the mixture moves it. All else is never written.
class AnimatedFigure {
public:
    /// Bones by the order of the avatar, then the numbers of fields.
    struct Pose {
        std::vector<BonePose> bones;
        std::vector<Vector4> fields;
    };
    /// Which bones and fields a mixture concerns.
    struct Mask {
        std::vector<std::uint8_t> bones, fields;
    };

    /// Without an avatar the skeleton is read from the objects, once a clip needs it.
    void Bind(SceneObject& object, const Ref<Avatar>& avatar);
    bool IsBound() const { return object.GetId() != 0; }
    /// Another number whenever it forgets clips; no two figures have the same.
    int GetEdition() const { return edition; }
    Skeleton& GetSkeleton();
    bool IsOptimized() const { return skeleton.IsOptimized(); }
    void Include(AnimationClip& clip);
    /// Forgets all clips that move anything else: whatever they moved is free for others.
    void KeepOnly(const Mask& mask);
    void SetToRest(Pose& target) const;
    /// Writes what an included clip moves.
    void Sample(AnimationClip& clip, float seconds, Pose& target) const;
    /// Moves the first pose towards the other: all the way with 1.
    void Mix(Pose& target, const Pose& other, float part, const Mask* mask = nullptr) const;

    /// Moves the objects there.
    void Apply(const Pose& pose);

    /// Adds what an included clip moves.
    void AddMoved(AnimationClip& clip, Mask& mask) const;
    /// What lies at one of the paths or below; all for none.
    Mask MakeMask(const std::vector<std::string>& paths) const;
    /// How many bones and fields there are to mix; masks and poses of earlier may know less.
    int GetSize() const { return static_cast<int>(moved.size() + fields.size()); }

private:
    struct Field {
        std::string path;
        Ref<Object> owner;    // a component; a scene object for its switch
        const ScriptMember* setter = nullptr;
        bool isMoved = true;    // by an included clip
    };
    struct IncludedClip {
        ObjectId id;
        std::vector<int> fields;    // by the clip's tracks; -1 where there is nothing to move
    };
    int FindField(const AnimationClip::FieldTrack& track);
    const std::vector<int>& FindFields(const AnimationClip& clip) const;

    static inline int latestEdition = 0;
    int edition = 0;
    Ref<SceneObject> object;
    Ref<Avatar> avatar;
    Skeleton skeleton;
    std::vector<std::uint8_t> moved;    // parts of each bone
    std::vector<Field> fields;
    std::vector<Vector4> restOfFields;
    std::vector<IncludedClip> clips;    // that move fields
};

}    // namespace engine
