#include "actors/bones/Bones.h"

#include "actors/bones/BindBones.h"
#include "actors/render/ActorRender.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {
namespace {

// Nearly all parts have at most this many bones, so two pools of arrays with these lengths serve them.
constexpr std::size_t shortLength = 20, longLength = 70;
using BoneArray = std::vector<Ref<Transform>>;
std::vector<BoneArray> ShortBonesPool, LongBonesPool;

BoneArray GetUseBonesArray(std::size_t count) {
    if (count > longLength) return BoneArray(count);
    std::vector<BoneArray>& pool = count > shortLength ? LongBonesPool : ShortBonesPool;
    if (pool.empty()) return BoneArray(count > shortLength ? longLength : shortLength);
    BoneArray array = std::move(pool.back());
    pool.pop_back();
    return array;
}

void ReleaseUseBonesArray(BoneArray array) {
    if (array.size() != shortLength && array.size() != longLength) return;    // not from a pool, or replaced by a script
    std::fill(array.begin(), array.end(), nullptr);
    (array.size() > shortLength ? LongBonesPool : ShortBonesPool).push_back(std::move(array));
}

}    // namespace

void Bones::Describe() {
    Description<Bones>("Bones")
        .Base<Component>()
        .Stored("bonesIndex", &Bones::bonesIndex)
        .Stored("skinnedMeshRenderer", &Bones::skinnedMeshRenderer)
        .Method("BindBones", &Bones::BindBones)
        .Method("UnBindBones", &Bones::UnBindBones);
}

void Bones::BindBones(client::BindBones* figure) {
    // A part stays bound when its figure is destroyed.
    if (bindBones ? bindBones != figure : isBound) UnBindBones();
    if (!figure) return;
    bindBones = figure;
    actorRender = owner.GetComponent<ActorRender>();
    figure->AddBones(*this);
    if (actorRender) figure->AddActorRender(*actorRender);
}

void Bones::ExcuteBind() {
    if (isBound || !bindBones || !bonesIndex) return;
    isBound = true;
    const std::vector<int>& indexes = bonesIndex->Indexes();
    BoneArray array = GetUseBonesArray(indexes.size());
    for (std::size_t i = 0; i < indexes.size(); ++i) array[i] = bindBones->GetBoneByIndex(indexes[i]);
    const Ref<Transform> root = bindBones->GetBoneByIndex(bonesIndex->RootBone());
    if (!skinnedMeshRenderer) return ReleaseUseBonesArray(std::move(array));
    skinnedMeshRenderer->SetEnabled(true);
    originalBones = std::exchange(skinnedMeshRenderer->bones, std::move(array));
    skinnedMeshRenderer->rootBone = root;
}

void Bones::UnBindBones() {
    if (skinnedMeshRenderer) {
        skinnedMeshRenderer->SetEnabled(false);
        skinnedMeshRenderer->loose = nullptr;
        if (isBound) ReleaseUseBonesArray(std::exchange(skinnedMeshRenderer->bones, std::move(originalBones)));
    }
    isBound = false;
    const Ref<client::BindBones> figure = std::exchange(bindBones, nullptr);
    if (!figure) return;
    figure->RemoveBones(*this);
    if (actorRender) figure->RemoveActorRender(*actorRender);
}

void Bones::OnDestroyed() { UnBindBones(); }

}    // namespace client
