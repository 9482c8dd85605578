/*
 * Keeps at most one effect on loan for the object, and replaces it whenever names, visibility or
 * enabling change. Enabling goes through `UpdateAttachObj`, which waits for `delayTime`, and then
 * `DoUpdateAttachObj`, which gives back the old effect and borrows the next. A change of names
 * skips the delay. The flags `isDisabled`, `isDisableEffect` and `isForceRenderingOff` are
 * independent, and each of them alone prevents a request.
 */
#include "assets/pools/attach/SceneObjectAttach.h"

#include "assets/delivery/tables/StringPool.h"
#include "core/host/SystemInfos.h"
#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "engine/base/Text.h"
#include "engine/content/TreeReader.h"
#include "engine/object/Describe.h"
#include "render/kernel/SRPScheduler.h"
#include "render/optimize/SRPEffect.h"

namespace client {

void SceneObjectAttach::Describe() {
    Description<SceneObjectAttach>("Game.SceneObjectAttach")
        .Base<Component>()
        .Stored("bundleNameStrId", &SceneObjectAttach::bundleNameStrId)
        .Stored("assetNameStrId", &SceneObjectAttach::assetNameStrId)
        .Stored("delayTime", &SceneObjectAttach::delayTime)
        .Stored("hideInWx", &SceneObjectAttach::hideInWx)
        .Stored("isAutoEnable", &SceneObjectAttach::isAutoEnable)
        .Property("BundleName", &SceneObjectAttach::GetBundleName, &SceneObjectAttach::SetBundleName)
        .Property("AssetName", &SceneObjectAttach::GetAssetName, &SceneObjectAttach::SetAssetName)
        .Method("ChangeAsset", &SceneObjectAttach::ChangeAsset)
        .Method("OnLoadComplete", &SceneObjectAttach::OnLoadComplete)
        .Method("SetIsDisableEffect", &SceneObjectAttach::SetIsDisableEffect)
        .Method("SetIsSceneOptimize", &SceneObjectAttach::SetIsSceneOptimize, -1);
}

/// Reads the names from the template's string ids, once. Names set by scripts afterwards are kept.
void SceneObjectAttach::ReadNames() {
    // Both ids must be positive. Otherwise nothing is marked as read, and the names stay as
    // scripts set them.
    if (isDataReaded || !SystemInfos::s_isAssetBundle || bundleNameStrId <= 0 || assetNameStrId <= 0) return;
    isDataReaded = true;
    bundleName = StringPool::GetString(bundleNameStrId);
    assetName = StringPool::GetString(assetNameStrId);
}

const std::string& SceneObjectAttach::GetBundleName() {
    ReadNames();
    return bundleName;
}
void SceneObjectAttach::SetBundleName(const std::string& name) {
    // Reading first matters: otherwise the first getter call afterwards would replace the new name
    // with the template's.
    ReadNames();
    bundleName = name;
}
const std::string& SceneObjectAttach::GetAssetName() {
    ReadNames();
    return assetName;
}
void SceneObjectAttach::SetAssetName(const std::string& name) {
    ReadNames();
    assetName = name;
}

void SceneObjectAttach::OnEnabled() {
    if (!isAutoEnable) return;
    UpdateAttachObj();
    isDisabled = false;
}

void SceneObjectAttach::OnDisabled() {
    Release(true);
    isForceRenderingOff = false;
    isDisabled = true;
}

void SceneObjectAttach::StartLoad() {
    // `isDisabled` stays true while `OnEnabled` returns early, so it also means "not started yet".
    // If the object is inactive now, setting `isAutoEnable` lets the next `OnEnabled` load the
    // effect.
    if (!isDisabled) return;
    isAutoEnable = true;
    if (IsActiveAndEnabled()) OnEnabled();
}

void SceneObjectAttach::SetIsDisableEffect(bool newIsDisableEffect) {
    isDisableEffect = newIsDisableEffect;
    if (isDisableEffect)
        Release(false);
    else
        UpdateAttachObj();
}

void SceneObjectAttach::SetIsSceneOptimize(bool newIsDisableEffect, int newEffectOverrideQualityLevel) {
    effectOverrideQualityLevel = newEffectOverrideQualityLevel;
    SetIsDisableEffect(newIsDisableEffect);
}

void SceneObjectAttach::SetIsForceRenderingOff(bool newIsForceRenderingOff) {
    // Acts only on a real change, because each update gives back the current effect and requests a
    // new one.
    if (std::exchange(isForceRenderingOff, newIsForceRenderingOff) != newIsForceRenderingOff) DoUpdateAttachObj();
}

void SceneObjectAttach::OnLoadComplete(SceneObject* effect) const {
    SRPEffect* root = effect ? effect->GetComponent<SRPEffect>() : nullptr;
    if (root) root->SetOverrideQualityLevel(effectOverrideQualityLevel);
}

void SceneObjectAttach::ChangeAsset(int bundleNameId, int assetNameId, const SceneObjects::CompleteCallback& complete) {
    const std::string newBundleName = StringPool::IdToLuaString(bundleNameId);
    const std::string newAssetName = StringPool::IdToLuaString(assetNameId);
    // `GetBundleName` has read both template names by now, so the assignments below are not
    // overwritten later.
    if (newBundleName == GetBundleName() && newAssetName == GetAssetName()) return;
    bundleName = newBundleName;
    assetName = newAssetName;
    if (bundleName.empty() || assetName.empty()) return Release(false);
    callback = complete;
    DoUpdateAttachObj();
}

void SceneObjectAttach::UpdateAttachObj() {
    const bool isHidden = hideInWx && (WebGLChannelAgent::IsWeixin() || WebGLDevice::IsMobileWeb());
    if (isDisableEffect || isHidden) return;
    // The component can be destroyed during the delay, hence the check of `self`. It can also be
    // disabled meanwhile, which `DoUpdateAttachObj` checks when it runs.
    const auto update = [self = Ref<SceneObjectAttach>(this)] {
        if (self) self->DoUpdateAttachObj();
    };
    SRPScheduler::Instance().Delay(update, delayTime);
}

/// Releases the current effect and requests the new one.
void SceneObjectAttach::DoUpdateAttachObj() {
    // Runs before the conditions, so that a call with a blocking flag set or an empty name still
    // removes the effect.
    Release(false);
    if (isDisabled || isDisableEffect || isForceRenderingOff || GetBundleName().empty() || GetAssetName().empty()) return;
    // The suffix is compared after lowering the case, so a name that already has it in capitals
    // does not get it twice.
    std::string asset = ToLower(assetName);
    if (!asset.ends_with(templateSuffix)) asset += templateSuffix;
    const auto onAnswer = [self = Ref<SceneObjectAttach>(this)](int id, SceneObject* instance) {
        if (!self) return;
        self->attachLoaded = instance != nullptr;
        self->effectCount += self->attachLoaded;
        // Taking the callback out before the call means that it runs once, even if the loan
        // answers again after a retry. It also lets the callback itself call `ChangeAsset` with a
        // new one.
        if (const auto complete = std::exchange(self->callback, nullptr)) complete(id, instance);
    };
    effect = InstanceLoan(ToLower(bundleName), asset, GetTransform(), onAnswer);
}

void SceneObjectAttach::Release(bool isDelayDestroy) {
    attachLoaded = false;
    effect.Release(isDelayDestroy);
}

}    // namespace client
