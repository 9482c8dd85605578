#pragma once

#include "render/features/environment/BackgroundDome.h"
#include "scene/light/SkyboxAssets.h"

namespace client {

/// The sky of a whole scene: what its dome shows, by number of the guids' texts.
struct SkyboxData {
    Ref<BackgroundDome> backgroundDome;    // none: the scene has no such sky
    std::int32_t meshGuidStrId = 0, textureGuidStrId = 0, textureGuidStrIdLod = 0;
};

/// Gives the dome of a whole scene its mesh and its picture.
class SceneSkybox final : public SkyboxAssets {
public:
    void Initialize(const SkyboxData& skyboxData);
    void OnDestroy();
    void LoadSkyboxAsset(const std::string& engineSceneBundleName, bool isUseLodPass, const CompleteCallback& complete);

private:
    void ChangeMesh(const Ref<Mesh>& mesh) override;
    void ChangeTexture(const Ref<Texture>& texture) override;

    bool isInitialized = false;
    Ref<BackgroundDome> backgroundDome;
};

}    // namespace client
