#pragma once

#include <map>

#include "engine/graphics/volumes/VolumeProfile.h"
#include "engine/object/Component.h"
#include "scene/optimize/ISceneOptimize.h"
#include "scene/optimize/SceneCullingEffects.h"
#include "scene/optimize/SceneCullingModels.h"
#include "scene/optimize/SceneLightmap.h"
#include "scene/optimize/SceneSkybox.h"

namespace client {

/// Stands at the root of a scene that is loaded whole, an object "Main", and does for it what `RScene` does for a streamed map.
/// The scene's files have its objects below "Models", "Waters", "Colliders" and "Effects". Its lists say what their meshes,
/// materials and lightmaps are, which come by and by, and how far each is seen.
class SceneOptimize final : public Component, public ISceneOptimize {
public:
    static void Describe();

    using CameraCullingDisType = RSceneCullingUtility::CullingDisType;

    // For each object below "Models", "Waters" and "Colliders" that is on, and behind it for each of its renderers.
    std::vector<CameraCullingDisType> cullingDisTypes;
    // For each `MeshFilter` there, those that are off included: see `GetCullingMeshFilters`.
    std::vector<std::int32_t> meshSizeTypes, meshIds;
    std::vector<std::int32_t> materialIds;    // 0: none
    SkyboxData skyboxData;
    std::vector<std::int32_t> lightmapGuidStrIds, lightmapGuidStrIdsLod;
    std::vector<CameraCullingDisType> effectCullingDisTypes;
    std::vector<Ref<Transform>> linkTransforms;    // for tools
    Ref<VolumeProfile> volumeProfile;              // of the main camera
    Vector3 shadowLightRotation;                   // degrees; turns the light "Hero light" where it casts projected shadows
    Vector3 sceneDriverPos;

    Vector3 GetSceneDriverPos() const override { return sceneDriverPos; }
    const std::string& GetEngineSceneBundleName() const override { return engineSceneBundleName; }
    void SetCenterPoint(Transform* newCenterPoint) override;
    void StartLoadEngineAssets(const std::string& newEngineSceneBundleName,
                               const Callback<void(bool)>& loadAllAssetsComplete) override;

    /// 0 shows everything. It counts from the next step of the centre on.
    void SetCullingDistanceFactor(float factor);
    /// Off: all objects are shown. It happens as the centre moves on, or at once with `immediately`.
    void SetCullEnable(bool enable, bool immediately) { cullingModels.SetCullEnable(enable, immediately); }
    /// Once a frame: what has come near is fetched.
    void OnPipelineMonitorRenderBegin() { cullingModels.UpdateAssetLoader(); }
    /// Gives back all that was fetched, and takes the objects out of the scene. It does so by itself when it is destroyed.
    void DestroySceneData();

    // What the lists stand for, in their order.
    void GetAllObjects(std::vector<SceneCullingModels::CullingItem>& cullingList) const;
    std::map<CameraCullingDisType, std::vector<Ref<Transform>>> GetFilterCullingObjects() const;
    void GetCullingMeshFilters(std::vector<Ref<MeshFilter>>& meshFilters) const;
    void GetAllEffects(std::vector<Ref<SceneObjectAttach>>& effectList) const;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    /// Where the scene is seen from now. False when nobody says so: the next time it is the main camera.
    bool UpdateCenter();
    bool IsOverdue() const;
    void TrySetVolumeProfile();
    void OnBaseAssetLoaded(bool ok);

    SceneCullingModels cullingModels{*this};
    SceneCullingEffects cullingEffects;
    SceneSkybox sceneSkybox;
    SceneLightmap sceneLightmap;
    Ref<MaterialAttach> materialAttach;    // beside it, if the scene has one

    bool isInitialized = false;    // until `DestroySceneData`
    bool isNeedSetVolumeProfile = true;
    Ref<Transform> centerPoint;
    std::string engineSceneBundleName;
    Callback<void(bool)> loadComplete;
    int waitLoadAssetsCount = 0;
    bool isLoadAssetsError = false;
    float baseAssetsDeadline = 0;    // frame time
};

}    // namespace client
