/*
 * Makes the pipeline's types, settings, resources, quality classes and debugging tools known with
 * a single call, by running the describing function of one after another. A class is covered only
 * if its own function is called in this list, so a new one needs a line here.
 */
#include "render/pipeline/DescribePipeline.h"

#include "render/pipeline/AnalyzeTools.h"
#include "render/post/PostEffectHelperV9.h"
#include "render/post/VolumeComponents.h"
#include "render/settings/QualityConfig.h"
#include "render/targets/RenderTextures.h"

namespace client {

void DescribePipeline() {
    DescribePipelineTypes();
    DescribePipelineSettings();
    DescribeSceneSettings();
    DescribeVolumeComponents();
    PostEffectHelperV9::Describe();
    BaseConfiguredRender::Describe();
    BasePipelineResources::Describe();
    PipelineResources::Describe();
    CullingSetting::Describe();
    ModulesSetting::Describe();
    QevRenderPipelineAsset::Describe();
    QualityConfig::Describe();
    QualityControlActive::Describe();
    RenderTextures::Describe();
    FlyCamera::Describe();
    BatchProfiler::Describe();
    TerrainDebugDraw::Describe();
    TerrainLayerObjectProxy::Describe();
}

}    // namespace client
