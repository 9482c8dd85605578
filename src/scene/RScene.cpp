#include "scene/RScene.h"

#include "assets/delivery/tables/StringPool.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/schedule/SRPTime.h"

namespace client {

void RScene::Initialize(const Ref<SceneObject>& root, const Ref<RSceneData>& newSceneData, const std::string& newSceneName) {
    ++build;
    isInitialized = true;
    sceneData = newSceneData;
    sceneName = newSceneName;
    environment.Initialize(sceneData);
    nodeTree.Initialize(root, sceneData);
    sceneLightmap.Initialize(sceneData);
    skybox.Initialize(sceneData);
    sceneMeshs.Initialize(sceneData, nodeTree);
    sceneMaterials.Initialize(sceneData, nodeTree);
    sceneEffects.Initialize(sceneData, nodeTree);
    reflectionProbes.Initialize(sceneData, nodeTree);
    sceneCulling.Initialize(sceneData, nodeTree, sceneMeshs, sceneMaterials);
    heightFog.Initialize(sceneData);
    shadowLightRotation = sceneData->GetVector(sceneData->shadowLightRotationId);
}

void RScene::Release() {
    if (!isInitialized) return;
    ++build;
    isInitialized = false;
    sceneData = nullptr;
    sceneName.clear();
    environment.Release();
    nodeTree.Release();
    sceneLightmap.Release();
    skybox.Release();
    sceneMeshs.Release();
    sceneMaterials.Release();
    sceneEffects.Release();
    reflectionProbes.Release();
    sceneCulling.Release();
    heightFog.Release();
    focusTransform = nullptr;
    waitLoadAssetsCount = 0;
    isLoadBaseAssetsFailed = false;
    baseAssetsComplete = {};
}

void RScene::RunSteps(std::initializer_list<void (*)(RScene&)> steps) {
    const unsigned begun = build;
    for (const auto step : steps) {
        step(*this);
        // A loaded asset may have caused the map to be shown, and a script may then have started the next map in this slot.
        if (build != begun) return;
    }
}

void RScene::Update() {
    if (!isInitialized) return;
    RunSteps({
        [](RScene& self) {
            if (self.waitLoadAssetsCount <= 0 || SRPTime::GetFrameTime() < self.baseAssetsDeadline) return;
            self.RunSteps({[](RScene& late) { late.sceneLightmap.EndWait(); }, [](RScene& late) { late.sceneMeshs.EndWait(); },
                           [](RScene& late) { late.sceneMaterials.EndWait(); }, [](RScene& late) { late.skybox.EndWait(); }});
        },
        [](RScene& self) {
            if (!self.focusTransform) return;
            const Vector3 center = self.focusTransform->GetTransform().GetPosition();
            self.sceneEffects.SetCenterPosition(center);
            self.sceneCulling.SetCenterPosition(center);
        },
        [](RScene& self) { self.sceneLightmap.Update(); },
        [](RScene& self) { self.skybox.Update(); },
        [](RScene& self) { self.sceneMeshs.Update(); },
        [](RScene& self) { self.sceneMaterials.Update(); },
        [](RScene& self) { self.sceneEffects.Update(); },
        [](RScene& self) { self.reflectionProbes.Update(); },
        [](RScene& self) { self.sceneCulling.Update(); },
    });
}

void RScene::StartLoadBaseAssets(const Callback<void(bool)>& complete) {
    baseAssetsComplete = complete;
    baseAssetsDeadline = SRPTime::GetFrameTime() + WebGLPlatSetting::Get().sceneAssetsTimeout;
    waitLoadAssetsCount = 4;
    RunSteps({
        [](RScene& self) { self.sceneLightmap.LoadLightmaps(true, self.CountBaseAsset()); },
        [](RScene& self) { self.sceneMeshs.StartLoadMesh(self.CountBaseAsset()); },
        [](RScene& self) { self.sceneMaterials.StartLoadMaterial(true, self.CountBaseAsset()); },
        [](RScene& self) { self.skybox.LoadSkyboxAsset(true, self.CountBaseAsset()); },
        [](RScene& self) {
            if (self.focusTransform) self.sceneCulling.SetCenterPosition(self.focusTransform->GetTransform().GetPosition());
            self.sceneCulling.StartCullingForLoad();
        },
        [](RScene& self) { self.sceneMeshs.Update(); },
        [](RScene& self) { self.sceneMaterials.Update(); },
    });
}

Callback<void(bool)> RScene::CountBaseAsset() {
    return [this, begun = build](bool ok) {
        if (build == begun) OnBaseAssetLoaded(ok);
    };
}

void RScene::OnBaseAssetLoaded(bool ok) {
    if (!ok) isLoadBaseAssetsFailed = true;
    if (--waitLoadAssetsCount > 0) return;
    const auto complete = std::exchange(baseAssetsComplete, {});
    LoadHdAssets();
    complete(!isLoadBaseAssetsFailed);
}

void RScene::LoadHdAssets() {
    sceneMaterials.StartLoadMaterial(false, {});
    skybox.LoadSkyboxAsset(false, {});
    sceneLightmap.LoadLightmaps(false, {});
}

void RScene::ApplySurroundings() {
    sceneLightmap.Reapply();
    skybox.Reapply();
}

TreeNode* RScene::GetLinkNode(const std::string& name) const {
    if (!sceneData) return nullptr;
    for (const RSceneData::LinkItem& link : sceneData->links)
        if (TreeNode* node = nodeTree.GetLinkNode(link.linkId); node && StringPool::GetString(link.nameStrId) == name)
            return node;
    return nullptr;
}

SceneObject* RScene::GetLinkTransform(const std::string& name) const {
    const TreeNode* node = GetLinkNode(name);
    return node ? node->sceneObject.Get() : nullptr;
}

void RScene::SetLinkTransformActive(const std::string& name, bool isActive) {
    RSceneNodeTree::SetNodeIsActive(GetLinkNode(name), isActive);
}

ReflectionProbe* RScene::GetReflectionProbe() const {
    const auto& nodes = nodeTree.GetRefelctionProbeNodes();
    return nodes.empty() ? nullptr : nodes.front()->reflectionProbe.Get();
}

void RScene::SetCullingDistanceFactor(float factor) {
    sceneCulling.SetCullingDistanceFactor(factor);
    sceneEffects.SetCullingDistanceFactor(factor);
}

}    // namespace client
