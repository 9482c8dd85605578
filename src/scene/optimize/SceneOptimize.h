#pragma once

#include <map>

#include "engine/graphics/volumes/Volume.h"
#include "engine/graphics/volumes/VolumeProfile.h"
#include "engine/object/Component.h"
#include "scene/optimize/ISceneOptimize.h"
#include "scene/optimize/SceneCullingEffects.h"
#include "scene/optimize/SceneCullingModels.h"
#include "scene/optimize/SceneLightmap.h"
#include "scene/optimize/SceneSkybox.h"

namespace client {

/// A component of the root object "Main" of a scene that is loaded as a whole. It does for that scene what `RScene` does for a
/// streamed map. The scene's objects are below "Models", "Waters", "Colliders" and "Effects". The lists of this component name
/// their meshes, materials and lightmaps, which are loaded later, and the distances from which they are visible.
class SceneOptimize final : public Component, public ISceneOptimize {
public:
    static void Describe();

    using CameraCullingDisType = RSceneCullingUtility::CullingDisType;

    // For each active object below "Models", "Waters" and "Colliders", followed by one entry for each of its renderers.
    std::vector<CameraCullingDisType> cullingDisTypes;
    // For each `MeshFilter` there, including inactive ones: see `GetCullingMeshFilters`.
    std::vector<std::int32_t> meshSizeTypes, meshIds;
    std::vector<std::int32_t> materialIds;    // 0: none
    SkyboxData skyboxData;
    std::vector<std::int32_t> lightmapGuidStrIds, lightmapGuidStrIdsLod;
    std::vector<CameraCullingDisType> effectCullingDisTypes;
    std::vector<Ref<Transform>> linkTransforms;    // for tools
    Ref<VolumeProfile> volumeProfile;              // for the main camera
    Vector3 shadowLightRotation;                   // degrees; added to the rotation of "Hero light" for projected shadows
    Vector3 sceneDriverPos;

    Vector3 GetSceneDriverPos() const override { return sceneDriverPos; }
    const std::string& GetEngineSceneBundleName() const override { return engineSceneBundleName; }
    void SetCenterPoint(Transform* newCenterPoint) override;
    void StartLoadEngineAssets(const std::string& newEngineSceneBundleName,
                               const Callback<void(bool)>& loadAllAssetsComplete) override;

    /// 0 shows everything. Takes effect when the centre moves.
    void SetCullingDistanceFactor(float factor);
    /// If culling is off, all objects are shown. This takes effect as the centre moves, or at once with `immediately`.
    void SetCullEnable(bool enable, bool immediately) { cullingModels.SetCullEnable(enable, immediately); }
    /// Loads the assets of objects that have come near; to be called once a frame.
    void OnPipelineMonitorRenderBegin() { cullingModels.UpdateAssetLoader(); }
    /// Releases all loaded assets and destroys the scene's objects. Also called when the component is destroyed.
    void DestroySceneData();

    // The objects that the lists of this component describe, in the order of these lists.
    void GetAllObjects(std::vector<SceneCullingModels::CullingItem>& cullingList) const;
    std::map<CameraCullingDisType, std::vector<Ref<Transform>>> GetFilterCullingObjects() const;
    void GetCullingMeshFilters(std::vector<Ref<MeshFilter>>& meshFilters) const;
    void GetAllEffects(std::vector<Ref<SceneObjectAttach>>& effectList) const;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    /// Sets the centre of the culling. If there is none, returns false and uses the main camera from the next call on.
    bool UpdateCenter();
    bool IsOverdue() const;
    void TrySetVolumeProfile();
    void OnBaseAssetLoaded(bool ok);

    SceneCullingModels cullingModels{*this};
    SceneCullingEffects cullingEffects;
    SceneSkybox sceneSkybox;
    SceneLightmap sceneLightmap;
    Ref<MaterialAttach> materialAttach;    // on the same object; may be null

    bool isInitialized = false;    // false after `DestroySceneData`
    bool isNeedSetVolumeProfile = true;
    Ref<Volume> cameraVolume;           // the volume that has got `volumeProfile`
    Ref<VolumeProfile> usualProfile;    // its profile before
    Ref<Transform> centerPoint;
    std::string engineSceneBundleName;
    Callback<void(bool)> loadComplete;
    int waitLoadAssetsCount = 0;
    bool isLoadAssetsError = false;
    float baseAssetsDeadline = 0;    // frame time
};

}    // namespace client
