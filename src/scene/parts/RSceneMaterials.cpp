#include "scene/parts/RSceneMaterials.h"

#include <algorithm>

#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/typed/TypedPools.h"
#include "render/settings/PipelineTypes.h"

namespace client {

void RSceneMaterials::Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree) {
    const auto& nodes = nodeTree.GetRendererNodes();
    rendererMaterials.reserve(nodes.size());
    for (std::size_t i = 0; i < nodes.size(); ++i) AddRenderer(sceneData->renderers[i].materialId, nodes[i]->meshRenderer);
    FinishRenderers(sceneData->sceneName);
}

RSceneMaterials::MaterialItem& RSceneMaterials::AddMaterial(int materialId) {
    const auto [place, isNew] = materialItems.try_emplace(materialId);
    MaterialItem& item = place->second;
    if (isNew && materialId != 0) item.material = MaterialDatas::GetSharedMaterial(materialId);
    if (isNew && item.material) sharedMaterialDic.emplace(materialId, item.material);
    return item;
}

void RSceneMaterials::AddRenderer(int materialId, const Ref<MeshRenderer>& renderer) {
    MaterialItem& item = AddMaterial(materialId);
    rendererMaterials.push_back(item.material ? &item : nullptr);
    if (renderer) renderer->SetMaterial(item.material);
}

void RSceneMaterials::FinishRenderers(const std::string& newSceneName) {
    sceneName = newSceneName;
    materialAttach.Initialize(sharedMaterialDic);
}

void RSceneMaterials::StartLoadMaterial(bool isUseLodPass, const CompleteCallback& complete) {
    isStartLoad = true;
    if (!isUseLodPass && lodLoadState != LoadState::LoadSucc)
        return Log::Error("[{0}] LoadMaterials失败，清晰图必须在LOD加载完成后才能启动", label);
    isUseLod = isUseLodPass;
    if (!isUseLod) return complete(true);    // no caller waits for the full textures
    loadCompleteCallback = complete;
    if (lodLoadState == LoadState::None) lodLoadState = LoadState::WaitLoad;
    if (IsKnownToDatabase()) return UpdateLod();
    Log::Error("[SceneMaterialLoader] 资源需要重新提取, 否则将影响渲染效果! {0}", sceneName);
    FinishLod(false);
}

void RSceneMaterials::Update() {
    if (!isStartLoad) return;
    if (isUseLod) return UpdateLod();
    UpdateFull(true);
    UpdateFull(false);
}

// ---- Small textures

/// If a texture is unknown, the small textures may belong to another version, so none of them is used.
bool RSceneMaterials::IsKnownToDatabase() const {
    std::string abName, assetName;
    for (const MaterialAttach::MaterialItem& item : materialAttach.GetMaterials())
        for (const MaterialAttach::PropertyItem& texture : *item.properties) {
            if (!WebGLDatabase::GuidToPath(texture.assetGuidStrId, abName, assetName)) return false;
            if (texture.assetGuidStrIdLod1 > 0 && !WebGLDatabase::GuidToPath(texture.assetGuidStrIdLod1, abName, assetName))
                return false;
        }
    return true;
}

/// Empty unless all textures of the material have a small version.
std::vector<std::pair<std::string, std::string>> RSceneMaterials::FindLodTextures(const MaterialAttach::MaterialItem& item) {
    constexpr const char* lodBundle = "env_textures_lod1";
    std::vector<std::pair<std::string, std::string>> textures;
    std::string abName, assetName;
    for (const MaterialAttach::PropertyItem& texture : *item.properties) {
        if (texture.assetGuidStrIdLod1 <= 0 || !WebGLDatabase::GuidToPath(texture.assetGuidStrIdLod1, abName, assetName) ||
            abName.find(lodBundle) == abName.npos)
            return {};
        textures.emplace_back(abName, assetName);
    }
    return textures;
}

