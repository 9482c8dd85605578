#include "scene/optimize/SceneSkybox.h"

#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"

namespace client {

void SceneSkybox::Initialize(const SkyboxData& skyboxData) {
    if (!SystemInfos::s_isAssetBundle || !skyboxData.backgroundDome) return;
    isInitialized = true;
    backgroundDome = skyboxData.backgroundDome;
    Add(loadAssetList, TexturePools::Instance().Borrow(skyboxData.textureGuidStrId, fullPriority));
    Add(loadLodAssetList, TexturePools::Instance().Borrow(skyboxData.textureGuidStrIdLod, smallPriority));
    Add(loadLodAssetList, MeshPools::Instance().Borrow(skyboxData.meshGuidStrId, smallPriority));
}

void SceneSkybox::OnDestroy() {
    isInitialized = false;
    Release();
}

void SceneSkybox::LoadSkyboxAsset(const std::string& engineSceneBundleName, bool isUseLodPass, const CompleteCallback& complete) {
    if (!isInitialized) return complete(false);
    sceneName = engineSceneBundleName;
    SkyboxAssets::LoadSkyboxAsset(isUseLodPass, complete);
}

void SceneSkybox::ChangeMesh(const Ref<Mesh>& mesh) {
    if (backgroundDome) backgroundDome->ChangeMesh(mesh);
}

void SceneSkybox::ChangeTexture(const Ref<Texture>& texture) {
    if (backgroundDome) backgroundDome->ChangeTexture(texture);
}

}    // namespace client
