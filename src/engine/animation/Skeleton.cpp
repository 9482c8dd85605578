/*
 * Connects the bones of an avatar to the objects below a figure and writes poses to them. Bind
 * finds the objects and must come first. Apply then takes one of three ways: straight to world
 * matrices if the tree matches the avatar, bone by bone if it does not, or to a list of matrices
 * after Optimize has removed bone objects. Restore creates these objects again. `bones`, `pose`
 * and the avatar's bone list share one index, and parents must come before their children in it,
 * as the loops reuse what they found for the parent.
 */
#include "engine/animation/Skeleton.h"

#include <algorithm>
#include <unordered_map>

#include "engine/base/MatrixProduct.h"
#include "engine/base/Prefetch.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TreeVersion.h"

namespace engine {
namespace {

using BoneNumbers = std::unordered_map<ObjectId, int>;    // bone index by the id of its object

/// Connects the skinned meshes on the bones of a figure to a list of matrices instead of objects. Returns these skins.
std::vector<Ref<SkinnedMeshRenderer>> LoosenSkins(SceneObject& figure, std::span<const Ref<SkinnedMeshRenderer>> others,
                                                  const BoneNumbers& numbers, const std::shared_ptr<BoneMatrices>& loose) {
    // -1 stands for no bone and for a bone outside of this figure.
    const auto numberOf = [&](const Ref<Transform>& bone) {
        const auto found = bone ? numbers.find(bone->owner.GetId()) : numbers.end();
        return found == numbers.end() ? -1 : found->second;
    };
    std::vector<SkinnedMeshRenderer*> all = figure.GetComponentsInChildren<SkinnedMeshRenderer>(true);
    // Skins below the figure are in the list already; adding them again would connect them twice.
    for (const Ref<SkinnedMeshRenderer>& other : others)
        if (other && !other->owner.IsChildOf(figure)) all.push_back(other.Get());
    std::vector<Ref<SkinnedMeshRenderer>> skins;
    for (SkinnedMeshRenderer* skin : all) {
        const int root = numberOf(skin->rootBone);
        std::vector<int> slots;
        for (const Ref<Transform>& bone : skin->bones) slots.push_back(numberOf(bone));
        const bool isOurs = root >= 0 || std::any_of(slots.begin(), slots.end(), [](int slot) { return slot >= 0; });
        if (!isOurs) continue;    // it belongs to another figure that is attached to this one
        skin->loose = loose;
        skin->looseRoot = root;
        // Restore uses these numbers to find the bones again once their objects are gone.
        skin->boneSlots = std::move(slots);
        skins.push_back(skin);
    }
    return skins;
}

}    // namespace

void Skeleton::Bind(SceneObject& newFigure, const Ref<Avatar>& newAvatar) {
    Release();
    figure = &newFigure;
    avatar = newAvatar;
    pose = avatar->GetRest();
    const auto& known = avatar->GetBones();
    bones.resize(known.size());
    for (std::size_t i = 0; i < known.size(); ++i) {
        // If the parent was not found, the bone stays null and so do the bones below it.
        const SceneObject* parent = known[i].parent < 0      ? &newFigure
                                    : bones[known[i].parent] ? &bones[known[i].parent]->owner
                                                             : nullptr;
        if (!parent) continue;
        // Don't search by path, as the names of bones may contain any character.
        for (SceneObject* child : parent->GetChildren())
            if (child->name == known[i].name) {
                bones[i] = &child->GetTransform();
                break;
            }
    }
    ReadPose();
}

void Skeleton::Release() {
    figure = nullptr;
    avatar = nullptr;
    pose.clear();
    bones.clear();
    treeVersion = 0;
    loose = nullptr;
    kept.clear();
    skins.clear();
}

void Skeleton::ReadPose() {
    for (std::size_t i = 0; i < bones.size(); ++i)
        if (const Transform* bone = bones[i].Get())
            pose[i] = {bone->GetLocalPosition(), bone->GetLocalRotation(), bone->GetLocalScale()};
}

void Skeleton::Apply(std::span<const BonePose> newPose, std::span<const std::uint8_t> moved) {
    if (!figure) return;
    const std::size_t count = std::min({newPose.size(), moved.size(), bones.size()});
    if (loose) {
        // If the caller passes `pose` itself, the values are already in place.
        if (newPose.data() != pose.data())
            for (std::size_t i = 0; i < count; ++i)
                if (moved[i] != 0) {
                    if (moved[i] & Position) pose[i].position = newPose[i].position;
                    if (moved[i] & Rotation) pose[i].rotation = newPose[i].rotation;
                    if (moved[i] & Scale) pose[i].scale = newPose[i].scale;
                }
        PlaceLooseBones();
        return;
    }
    LookAtTree();
    // The fast way reads `moved` for each bone of the tree, so short lists must not take it.
    if (isWhole && count == bones.size()) return ApplyToTree(newPose, moved);

    // Bones are missing or attached elsewhere. First set all local poses, then mark each moving branch dirty once.
    static std::vector<std::uint8_t> isMarked;
    const auto& known = avatar->GetBones();
    isMarked.assign(count, false);
    for (std::size_t i = 0; i < count; ++i) {
        const int parent = known[i].parent;
        // A bone also moves if one above it does; the parent's mark is final, as it comes earlier.
        isMarked[i] = moved[i] != 0 || (parent >= 0 && isMarked[parent]);
        if (moved[i] == 0) continue;
        Transform* bone = bones[i].Get();
        if (!bone) continue;
        if (moved[i] & Rotation) bone->localRotation = newPose[i].rotation;
        if (moved[i] & Scale) bone->localScale = newPose[i].scale;
        if (moved[i] & Position) {
            bone->localPosition = newPose[i].position;
            bone->Settle(true);
        }
    }
    for (std::size_t i = 0; i < count; ++i) {
        const int parent = known[i].parent;
        // Marking a parent covers the bones below it, but a missing parent can't do that. In a
        // chain 0-1-2 where 0 moves and 1 is missing, 0 and 2 are marked.
        if (!isMarked[i] || (parent >= 0 && isMarked[parent] && bones[parent])) continue;
        if (Transform* bone = bones[i].Get()) bone->MarkDirty();
    }
}

void Skeleton::LookAtTree() {
    // The result is kept until the number changes, so that Apply need not walk the tree each time.
    if (treeVersion == TreeVersion::number) return;
    treeVersion = TreeVersion::number;
    const auto& known = avatar->GetBones();
    static std::vector<std::size_t> childCounts;
    childCounts.assign(bones.size(), 0);
    wholeTree.clear();
    attachments.clear();
    isWhole = false;
    for (std::size_t i = 0; i < bones.size(); ++i) {
        Transform* bone = bones[i].Get();
        const int parent = known[i].parent;
        // Parents come first and the loop returns at the first mismatch, so `wholeTree[parent]`
        // exists here. After an early return `isWhole` is still false.
        const SceneObject* above = parent < 0 ? figure.Get() : &wholeTree[parent]->owner;
        if (!bone || bone->owner.GetParent() != above || &bone->GetType() != &TypeOf<Transform>()) return;
        if (parent >= 0) ++childCounts[parent];
        wholeTree.push_back(bone);
    }
    isWhole = true;
    // Children that are not bones must be told when the bones move. The counts differ just where
    // there are such children, so other bones skip the search.
    for (std::size_t i = 0; i < bones.size(); ++i)
        if (const auto& children = wholeTree[i]->owner.GetChildren(); children.size() != childCounts[i])
            for (const SceneObject* child : children)
                if (std::find(wholeTree.begin() + static_cast<std::ptrdiff_t>(i), wholeTree.end(), &child->GetTransform()) ==
                    wholeTree.end())
                    attachments.push_back(&child->GetTransform());
}

/// Also calculates the world matrices: they will be needed anyway, and the parent's matrix is in the cache here.
void Skeleton::ApplyToTree(std::span<const BonePose> newPose, std::span<const std::uint8_t> moved) {
    static std::vector<std::uint8_t> isMoving;
    const auto& known = avatar->GetBones();
    const Matrix4& root = figure->GetTransform().GetLocalToWorld();
    isMoving.resize(wholeTree.size());
    for (std::size_t i = 0; i < wholeTree.size(); ++i) {
        Prefetch(*wholeTree[std::min(i + 4, wholeTree.size() - 1)]);
        const int parent = known[i].parent;
        const std::uint8_t parts = moved[i];
        isMoving[i] = parts != 0 || (parent >= 0 && isMoving[parent]);
        if (!isMoving[i]) continue;
        Transform& bone = *wholeTree[i];
        if (parts & Position) bone.localPosition = newPose[i].position;
        if (parts & Rotation) bone.localRotation = newPose[i].rotation;
        if (parts & Scale) bone.localScale = newPose[i].scale;
        // Parents come first, so their new matrix is ready for this product.
        Multiply(parent < 0 ? root : wholeTree[parent]->GetLocalToWorld(),
                 Pose(bone.localPosition, bone.localRotation, bone.localScale), bone.localToWorld);
        // This way does not call MarkDirty for the bones, so the flag and the version are updated
        // by hand.
        bone.isDirty = false;
        ++bone.version;
    }
    for (Transform* attachment : attachments) attachment->MarkDirty();
}

void Skeleton::PlaceLooseBones() {
    const auto& known = avatar->GetBones();
    // The matrices are relative to the figure, so moving the figure does not change them.
    std::vector<Matrix4>& places = loose->places;
    places.resize(known.size());
    for (std::size_t i = 0; i < known.size(); ++i) {
        Prefetch(places[std::min(i + 4, known.size() - 1)]);
        if (const int parent = known[i].parent; parent < 0)
            places[i] = pose[i].ToMatrix();
        else
            Multiply(places[parent], pose[i].ToMatrix(), places[i]);
    }
    // Kept bones hang directly below the figure after Optimize, so their local values are those
    // relative to the figure.
    for (const int i : kept) {
        Transform* bone = bones[i].Get();
        if (!bone) continue;
        Quaternion rotation = pose[i].rotation;
        // Combines the rotations up to the root: for a bone c below b below a this gives a * b *
        // c.
        for (int above = known[i].parent; above >= 0; above = known[above].parent) rotation = pose[above].rotation * rotation;
        // Taking the rotation out leaves the scale on the diagonal: parent scale 2 and own scale 3
        // give 6. Skew from uneven scales has no place in a local scale and is dropped.
        const glm::mat3 axes = glm::mat3_cast(glm::conjugate(rotation)) * glm::mat3(places[i]);
        bone->localPosition = Vector3(places[i][3]);
        bone->localRotation = rotation;
        bone->localScale = {axes[0].x, axes[1].y, axes[2].z};
        bone->Settle(true);
        bone->MarkDirty();
    }
}

void Skeleton::Optimize(std::span<const std::string> keptNames, std::span<const Ref<SkinnedMeshRenderer>> others) {
    if (!figure || loose) return;
    // The objects are about to go, so their current values must be saved first.
    ReadPose();
    const auto& known = avatar->GetBones();
    BoneNumbers numbers;
    for (std::size_t i = 0; i < bones.size(); ++i)
        if (bones[i]) numbers[bones[i]->owner.GetId()] = static_cast<int>(i);
    // An object stays if it is asked for by name, has more than one component, or carries a child
    // that is no bone. The bone must exist, which the caller checks.
    const auto mustStay = [&](int i) {
        const SceneObject& object = bones[i]->owner;
        return std::find(keptNames.begin(), keptNames.end(), known[i].name) != keptNames.end() ||
               object.GetComponents().size() > 1 ||
               std::any_of(object.GetChildren().begin(), object.GetChildren().end(),
                           [&](const SceneObject* child) { return !numbers.contains(child->GetId()); });
    };

    loose = std::make_shared<BoneMatrices>();
    loose->figure = &figure->GetTransform();
    PlaceLooseBones();    // the bounds of a skin may be requested at any time
    // Filled after the first PlaceLooseBones, which would otherwise write values relative to the
    // figure to bones that still have their old parents.
    for (std::size_t i = 0; i < bones.size(); ++i)
        if (bones[i] && mustStay(static_cast<int>(i))) kept.push_back(static_cast<int>(i));
    skins = LoosenSkins(*figure, others, numbers, loose);

    std::vector<Ref<Transform>> removed = bones, staying;
    for (const int i : kept) staying.push_back(std::exchange(removed[i], nullptr));
    // These changes may call code that restores the bones or releases the whole figure.
    const std::shared_ptr<BoneMatrices> made = loose;
    // Kept bones must leave their parents before those are destroyed, as they would go with them.
    for (const Ref<Transform>& bone : staying) {
        if (bone) bone->owner.SetParent(figure.Get());
        // A different `loose` means that such code has run, and the remaining steps no longer
        // apply.
        if (loose != made) return;
    }
    for (const Ref<Transform>& bone : removed) {
        if (bone) DestroyNow(&bone->owner);
        if (loose != made) return;
    }
    // Clear references to destroyed bones, so that later checks are cheap.
    for (const Ref<SkinnedMeshRenderer>& skin : skins)
        if (skin)
            for (Ref<Transform>& bone : skin->bones)
                if (!bone) bone = nullptr;
    PlaceLooseBones();
}

void Skeleton::Restore() {
    if (!figure || !loose) return;
    // Keeps the avatar alive while callbacks run, and shows afterwards whether another one was
    // bound.
    const Ref<Avatar> held = avatar;
    const auto& known = held->GetBones();
    // Cleared first, so that Apply below writes to objects again and a nested Restore returns at
    // once.
    const std::shared_ptr<BoneMatrices> old = std::exchange(loose, nullptr);
    for (std::size_t i = 0; i < bones.size(); ++i) {
        // Callbacks may destroy the parents of the new objects.
        const int above = known[i].parent;
        SceneObject* parent = above < 0 ? figure.Get() : bones[above] ? &bones[above]->owner : nullptr;
        if (!parent) continue;
        if (bones[i]) {
            bones[i]->owner.SetParent(parent, false);
        } else {
            SceneObject& object = SceneObject::Create(known[i].name, parent);
            object.SetLayer(parent->GetLayer());
            // After another Bind, `bones` belongs to the new avatar and must not get this object.
            if (avatar == held) bones[i] = &object.GetTransform();
        }
        if (avatar != held) return;    // they may also have bound another skeleton
    }
    kept.clear();
    Apply(std::vector<std::uint8_t>(bones.size(), All));
    for (const Ref<SkinnedMeshRenderer>& skin : std::exchange(skins, {})) {
        // Skins that have been connected to other matrices in the meantime are left alone.
        if (!skin || skin->loose != old) continue;
        // Other code may have set new bones in the meantime.
        for (std::size_t i = 0; i < std::min(skin->bones.size(), skin->boneSlots.size()); ++i)
            if (!skin->bones[i] && skin->boneSlots[i] >= 0) skin->bones[i] = bones[skin->boneSlots[i]];
        if (!skin->rootBone && skin->looseRoot >= 0) skin->rootBone = bones[skin->looseRoot];
        skin->loose = nullptr;
    }
}

}    // namespace engine
