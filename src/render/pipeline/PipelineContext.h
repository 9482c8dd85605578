#pragma once

#include <map>
#include <span>

#include "engine/graphics/drawing/RenderContext.h"
#include "render/settings/QevRenderPipelineAsset.h"

namespace client {

/// What the steps of the pipeline know about the frame and, from `CameraRenderBegin` on, about the current camera.
class PipelineContext {
public:
    PipelineContext() = default;
    explicit PipelineContext(const Ref<QevRenderPipelineAsset>& setting) : setting(setting) {}
    PipelineContext(const PipelineContext&) = delete;

    // The settings, copied from the asset at the start of each frame. All but `srpFeaturesSettings` are always set.
    Ref<QevRenderPipelineAsset> setting;
    Ref<PipelineResources> resources;
    Ref<SrpFeaturesProfile> srpFeaturesSettings;
    Ref<FeaturesSettings> featuresSetting;
    Ref<TerrainSetting> terrainSetting;
    Ref<ClusterSetting> clusterSetting;
    Ref<CullingSetting> cullingSetting;
    Ref<ModulesSetting> modulesSetting;
    Ref<LodSetting> lodSetting;
    Ref<PipelineOptimizeSetting> optimize;
    PipelineQualitySetting quality;
    PipelinePostProcessingSetting postProcessing;
    PipelineShadowSetting shadowSetting;
    PipelineAnalyzeSetting analyzeSetting;
    DepthMapOption depthMapOption = DepthMapOption::Auto;
    GPUDrivenFlag gpuDrivenFlag = GPUDrivenFlag::None;

    RenderContext* context = nullptr;    // of the frame

    Ref<Camera> camera;
    int cameraRenderIndex = -1;    // index of the camera in the frame
    CameraTag cameraTag = CameraTag::Untagged;
    bool isMainCamera = false, isEditModeCamera = false, isUIcamera = false, isUISceneCamera = false;

    CullingResults cullingResults;
    std::span<const VisibleLight> visibleLights;    // the lights in `cullingResults`
    int mainLightIndex = -1;                        // -1: none
    int additionalLightCount = 0;
    CameraCalcedFlag calcedFlag = CameraCalcedFlag::None;

    // What this camera and all later ones need, what only the later ones need, and what only this one needs.
    AttributeFlag camerasAttributeFlag = AttributeFlag::None;
    AttributeFlag nextCamerasAttributeFlag = AttributeFlag::None;
    AttributeFlag curCameraAtrributeFlag = AttributeFlag::None;

    // The latest depth pyramid and the matrix of its camera. `Cullings` keeps them for later frames.
    Ref<RenderTexture> lastHizMipmap;
    Matrix4 lastVpMatrix{1.0f};

    void AssemblySetting();
    void OnMonitorRenderBegin() { cameraRenderIndex = -1; }
    void OnCameraRenderBegin();
    void OnPipelineDispose();
    void SetCamera(Camera& newCamera);

    /// One material for each shader, owned by the context. Null for a null shader.
    Ref<Material> TryGetSharedMaterial(const Ref<Shader>& shader);

private:
    std::map<ObjectId, Ref<Material>> sharedMaterials;
};

}    // namespace client
