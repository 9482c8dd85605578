#pragma once

#include <string>

#include "assets/pools/InstanceLoan.h"

namespace client {

/// While enabled, shows an effect as a child of its object. The effect is a copy of a template, created by `SceneObjects`. After
/// a failure it is requested again, see `InstanceLoan`.
class SceneObjectAttach final : public Component {
public:
    static void Describe();

    // String ids of the effect's template.
    std::int32_t bundleNameStrId = 0, assetNameStrId = 0;
    float delayTime = 0;         // seconds
    bool hideInWx = false;       // don't show it on the WeChat host and on mobile web pages
    bool isAutoEnable = true;    // if false, loading starts with `StartLoad`

    void StartLoad();
    /// Shows another effect. `complete` gets the id and the copy, or 0 and null if the first attempt fails; it is not called if
    /// these names are already set. Two empty names remove the effect.
    void ChangeAsset(int bundleNameId, int assetNameId, const SceneObjects::CompleteCallback& complete);
    /// Whether the effect is there.
    bool AttachIsLoaded() const { return attachLoaded; }
    /// How many copies it has shown so far. Each is a new one, or a reused one with other settings.
    int CountEffects() const { return effectCount; }

    void SetIsDisableEffect(bool newIsDisableEffect);
    void SetIsSceneOptimize(bool newIsDisableEffect, int newEffectOverrideQualityLevel = -1);
    bool IsSceneOptimize() const { return isDisableEffect; }
    /// Removes the effect while its owner is hidden. Reset when the component is disabled.
    void SetIsForceRenderingOff(bool newIsForceRenderingOff);
    /// Call it with an effect received through `ChangeAsset`. Applies the quality level set by `SetIsSceneOptimize`.
    void OnLoadComplete(SceneObject* effect) const;

    const std::string& GetBundleName();
    void SetBundleName(const std::string& name);
    const std::string& GetAssetName();
    void SetAssetName(const std::string& name);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override { Release(true); }

private:
    void ReadNames();
    void UpdateAttachObj();
    void DoUpdateAttachObj();
    void Release(bool isDelayDestroy);

    std::string bundleName, assetName;
    bool isDataReaded = false;
    int effectOverrideQualityLevel = -1;
    bool isDisableEffect = false, isForceRenderingOff = false;
    bool isDisabled = true;
    InstanceLoan effect;
    bool attachLoaded = false;
    int effectCount = 0;
    SceneObjects::CompleteCallback callback;
};

}    // namespace client