void RSceneMaterials::StartLod() {
    lodLoadState = LoadState::Loading;
    materialAttach.SetLoadPriority(LoadPriority::WxSync);
    for (const MaterialAttach::MaterialItem& item : materialAttach.GetMaterials()) {
        auto textures = FindLodTextures(item);
        if (textures.empty()) continue;
        wailLoadLodMaterialList.push_back({item.material, std::move(textures)});
        materialAttach.EnableMaterial(item.material, MaterialAttach::Scene, true);
    }
}

bool RSceneMaterials::LodMaterial::HasFailed() const {
    return std::any_of(textures.begin(), textures.end(), [](const auto& texture) {
        return TexturePools::Instance().IsLoadTextureFail(texture.first, texture.second);
    });
}

void RSceneMaterials::UpdateLod() {
    if (lodLoadState == LoadState::WaitLoad) StartLod();
    if (lodLoadState == LoadState::LoadSucc && loadCompleteCallback)    // loaded by an earlier call
        return std::exchange(loadCompleteCallback, nullptr)(true);
    if (lodLoadState != LoadState::Loading) return;
    bool isComplete = true;
    for (const LodMaterial& item : wailLoadLodMaterialList) {
        if (materialAttach.IsMaterialCanRendering(item.material)) continue;
        isComplete = false;
        if (!item.HasFailed()) return;
    }
    FinishLod(isComplete);
}

void RSceneMaterials::EndWait() {
    if (lodLoadState == LoadState::WaitLoad || lodLoadState == LoadState::Loading) FinishLod(false);
}

void RSceneMaterials::FinishLod(bool ok) {
    lodLoadState = LoadState::LoadSucc;
    wailLoadLodMaterialList.clear();
    for (CullingRenderItem* renderer : std::exchange(waitingRenderers, {}))
        if (renderer->isActive) renderer->SetIsMaterialCanRendering(true);
    std::exchange(loadCompleteCallback, nullptr)(ok);
}

// ---- Full textures

void RSceneMaterials::UpdateFull(bool isOnlyHighPriority) {
    std::erase_if(waitLoadMaterialList, [&](MaterialItem* item) {
        if (isOnlyHighPriority && !item->highPriority) return false;
        item->isListed = false;
        if (item->loadState != LoadState::WaitLoad) return true;
        item->loadState = LoadState::LoadSucc;
        materialAttach.SetLoadPriority(LoadPriority::High);
        materialAttach.SetMemoryTag(MemoryTag::SceneTexture);
        materialAttach.DisableMaterial(item->material, MaterialAttach::Scene);
        materialAttach.EnableMaterial(item->material, MaterialAttach::Scene, false);
        return true;
    });
}

void RSceneMaterials::TryLoadMaterial(CullingRenderItem& renderer) {
    MaterialItem* item = rendererMaterials[renderer.index];
    if (!item || !item->material) return;
    if (lodLoadState == LoadState::LoadSucc)
        renderer.SetIsMaterialCanRendering(true);
    else
        waitingRenderers.push_back(&renderer);
    if (item->loadState == LoadState::LoadSucc) return;
    if (renderer.renderer->renderingLayers & static_cast<std::uint32_t>(RenderingLayerMask::HighPriorityLoad))
        item->highPriority = true;
    item->loadState = LoadState::WaitLoad;
    ++item->waitCount;
    if (!std::exchange(item->isListed, true)) waitLoadMaterialList.push_back(item);
}

void RSceneMaterials::TryCancelLoadMaterial(CullingRenderItem& renderer) {
    MaterialItem* item = rendererMaterials[renderer.index];
    if (!item || item->loadState != LoadState::WaitLoad) return;
    if (--item->waitCount == 0) item->loadState = LoadState::LoadBeCancel;
}

void RSceneMaterials::Release() {
    loadCompleteCallback = nullptr;
    isStartLoad = isUseLod = false;
    lodLoadState = LoadState::None;
    waitLoadMaterialList.clear();
    wailLoadLodMaterialList.clear();
    waitingRenderers.clear();
    rendererMaterials.clear();
    materialItems.clear();
    materialAttach.Release();
    for (const auto& [id, material] : sharedMaterialDic) MaterialDatas::ReleaseSharedMaterial(id);
    sharedMaterialDic.clear();
}

}    // namespace client
