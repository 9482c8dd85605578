#pragma once

#include "assets/pools/attach/SceneObjectAttach.h"
#include "scene/parts/RSceneCullingUtility.h"

namespace client {

/// Enables those effects of a complete scene that are near, and disables the others.
class SceneCullingEffects final : public RSceneCullingUtility {
public:
    SceneCullingEffects() : RSceneCullingUtility(effectDistances) {}

    /// Effects without a type stay disabled.
    void Initialize(std::vector<Ref<SceneObjectAttach>> effects, const std::vector<CullingDisType>& newCullingDisTypes);
    void Release();

    /// Logs an error if not every effect has a type.
    void CheckWarming(const std::string& engineSceneBundleName) const;
    void UpdateCull(int maxCheckCount);
    void Update() { UpdateCull(2); }

private:
    std::vector<Ref<SceneObjectAttach>> effectList;
    std::vector<CullingDisType> cullingDisTypes;
};

}    // namespace client
