#pragma once

#include "assets/pools/InstanceLoan.h"
#include "scene/RSceneNodeTree.h"
#include "scene/parts/RSceneCullingUtility.h"

namespace client {

/// Loads the effects of a map when the player is near, and releases them when the player leaves.
class RSceneEffects final : public RSceneCullingUtility {
public:
    RSceneEffects() : RSceneCullingUtility(effectDistances) {}

    void Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree);
    void Release();

    void UpdateCull(int maxCheckCount);
    void Update() { UpdateCull(2); }

private:
    struct EffectItem {
        void SetActive(bool isNowActive);

        Ref<Transform> transform;
        std::string abName, assetName;
        CullingDisType cullingDisType = CullingDisType::CullNone;
        bool isActive = false;
        InstanceLoan effect;
        Vector3 position;    // position of its node when the map was built
    };
    std::vector<EffectItem> effectList;
};

}    // namespace client
