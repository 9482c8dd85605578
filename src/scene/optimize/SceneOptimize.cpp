#include "scene/optimize/SceneOptimize.h"

#include "core/host/SystemInfos.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/schedule/SRPTime.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLProfiles.h"
#include "render/pipeline/Cameras.h"
#include "scene/optimize/CullingClasses.h"
#include "scene/optimize/SceneBatchRenderer.h"

namespace client {
namespace {

constexpr const char* modelRoots[] = {"Models", "Waters", "Colliders"};

bool CalcIsRenererValid(const Renderer& renderer) { return renderer.IsEnabled() && renderer.owner.IsActive(); }

/// The object's position for culling by distance.
Vector3 PlaceOf(const SceneObject& object) {
    const auto* batch = object.GetComponent<SceneBatchRenderer>();
    return batch ? batch->centerPosition : object.GetTransform().GetPosition();
}

Vector3 SizeOf(const SceneObject& object, const std::vector<Renderer*>& renderers) {
    if (renderers.empty()) return {};
    if (renderers.size() == 1) return renderers.front()->GetBounds().Size();
    Bounds bounds{object.GetTransform().GetPosition(), {}};
    for (Renderer* renderer : renderers) bounds.Include(renderer->GetBounds());
    return bounds.Size();
}

}    // namespace

void SceneOptimize::Describe() {
    using Type = CameraCullingDisType;
    DescribeEnum<Type>("SceneOptimize.CameraCullingDisType", {{"Cull30", Type::Cull30},
                                                              {"Cull50", Type::Cull50},
                                                              {"Cull70", Type::Cull70},
                                                              {"Cull90", Type::Cull90},
                                                              {"Cull120", Type::Cull120},
                                                              {"Cull150", Type::Cull150},
                                                              {"Cull180", Type::Cull180},
                                                              {"Cull220", Type::Cull220},
                                                              {"Cull260", Type::Cull260},
                                                              {"Cull300", Type::Cull300},
                                                              {"CullNone", Type::CullNone},
                                                              {"MAX", Type::MAX}});
    Description<SkyboxData>("SceneOptimize.SkyboxData")
        .Stored("backgroundDome", &SkyboxData::backgroundDome)
        .Stored("meshGuidStrId", &SkyboxData::meshGuidStrId)
        .Stored("textureGuidStrId", &SkyboxData::textureGuidStrId)
        .Stored("textureGuidStrIdLod", &SkyboxData::textureGuidStrIdLod);
    Description<SceneOptimize>("SceneOptimize")
        .Base<Component>()
        .OnePerObject()
        .Stored("cullingDisTypes", &SceneOptimize::cullingDisTypes)
        .Stored("meshSizeTypes", &SceneOptimize::meshSizeTypes)
        .Stored("meshIds", &SceneOptimize::meshIds)
        .Stored("materialIds", &SceneOptimize::materialIds)
        .Stored("skyboxData", &SceneOptimize::skyboxData)
        .Stored("lightmapGuidStrIds", &SceneOptimize::lightmapGuidStrIds)
        .Stored("lightmapGuidStrIdsLod", &SceneOptimize::lightmapGuidStrIdsLod)
        .Stored("effectCullingDisTypes", &SceneOptimize::effectCullingDisTypes)
        .Stored("linkTransforms", &SceneOptimize::linkTransforms)
        .Stored("volumeProfile", &SceneOptimize::volumeProfile)
        .Stored("shadowLightRotation", &SceneOptimize::shadowLightRotation)
        .Stored("sceneDriverPos", &SceneOptimize::sceneDriverPos);
}

// Start and end

void SceneOptimize::OnCreated() {
    if (owner.name != "Main") return Log::Error("请将SceneOptimize脚本挂在Main节点上，当前节点名称：{0}", owner.name);
    isInitialized = true;
    materialAttach = owner.GetComponent<MaterialAttach>();
    if (materialAttach) materialAttach->CreateSharedMaterials();
    cullingModels.Initialize();
    if (SystemInfos::s_isAssetBundle) {
        std::vector<Ref<SceneObjectAttach>> effects;
        GetAllEffects(effects);
        cullingEffects.Initialize(std::move(effects), effectCullingDisTypes);
    }
    sceneSkybox.Initialize(skyboxData);
    sceneLightmap.Initialize(lightmapGuidStrIds, lightmapGuidStrIdsLod);
}

void SceneOptimize::DestroySceneData() {
    if (!std::exchange(isInitialized, false)) return;
    waitLoadAssetsCount = 0;
    loadComplete = {};
    if (cameraVolume && cameraVolume->profile == volumeProfile) cameraVolume->profile = usualProfile;
    cullingModels.Release();
    cullingEffects.Release();
    sceneSkybox.OnDestroy();
    sceneLightmap.OnDestroy();
}

void SceneOptimize::OnDestroyed() {
    DestroySceneData();
    if (materialAttach) materialAttach->ReleaseMaterials();
}

void SceneOptimize::OnFrame() {
    if (!isInitialized) return;
    if (IsOverdue()) sceneLightmap.EndWait();
    if (IsOverdue()) cullingModels.sceneMeshLoader.EndWait();
    if (IsOverdue()) cullingModels.sceneMaterialLoader.EndWait();
    if (IsOverdue()) sceneSkybox.EndWait();
    TrySetVolumeProfile();
    if (UpdateCenter()) {
        cullingModels.Update();
        cullingEffects.Update();
    }
    sceneSkybox.Update();
    sceneLightmap.Update();
    if (SystemInfos::s_isAssetBundle) OnPipelineMonitorRenderBegin();    // otherwise `SceneOptimizeMgr` calls it
}

void SceneOptimize::TrySetVolumeProfile() {
    if (!volumeProfile || !isNeedSetVolumeProfile) return;    // without a profile the camera keeps its own
    Camera* camera = Cameras::mainCamera();
    if (!camera) return;
    isNeedSetVolumeProfile = false;
    cameraVolume = camera->owner.GetOrAddComponent<Volume>();
    usualProfile = std::exchange(cameraVolume->profile, volumeProfile);
}

// Centre of the culling

void SceneOptimize::SetCenterPoint(Transform* newCenterPoint) {
    centerPoint = newCenterPoint;
    WebGLProfiles::OnSceneFocusTransformChange(newCenterPoint);
}

void SceneOptimize::SetCullingDistanceFactor(float factor) {
    cullingModels.SetCullingDistanceFactor(factor);
    cullingEffects.SetCullingDistanceFactor(factor);
}

bool SceneOptimize::UpdateCenter() {
    if (!centerPoint) {
        if (Camera* camera = Cameras::mainCamera()) centerPoint = &camera->GetTransform();
        return false;
    }
    const Vector3 center = centerPoint->GetPosition();
    cullingModels.SetCenterPosition(center);
    cullingEffects.SetCenterPosition(center);
    return true;
}

// Loading

void SceneOptimize::StartLoadEngineAssets(const std::string& newEngineSceneBundleName,
                                          const Callback<void(bool)>& loadAllAssetsComplete) {
    if (!isInitialized) return loadAllAssetsComplete(false);
    loadComplete += loadAllAssetsComplete;
    if (waitLoadAssetsCount > 0) return;    // the callback is called at the end of the current load
    engineSceneBundleName = newEngineSceneBundleName;
    isLoadAssetsError = false;
    waitLoadAssetsCount = 4;
    baseAssetsDeadline = SRPTime::GetFrameTime() + WebGLPlatSetting::Get().sceneAssetsTimeout;
    const Callback<void(bool)> loaded = [this](bool ok) { OnBaseAssetLoaded(ok); };
    cullingModels.CreateLoaders(engineSceneBundleName, materialAttach);
    cullingModels.StartLoadMesh(loaded);
    cullingModels.StartLoadMaterial(true, loaded);
    cullingModels.HideAll();
    if (UpdateCenter()) cullingModels.UpdateCull(99999);
    cullingModels.UpdateAssetLoader();
    sceneSkybox.LoadSkyboxAsset(engineSceneBundleName, true, loaded);
    sceneLightmap.LoadLightmaps(engineSceneBundleName, true, loaded);
    cullingEffects.CheckWarming(engineSceneBundleName);
}

bool SceneOptimize::IsOverdue() const { return waitLoadAssetsCount > 0 && SRPTime::GetFrameTime() >= baseAssetsDeadline; }

void SceneOptimize::OnBaseAssetLoaded(bool ok) {
    if (!ok) isLoadAssetsError = true;
    if (--waitLoadAssetsCount > 0) return;
    cullingModels.StartLoadMaterial(false, {});
    sceneSkybox.LoadSkyboxAsset(engineSceneBundleName, false, {});
    sceneLightmap.LoadLightmaps(engineSceneBundleName, false, {});
    std::exchange(loadComplete, {})(!isLoadAssetsError);
}

// The objects that the lists refer to

void SceneOptimize::GetAllObjects(std::vector<SceneCullingModels::CullingItem>& cullingList) const {
    int next = 0;
    const auto typeOf = [&](const SceneObject& object, const auto& getSize) {
        if (!SystemInfos::s_isAssetBundle) return CullingClasses::CalcCullDistanceInEditor(object, getSize());
        const auto index = static_cast<std::size_t>(next++);
        if (index < cullingDisTypes.size()) return cullingDisTypes[index];
        if (!cullingDisTypes.empty())
            Log::Error("[SceneOptimize] CalcCullDistance失败, {0}  {1} {2}", object.name, index, cullingDisTypes.size());
        return CameraCullingDisType::CullNone;
    };
    for (const char* name : modelRoots) {
        const SceneObject* root = owner.Find(name);
        if (!root) continue;
        for (SceneObject* child : root->GetChildren()) {
            if (!child->IsActive()) continue;
            std::vector<Renderer*> renderers = child->GetComponentsInChildren<Renderer>();
            std::erase_if(renderers, [](const Renderer* renderer) { return !CalcIsRenererValid(*renderer); });
            SceneCullingModels::CullingItem& item = cullingList.emplace_back();
            item.transform = &child->GetTransform();
            item.cullingDisType = typeOf(*child, [&] { return SizeOf(*child, renderers); });
            item.postion = PlaceOf(*child);
            for (Renderer* renderer : renderers) {
                CullingRenderItem& part = item.cullingRenderers.emplace_back();
                part.renderer = renderer;
                part.index = -1;
                part.cullingDisType = typeOf(renderer->owner, [&] { return renderer->GetBounds().Size(); });
                part.postion = PlaceOf(renderer->owner);
                part.isMaterialCanRendering = !renderer->GetMaterial();
            }
        }
    }
}

std::map<SceneOptimize::CameraCullingDisType, std::vector<Ref<Transform>>> SceneOptimize::GetFilterCullingObjects() const {
    std::vector<SceneCullingModels::CullingItem> cullingList;
    GetAllObjects(cullingList);
    std::map<CameraCullingDisType, std::vector<Ref<Transform>>> objects;
    for (const SceneCullingModels::CullingItem& item : cullingList) objects[item.cullingDisType].push_back(item.transform);
    return objects;
}

void SceneOptimize::GetCullingMeshFilters(std::vector<Ref<MeshFilter>>& meshFilters) const {
    for (const char* name : modelRoots)
        if (SceneObject* root = owner.Find(name))
            for (MeshFilter* filter : root->GetComponentsInChildren<MeshFilter>(true)) meshFilters.emplace_back(filter);
}

void SceneOptimize::GetAllEffects(std::vector<Ref<SceneObjectAttach>>& effectList) const {
    if (SceneObject* root = owner.Find("Effects"))
        for (SceneObjectAttach* effect : root->GetComponentsInChildren<SceneObjectAttach>(true)) effectList.emplace_back(effect);
}

}    // namespace client
