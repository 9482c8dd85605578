#include "engine/animation/Skeleton.h"

#include <algorithm>
#include <unordered_map>

#include "engine/object/SceneObject.h"

namespace engine {

void Skeleton::Bind(SceneObject& newFigure, const Ref<Avatar>& newAvatar) {
    Release();
    figure = &newFigure;
    avatar = newAvatar;
    pose = avatar->GetRest();
    const auto& known = avatar->GetBones();
    bones.resize(known.size());
    for (std::size_t i = 0; i < known.size(); ++i) {
        const SceneObject* parent = known[i].parent < 0      ? &newFigure
                                    : bones[known[i].parent] ? &bones[known[i].parent]->owner
                                                             : nullptr;
        if (!parent) continue;
        // Not by a path: names of bones may be anything.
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
    loose = nullptr;
    kept.clear();
    skins.clear();
}

void Skeleton::ReadPose() {
    for (std::size_t i = 0; i < bones.size(); ++i)
        if (const Transform* bone = bones[i].Get())
            pose[i] = {bone->GetLocalPosition(), bone->GetLocalRotation(), bone->GetLocalScale()};
}

void Skeleton::Apply(std::span<const std::uint8_t> moved) {
    if (!figure) return;
    if (loose) {
        PlaceLooseBones();
        return;
    }
    // All get their places first, and each moving branch is marked once.
    static std::vector<std::uint8_t> isMarked;
    const auto& known = avatar->GetBones();
    const std::size_t count = std::min(moved.size(), bones.size());
    isMarked.assign(count, false);
    for (std::size_t i = 0; i < count; ++i) {
        const int parent = known[i].parent;
        isMarked[i] = moved[i] != 0 || (parent >= 0 && isMarked[parent]);
        if (moved[i] == 0) continue;
        Transform* bone = bones[i].Get();
        if (!bone) continue;
        if (moved[i] & Rotation) bone->localRotation = pose[i].rotation;
        if (moved[i] & Scale) bone->localScale = pose[i].scale;
        if (moved[i] & Position) {
            bone->localPosition = pose[i].position;
            bone->Settle(true);
        }
    }
    for (std::size_t i = 0; i < count; ++i) {
        const int parent = known[i].parent;
        if (!isMarked[i] || (parent >= 0 && isMarked[parent] && bones[parent])) continue;
        if (Transform* bone = bones[i].Get()) bone->MarkDirty();
    }
}

void Skeleton::PlaceLooseBones() {
    const auto& known = avatar->GetBones();
    std::vector<Matrix4>& places = loose->places;
    places.resize(known.size());
    for (std::size_t i = 0; i < known.size(); ++i)
        places[i] = known[i].parent < 0 ? pose[i].ToMatrix() : places[known[i].parent] * pose[i].ToMatrix();
    for (const int i : kept) {
        Transform* bone = bones[i].Get();
        if (!bone) continue;
        Quaternion rotation = pose[i].rotation;
        for (int above = known[i].parent; above >= 0; above = known[above].parent) rotation = pose[above].rotation * rotation;
        const glm::mat3 axes = glm::mat3_cast(glm::conjugate(rotation)) * glm::mat3(places[i]);
        bone->localPosition = Vector3(places[i][3]);
        bone->localRotation = rotation;
        bone->localScale = {axes[0].x, axes[1].y, axes[2].z};
        bone->Settle(true);
        bone->MarkDirty();
    }
}

void Skeleton::Optimize(std::span<const std::string> keptNames) {
    if (!figure || loose) return;
    ReadPose();
    const auto& known = avatar->GetBones();
    std::unordered_map<ObjectId, int> numbers;    // of the bones, by their objects
    for (std::size_t i = 0; i < bones.size(); ++i)
        if (bones[i]) numbers[bones[i]->owner.GetId()] = static_cast<int>(i);
    const auto mustStay = [&](int i) {
        const SceneObject& object = bones[i]->owner;
        return std::find(keptNames.begin(), keptNames.end(), known[i].name) != keptNames.end() ||
               object.GetComponents().size() > 1 ||
               std::any_of(object.GetChildren().begin(), object.GetChildren().end(),
                           [&](const SceneObject* child) { return !numbers.contains(child->GetId()); });
    };
    for (std::size_t i = 0; i < bones.size(); ++i)
        if (bones[i] && mustStay(static_cast<int>(i))) kept.push_back(static_cast<int>(i));

    loose = std::make_shared<LooseBones>();
    loose->figure = &figure->GetTransform();
    const auto numberOf = [&](const Ref<Transform>& bone) {
        const auto found = bone ? numbers.find(bone->owner.GetId()) : numbers.end();
        return found == numbers.end() ? -1 : found->second;
    };
    for (SkinnedMeshRenderer* skin : figure->GetComponentsInChildren<SkinnedMeshRenderer>(true)) {
        skin->loose = loose;
        skin->looseRoot = numberOf(skin->rootBone);
        skin->looseSlots.clear();
        for (const Ref<Transform>& bone : skin->bones) skin->looseSlots.push_back(numberOf(bone));
        skins.push_back(skin);
    }
    std::vector<Ref<Transform>> removed = bones;
    for (const int i : kept) removed[i] = nullptr;
    for (const int i : kept)
        if (bones[i]) bones[i]->owner.SetParent(figure.Get());
    for (const Ref<Transform>& bone : removed)
        if (bone) DestroyNow(&bone->owner);
    PlaceLooseBones();
}

void Skeleton::Restore() {
    if (!figure || !loose) return;
    const auto& known = avatar->GetBones();
    const std::shared_ptr<LooseBones> old = std::exchange(loose, nullptr);
    for (std::size_t i = 0; i < bones.size(); ++i) {
        // Whoever hears of the new children may destroy what they hang on.
        const int above = known[i].parent;
        SceneObject* parent = above < 0 ? figure.Get() : bones[above] ? &bones[above]->owner : nullptr;
        if (!parent) continue;
        if (bones[i]) {
            bones[i]->owner.SetParent(parent, false);
        } else {
            SceneObject& object = SceneObject::Create(known[i].name, parent);
            object.SetLayer(parent->GetLayer());
            bones[i] = &object.GetTransform();
        }
    }
    kept.clear();
    Apply(std::vector<std::uint8_t>(bones.size(), All));
    for (const Ref<SkinnedMeshRenderer>& skin : std::exchange(skins, {})) {
        if (!skin || skin->loose != old) continue;
        // Others may have got new bones meanwhile.
        for (std::size_t i = 0; i < std::min(skin->bones.size(), skin->looseSlots.size()); ++i)
            if (!skin->bones[i] && skin->looseSlots[i] >= 0) skin->bones[i] = bones[skin->looseSlots[i]];
        if (!skin->rootBone && skin->looseRoot >= 0) skin->rootBone = bones[skin->looseRoot];
        skin->loose = nullptr;
    }
}

}    // namespace engine
