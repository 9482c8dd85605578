#pragma once

#include "render/features/environment/BackgroundDome.h"
#include "scene/light/SkyboxAssets.h"

namespace client {

/// The sky of a complete scene: a dome, and the string pool numbers of the guids of its assets.
struct SkyboxData {
    Ref<BackgroundDome> backgroundDome;    // null: the scene has no such sky
    std::int32_t meshGuidStrId = 0, textureGuidStrId = 0, textureGuidStrIdLod = 0;
};

/// Loads the mesh and the texture for the sky dome of a complete scene.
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
