#pragma once

#include <memory>
#include <span>
#include <string>

#include "engine/animation/Avatar.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"

namespace engine {

/// The bones of one figure. To move it, write a pose and apply it:
///     skeleton.Bind(owner, avatar);
///     skeleton.pose[head].rotation = AngleAxis(30, up);
///     moved[head] = Skeleton::Rotation;
///     skeleton.Apply(moved);
/// Bones are scene objects, so that scripts and attached objects can simply use them. For figures that don't need this,
/// `Optimize` removes the objects, and their skinned meshes keep moving.
class Skeleton {
public:
    /// The parts of a bone that are moved, as bits; the other parts don't change.
    enum Parts : std::uint8_t { Position = 1, Rotation = 2, Scale = 4, All = 7 };

    /// Finds the avatar's bones below the figure and reads their current pose. Bones that are missing or destroyed later are
    /// ignored.
    void Bind(SceneObject& figure, const Ref<Avatar>& avatar);
    /// Unbinds the skeleton. Bones that `Optimize` has removed stay removed.
    void Release();
    const Ref<Avatar>& GetAvatar() const { return avatar; }

    std::vector<BonePose> pose;    // in the order of the avatar's bones
    /// Moves the bones to `pose`. `moved` has the `Parts` to write for each bone.
    void Apply(std::span<const std::uint8_t> moved) { Apply(pose, moved); }
    /// Moves the bones to another pose.
    void Apply(std::span<const BonePose> newPose, std::span<const std::uint8_t> moved);

    /// Removes the objects of all bones, except for the named ones and those with other components or children. The remaining
    /// bones become children of the figure and still follow the pose. All skinned meshes below the figure keep moving, and so do
    /// `others`, which may be anywhere.
    void Optimize(std::span<const std::string> keptNames, std::span<const Ref<SkinnedMeshRenderer>> others = {});
    /// Creates new objects for the removed bones and connects the skinned meshes to them.
    void Restore();
    bool IsOptimized() const { return loose != nullptr; }

private:
    void ReadPose();
    void LookAtTree();
    void ApplyToTree(std::span<const BonePose> newPose, std::span<const std::uint8_t> moved);
    void PlaceLooseBones();

    Ref<SceneObject> figure;
    Ref<Avatar> avatar;
    std::vector<Ref<Transform>> bones;    // in the order of the avatar's bones; null if a bone is missing
    // The transforms of all bones while their hierarchy is the same as in the avatar, and the other objects attached to them.
    // Valid only while `treeVersion` is current; no object is destroyed during that time.
    unsigned treeVersion = 0;
    bool isWhole = false;
    std::vector<Transform*> wholeTree, attachments;
    std::shared_ptr<BoneMatrices> loose;    // set while the objects are removed
    std::vector<int> kept;                  // the bones that keep their objects meanwhile
    std::vector<Ref<SkinnedMeshRenderer>> skins;
};

}    // namespace engine
