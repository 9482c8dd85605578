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

/// All settings of the client's own pipeline; there is one asset for each quality level and kind of host.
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
    bool isDirty = true;                 // the features must be registered anew
    bool enableLimitFrameRate = true;    // of the main camera's bloom
    float resetFrameTime = 0.1f;

    std::unique_ptr<RenderPipeline> CreatePipeline() override;
    /// Everybody who keeps something that was made from these settings makes it anew.
    void MarkDirty();
    /// Fills the context with the settings for a frame.
    void GetSetting(PipelineContext& context);

    Ref<Material> defaultMaterial();
    Ref<Material> defaultParticleMaterial();
    Ref<Material> defaultTerrainMaterial();
    Ref<Material> defaultUIMaterial();
    Ref<Shader> defaultShader();
    Ref<Shader> terrainDetailGrassShader();
    const std::vector<std::string>& renderingLayerMaskNames();    // 32

    /// Its features leave until it is in use again.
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
