#pragma once

#include "engine/graphics/drawing/RenderPipeline.h"
#include "render/features/FeaturesSettings.h"
#include "render/features/SrpFeaturesProfile.h"
#include "render/optimize/culling/CullingSetting.h"
#include "render/optimize/instancing/ModulesSetting.h"
#include "render/pipeline/BaseConfiguredRender.h"
#include "render/settings/PipelineResources.h"
#include "render/settings/PipelineSettings.h"
#include "render/settings/SceneSettings.h"

namespace client {

/// All settings of the client's own pipeline. There is one asset for each quality level and kind of host.
///     RenderPipelineAsset::SetActive(asset);    // the next frame is drawn with it
class QevRenderPipelineAsset final : public RenderPipelineAsset {
public:
    static void Describe();
    QevRenderPipelineAsset() { FillGaps(); }

    Ref<PipelineResources> builtinResources;
    Ref<BasePipelineResources> userResources;
    Ref<SrpFeaturesProfile> srpFeaturesSetting;
    Ref<FeaturesSettings> featuresSetting;
    Ref<TerrainSetting> terrainSetting;
    Ref<ClusterSetting> clusterSetting;
    Ref<CullingSetting> cullingSetting;
    Ref<ModulesSetting> modulesSetting;
    Ref<LodSetting> lodSetting;
    Ref<PipelineOptimizeSetting> optimizeSetting;
    GPUDrivenFlag gpuDrivenFlag = GPUDrivenFlag::None;
    bool useSRPBatch = true;
    DepthMapOption depthmap = DepthMapOption::Auto;
    PipelineShadowSetting shadow;
    PipelinePostProcessingSetting postProcessing;
    PipelineQualitySetting quality;
    PipelineAnalyzeSetting analyzeSetting;
    std::vector<Ref<BaseConfiguredRender>> renderFeatures;
    bool isDirty = true;                 // the features must be registered again
    bool enableLimitFrameRate = true;    // for the main camera's bloom
    float resetFrameTime = 0.1f;

    std::unique_ptr<RenderPipeline> CreatePipeline() override;
    /// Call it after a change. Everything that was built from these settings is then built again.
    void MarkDirty();
    /// Copies the settings into the context for a frame.
    void GetSetting(PipelineContext& context);

    Ref<Material> defaultMaterial();
    Ref<Material> defaultParticleMaterial();
    Ref<Material> defaultTerrainMaterial();
    Ref<Material> defaultUIMaterial();
    Ref<Shader> defaultShader();
    Ref<Shader> terrainDetailGrassShader();
    const std::vector<std::string>& renderingLayerMaskNames();    // always 32 names

    /// Removes the features of this asset until it is used again.
    void OnPipelineDispose();
    void OnLoaded() override { MarkDirty(); }
    void OnDestroyed() override;

private:
    void FillGaps();
    void TryAddConfigureFeatures();
    void RemoveConfiguredFeatures();

    std::vector<Ref<BaseConfiguredRender>> lastRenderFeautes;
};

}    // namespace client
