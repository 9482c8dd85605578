#pragma once

#include <memory>
#include <span>
#include <string>

#include "engine/animation/Avatar.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"

namespace engine {

/// The bones of one figure in play. Whoever moves it writes a pose and applies it:
///     skeleton.Bind(owner, avatar);
///     skeleton.pose[head].rotation = AngleAxis(30, up);
///     moved[head] = Skeleton::Rotation;
///     skeleton.Apply(moved);
/// Bones are scene objects, so that scripts and whatever hangs on them just use them. A figure that needs them no more can do
/// without: `Optimize` removes them, and its skins go on moving.
class Skeleton {
public:
    /// What of a bone somebody moves: any of these together, or 0. All else stays as it is.
    enum Parts : std::uint8_t { Position = 1, Rotation = 2, Scale = 4, All = 7 };

    /// Finds the bones of the avatar below the figure, and takes their present places for the pose. Those that it lacks, or
    /// that are destroyed later, are passed over.
    void Bind(SceneObject& figure, const Ref<Avatar>& avatar);
    /// Forgets all; bones that were removed stay removed.
    void Release();
    const Ref<Avatar>& GetAvatar() const { return avatar; }

    std::vector<BonePose> pose;    // by the bones of the avatar
    /// Moves the bones to where the pose has them. `moved` has the parts of each bone.
    void Apply(std::span<const std::uint8_t> moved) { Apply(pose, moved); }
    /// The same with a pose from elsewhere.
    void Apply(std::span<const BonePose> newPose, std::span<const std::uint8_t> moved);

    /// Removes the objects of the bones but for those named, and for those that carry a component or an object from elsewhere.
    /// What is kept becomes a child of the figure and follows the pose. All skins below the figure go on as before.
    void Optimize(std::span<const std::string> keptNames);
    /// Brings the objects back, as new ones, and gives them to the skins.
    void Restore();
    bool IsOptimized() const { return loose != nullptr; }

private:
    void ReadPose();
    void LookAtTree();
    void ApplyToTree(std::span<const BonePose> newPose, std::span<const std::uint8_t> moved);
    void PlaceLooseBones();

    Ref<SceneObject> figure;
    Ref<Avatar> avatar;
    std::vector<Ref<Transform>> bones;    // by the bones of the avatar; empty where one is missing
    // While the bones hang together as the avatar has them: their objects, and what else hangs on them. Good for one edition of
    // the trees, in which nothing goes.
    unsigned treeEdition = 0;
    bool isWhole = false;
    std::vector<Transform*> wholeTree, hangers;
    std::shared_ptr<LooseBones> loose;    // while the objects are removed
    std::vector<int> kept;                // the bones that still are objects then
    std::vector<Ref<SkinnedMeshRenderer>> skins;
};

}    // namespace engine
