#pragma once

#include "assets/pools/attach/SceneObjectAttach.h"
#include "scene/parts/RSceneCullingUtility.h"

namespace client {

/// Switches the effects of a whole scene on when they are near, and off when not.
class SceneCullingEffects final : public RSceneCullingUtility {
public:
    SceneCullingEffects() : RSceneCullingUtility(effectDistances) {}

    /// Those without a type stay off.
    void Initialize(std::vector<Ref<SceneObjectAttach>> effects, const std::vector<CullingDisType>& newCullingDisTypes);
    void Release();

    /// Says so when not every effect has a type.
    void CheckWarming(const std::string& engineSceneBundleName) const;
    void UpdateCull(int maxCheckCount);
    void Update() { UpdateCull(2); }

private:
    std::vector<Ref<SceneObjectAttach>> effectList;
    std::vector<CullingDisType> cullingDisTypes;
};

}    // namespace client
