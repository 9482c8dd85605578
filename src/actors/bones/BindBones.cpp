#include "actors/bones/BindBones.h"

#include "actors/animation/ActorAnimController.h"
#include "actors/bones/Bones.h"
#include "actors/render/ActorRender.h"
#include "actors/swaychain/Swaychain.h"
#include "assets/delivery/tables/StringPool.h"
#include "core/schedule/SRPTime.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "render/optimize/RendererVisibles.h"

namespace client {
namespace {

constexpr int splitReason = static_cast<int>(RendererVisibles::RenderingReason::Split);
constexpr float secondsBeforeOptimize = 1;

int TotalOptimizeWaitCounter = 0;    // figures whose bones are about to be removed or restored

template <class T>
void AddOnce(std::vector<Ref<T>>& list, T& item) {
    if (std::find(list.begin(), list.end(), &item) == list.end()) list.push_back(&item);
}

}    // namespace

int BindBones::totalWaitPlaneTestCount = 0;

void BindBones::Describe() {
    DescribeEnum<State>("BindBones.State", {{"None", State::None},
                                            {"WaitOptimize", State::WaitOptimize},
                                            {"Optimizing", State::Optimizing},
                                            {"Optimized", State::Optimized},
                                            {"Deoptimizing", State::Deoptimizing}});
    Description<BindBones>("BindBones")
        .Base<Component>()
        .Stored("allBones", &BindBones::allBones)
        .Stored("keptTransformStrIds", &BindBones::keptTransformStrIds)
        .Stored("allBonesPathStrIds", &BindBones::allBonesPathStrIds)
        .Method("UseBoneOptimize", &BindBones::UseBoneOptimize)
        .Method("GetBoneByIndex", &BindBones::GetBoneByIndex)
        .Property("OpenCullingTest", &BindBones::GetOpenCullingTest, &BindBones::SetOpenCullingTest);
}

// Life

void BindBones::OnCreated() {
    animator = owner.GetComponent<ActorAnimController>();
    if (!animator) Log::Error("can't find Animator Component!\t{0}", owner.name);
    actorRender = owner.GetComponent<ActorRender>();
    // Without parts, the body appears when a script clears the reason. It may have done so before this call.
    if (actorRender && (isNeedCalcVisible || !actorRender->HasRenderingValue(splitReason)))
        actorRender->TrySetForceRenderingOff(true, splitReason);
}

void BindBones::OnEnabled() {
    isPassPlaneTest = true;
    CullChanged();
    planeTest.SetWaiting(openCullingTest);
    // Body and parts load again, each on its own. Without parts, the body may still be hidden from a wait before.
    isNeedCalcVisible |= !actorRenders.empty();
    if (state == State::Deoptimizing || (state == State::Optimized && !useBoneOptimize)) DeOptimizeBones();
}

void BindBones::OnDisabled() {
    planeTest.SetWaiting(false);
    // A disabled figure must not delay the others.
    StopWaiting();
    if (state == State::Optimizing) state = State::WaitOptimize;
}

void BindBones::OnDestroyed() {
    planeTest.SetWaiting(false);
    StopWaiting();
}

void BindBones::OnFrame() {
    if (openCullingTest && planeTest.IsDue()) TestVisibility();
    if (state == State::WaitOptimize) {
        if (SRPTime::GetFrameTime() > nextOptimzeTime) StartWaiting(State::Optimizing);
    } else if (state == State::Optimizing || state == State::Deoptimizing) {
        if (--optimizeWaitCounter > 0) return;
        StopWaiting();
        state == State::Optimizing ? OptimizeBones() : DeOptimizeBones();
    }
}

// In the late update, as figures that were enabled in this frame get no earlier call.
void BindBones::OnLateFrame() {
    if (isNeedCalcVisible) UpdateRenderVisible();
}

// The skeleton

void BindBones::UseBoneOptimize(bool isUsed) {
    if (useBoneOptimize == isUsed) return;
    useBoneOptimize = isUsed;
    if (!isUsed) {
        if (state == State::Optimizing) StopWaiting();
        if (state == State::WaitOptimize || state == State::Optimizing) state = State::None;
        return;
    }
    if (keptTransforms.empty())
        for (const int id : keptTransformStrIds) keptTransforms.push_back(StringPool::GetString(id));
    if (state == State::None) WaitOptimize();
}

void BindBones::WaitOptimize() {
    state = State::WaitOptimize;
    nextOptimzeTime = SRPTime::GetFrameTime() + secondsBeforeOptimize;
}

void BindBones::StartWaiting(State newState) {
    state = newState;
    if (!IsActiveAndEnabled()) return;    // `OnFrame` then proceeds without a wait
    isWaitCounted = true;
    optimizeWaitCounter = ++TotalOptimizeWaitCounter;
}

void BindBones::StopWaiting() {
    if (!std::exchange(isWaitCounted, false)) return;
    if (--TotalOptimizeWaitCounter < 0) Log::Error("TotalOptimizeWaitCounter less 0! {0}", TotalOptimizeWaitCounter);
}

void BindBones::OptimizeBones() {
    state = State::Optimized;
    std::vector<Ref<SkinnedMeshRenderer>> skins;
    ForEachPart([&](Bones& part) { skins.push_back(part.skinnedMeshRenderer); });
    // Hair does not swing on an optimised skeleton, so it returns to its rest pose first.
    if (auto* hair = owner.GetComponent<Swaychain>()) hair->InitTransforms();
    if (auto* moved = owner.GetComponent<Animator>()) moved->GetSkeleton().Optimize(keptTransforms, skins);
}

void BindBones::DeOptimizeBones() {
    if (auto* moved = owner.GetComponent<Animator>()) moved->GetSkeleton().Restore();
    if (auto* hair = owner.GetComponent<Swaychain>()) hair->FindBones();
    allBones.assign(allBonesPathStrIds.size(), nullptr);
    for (std::size_t i = 0; i < allBones.size(); ++i) {
        const SceneObject* bone = allBonesPathStrIds[i] < 0 ? &owner : owner.Find(StringPool::GetString(allBonesPathStrIds[i]));
        if (bone) allBones[i] = &bone->GetTransform();
    }
    state = State::None;
    ForEachPart([](Bones& part) { part.ExcuteBind(); });
    if (useBoneOptimize) WaitOptimize();
}

Transform* BindBones::GetBoneByIndex(int index) {
    if (allBones.empty()) {
        Log::Error("BigBug 骨骼节点未初始化 {0}", owner.name);
        return nullptr;
    }
    if (index < 0 || index >= static_cast<int>(allBones.size())) {
        Log::Error("BigBug 获取不存在的骨骼点 {0} {1}", owner.name, index);
        return nullptr;
    }
    return allBones[index].Get();
}

// Parts

template <class Call>
void BindBones::ForEachPart(Call call) {
    std::erase_if(boneList, [](const Ref<Bones>& part) { return !part; });
    for (const Ref<Bones>& part : std::vector(boneList))    // a copy, as moving an object may change the list
        if (part) call(*part);
}

void BindBones::AddBones(Bones& part) {
    if (std::find(boneList.begin(), boneList.end(), &part) != boneList.end()) return;
    boneList.push_back(&part);
    if (state == State::Optimized)
        StartWaiting(State::Deoptimizing);
    else if (state != State::Deoptimizing)
        part.ExcuteBind();
}

void BindBones::RemoveBones(Bones& part) {
    if (std::erase(boneList, &part) > 0 && !part.skinnedMeshRenderer)
        Log::Error("BigBug! bones.skinnedMeshRenderer is null {0}", part.owner.name);
}

void BindBones::AddActorRender(ActorRender& part) {
    AddOnce(actorRenders, part);
    UpdateRenderVisible();
}

void BindBones::RemoveActorRender(ActorRender& part) {
    part.TrySetForceRenderingOff(false, splitReason);
    std::erase(actorRenders, &part);
}

/// Shows the body and its parts together, once all are loaded. What is switched off does not load, so it does not wait for that.
void BindBones::UpdateRenderVisible() {
    std::erase_if(actorRenders, [](const Ref<ActorRender>& part) { return !part; });
    const auto isPartReady = [](const Ref<ActorRender>& part) {
        return !part || !part->owner.IsActive() || !part->IsEnabled() || part->IsMatAndMeshReady();
    };
    // While the figure is off, so are its parts, and nothing can be said about them.
    const bool isReady =
        owner.IsActive() && isPartReady(actorRender) && std::all_of(actorRenders.begin(), actorRenders.end(), isPartReady);
    for (const Ref<ActorRender>& part : actorRenders) part->TrySetForceRenderingOff(!isReady, splitReason);
    if (actorRender) actorRender->TrySetForceRenderingOff(!isReady, splitReason);
    isNeedCalcVisible = !isReady;
}

// Visibility

void BindBones::SetOpenCullingTest(bool isOpen) {
    if (openCullingTest == isOpen) return;
    openCullingTest = isOpen;
    planeTest.SetWaiting(isOpen && IsActiveAndEnabled());
    if (isOpen) return;
    isPassPlaneTest = true;
    CullChanged();
}

void BindBones::TestVisibility() {
    const bool isSeen = PlaneTest::IsSeen(GetTransform().GetPosition()).value_or(isPassPlaneTest);
    if (std::exchange(isPassPlaneTest, isSeen) != isSeen) CullChanged();
}

void BindBones::CullChanged() {
    if (!animator) return;
    animator->SetAnimatorIsAlwaysAnimate(isPassPlaneTest);
    animator->SetAnimatorIsCullComplete(!isPassPlaneTest);
}

}    // namespace client
