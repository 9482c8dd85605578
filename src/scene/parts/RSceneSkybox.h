#pragma once

#include "scene/parts/LowFirstAssets.h"
#include "scene/parts/RBackgroundDome.h"

namespace client {

/// Gives a map its sky: first the mesh with a small picture, then the full one.
class RSceneSkybox final : public LowFirstAssets {
public:
    void Initialize(const Ref<RSceneData>& newSceneData);
    void Release();
    void LoadSkyboxAsset(bool isUseLodPass, const CompleteCallback& complete);

private:
    void Apply(const Assets& assets) override { ApplySkyboxAssets(assets); }
    void OnFail(const SceneAsset& asset) override;
    void ApplySkyboxAssets(const Assets& assets);

    std::string sceneName;
    RBackgroundDome backgroundDome;
};

}    // namespace client
