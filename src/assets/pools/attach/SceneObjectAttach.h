#pragma once

#include <string>

#include "assets/pools/SceneObjects.h"

namespace client {

/// Shows an effect as a child of its object while it is enabled: a copy of a template, from `SceneObjects`.
class SceneObjectAttach final : public Component {
public:
    static void Describe();

    // Of the effect's template; numbers of texts.
    std::int32_t bundleNameStrId = 0, assetNameStrId = 0;
    float delayTime = 0;         // seconds
    bool hideInWx = false;       // not on the WeChat host and on mobile web pages
    bool isAutoEnable = true;    // otherwise it waits for `StartLoad`

    void StartLoad();
    /// `complete` gets the id of the copy and the copy, or 0 and nothing; it is never called when these names are in use already.
    /// Two empty names remove the effect.
    void ChangeAsset(int bundleNameId, int assetNameId, const SceneObjects::CompleteCallback& complete);
    /// The request has come to its end.
    bool AttachIsLoaded() const { return goItemId > 0 && attachLoaded; }

    void SetIsDisableEffect(bool newIsDisableEffect);
    void SetIsSceneOptimize(bool newIsDisableEffect, int newEffectOverrideQualityLevel = -1);
    bool IsSceneOptimize() const { return isDisableEffect; }
    /// For an owner that is hidden. It ends when the component is disabled.
    void SetIsForceRenderingOff(bool newIsForceRenderingOff);
    /// For whoever has got the effect through `ChangeAsset`: gives it the quality of `SetIsSceneOptimize`.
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
    int goItemId = 0;    // the request, or the copy that came of it
    bool attachLoaded = false;
    SceneObjects::CompleteCallback callback;
};

}    // namespace client
