#include "assets/pools/attach/ActorAnimControllerSetting.h"

#include "assets/pools/typed/TypedPools.h"
#include "core/log/WebGLLogs.h"
#include "core/schedule/SRPTime.h"
#include "engine/object/Describe.h"

namespace client {

void ActorAnimControllerSetting::Describe() {
    Description<OverrideClipItem>("ActorAnimControllerSetting.OverrideClipItem")
        .Stored("clip", &OverrideClipItem::clip)
        .Stored("overrideBundleName", &OverrideClipItem::overrideBundleName)
        .Stored("overrideAssetName", &OverrideClipItem::overrideAssetName)
        .Stored("length", &OverrideClipItem::length);
    Description<ActorAnimControllerSetting>("SrpEngine.WebGL.ActorAnimControllerSetting")
        .Base<Object>()
        .Stored("sourceController", &ActorAnimControllerSetting::sourceController)
        .Stored("overrideClipItems", &ActorAnimControllerSetting::overrideClipItems);
}

void ActorAnimControllerSetting::TryInitialize() {
    if (isInitialized) return;
    if (!sourceController)
        return WebGLLogs::LogError(WebGLLogType::Error_One, Format("[ActorAnimControllerSetting] 配置出错 {0}", name));
    isInitialized = true;
    overrideClips.resize(overrideClipItems.size());
    if (!clipIndexDic.empty()) return;
    for (std::size_t slot = 0; slot < overrideClipItems.size(); ++slot) {
        if (const Ref<AnimationClip>& clip = overrideClipItems[slot].clip)
            clipIndexDic.try_emplace(clip.GetId(), static_cast<int>(slot));
        else
            WebGLLogs::LogError(
                WebGLLogType::Error_One,
                Format("[ActorAnimControllerSetting] TryInitialize失败！clip不存在，可能没有使用shared目录中的小clip, "
                       "而被打包时过滤: {0}, {1}",
                       name, slot));
    }
}

void ActorAnimControllerSetting::IncRef() {
    TryInitialize();
    ++refCount;
}

void ActorAnimControllerSetting::DecRef() {
    if (--refCount < 0) {
        WebGLLogs::LogError(WebGLLogType::Error_One, Format("[ActorAnimControllerSetting] BigBug!!! {0}，引用小于0", name));
        refCount = 0;
    }
    if (refCount == 0) ReleaseAllClips();
}

int ActorAnimControllerSetting::FindSlot(const Ref<AnimationClip>& clip) const {
    const auto slot = clipIndexDic.find(clip.GetId());
    return slot == clipIndexDic.end() ? -1 : slot->second;
}

void ActorAnimControllerSetting::TryActiveClip(const Ref<AnimationClip>& clip) {
    if (!isInitialized || !clip) return;
    const int slot = FindSlot(clip);
    if (slot < 0) {
        if (!defaultClip) SetDefaultClip(clip);
    } else if (!overrideClips[slot]) {
        TryGetOrLoadClip(slot);
    }
}

void ActorAnimControllerSetting::SetDefaultClip(const Ref<AnimationClip>& clip) {
    const bool isFirst = !defaultClip;
    defaultClip = clip;
    // With a default clip, figures become visible, and must not appear in the pose of a placeholder.
    if (isFirst)
        for (const int slot : loadingSlotList) sourceController->Set(overrideClipItems[slot].clip, defaultClip);
}

/// Returns whether the real clip is loaded.
bool ActorAnimControllerSetting::TryGetOrLoadClip(int slot) {
    AssetLoan<AnimationClip>& loan = overrideClips[slot];
    if (loan.Get()) return true;
    const OverrideClipItem& item = overrideClipItems[slot];
    const bool isNew = !loan;
    if (isNew) loan = AnimationClipPools::Instance().Borrow(item.overrideBundleName, item.overrideAssetName, loadPriority);
    const Ref<AnimationClip> clip = loan.TryGet();
    if (clip) {
        loadedOverrideSlotList.push_back(slot);
        sourceController->Set(item.clip, clip);
        SetDefaultClip(clip);
    } else if (isNew) {
        loadingSlotList.push_back(slot);
        sourceController->Set(item.clip, defaultClip);
    }
    return static_cast<bool>(clip);
}

void ActorAnimControllerSetting::TryUpdateCheckClipLoad() {
    if (!isInitialized || loadingSlotList.empty() || lastCheckFrameCount == SRPTime::GetFrameCount()) return;
    lastCheckFrameCount = SRPTime::GetFrameCount();
    for (std::size_t i = loadingSlotList.size(); i-- > 0;)
        if (TryGetOrLoadClip(loadingSlotList[i])) loadingSlotList.erase(loadingSlotList.begin() + static_cast<std::ptrdiff_t>(i));
}

void ActorAnimControllerSetting::ReleaseAllClips() {
    if (!isInitialized) return;
    isInitialized = false;
    defaultClip = nullptr;
    for (std::vector<int>* slots : {&loadedOverrideSlotList, &loadingSlotList})
        for (const int slot : std::exchange(*slots, {})) {
            overrideClips[slot].Return();
            if (sourceController) sourceController->Set(overrideClipItems[slot].clip, nullptr);
        }
}

bool ActorAnimControllerSetting::IsActiveClip(const Ref<AnimationClip>& clip) const {
    const int slot = FindSlot(clip);
    return isInitialized && slot >= 0 && overrideClips[slot].Get();
}

Ref<AnimationClip> ActorAnimControllerSetting::GetActiveClipInName(const std::string& clipName) const {
    for (const OverrideClipItem& item : overrideClipItems)
        if (item.clip && item.clip->name == clipName) return item.clip;
    return nullptr;
}

float ActorAnimControllerSetting::GetAnimationClipLength(const Ref<AnimationClip>& animationClip) {
    if (!animationClip) return 0;
    TryInitialize();
    const int slot = FindSlot(animationClip);
    return slot < 0 ? animationClip->length : overrideClipItems[slot].length;
}

void ActorAnimControllerSetting::SetLoadPriority(LoadPriority newLoadPriority) {
    for (AssetLoan<AnimationClip>& clip : overrideClips) clip.RaisePriority(newLoadPriority);
    loadPriority = newLoadPriority;
}

}    // namespace client
