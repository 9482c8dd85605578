/*
 * Answers which post effects a camera may run, brings the shadow cascade splits into range, and
 * registers the settings records and their enums. The post-processing queries choose between two
 * masks by the kind of the current camera. `Update` rewrites the splits in place according to the
 * cascade option, so it is meant for a working copy of the record, while `GetCascadesCount` just
 * reads that option. `DescribePipelineSettings` ties names to the members.
 */
#include "render/settings/PipelineSettings.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

bool PipelinePostProcessingSetting::IsOpenPostProcessing(const PipelineContext& context) const {
    // The UI mask and the scene mask are never mixed. One set bit is enough: `Bloom` and
    // `ColorLut` together are 1 + 4 = 5, which differs from `None`.
    return (context.isUIcamera ? uiPostProcessing : scenePostProcessing) != PostProcessingFlag::None;
}
bool PipelinePostProcessingSetting::IsOpenPostComponent(const PipelineContext& context, PostProcessingFlag component) const {
    // Uses the same choice of mask as `IsOpenPostProcessing`, so an effect enabled for the scene
    // alone isn't open for a UI camera.
    return Has(context.isUIcamera ? uiPostProcessing : scenePostProcessing, component);
}

// Rewrites the splits in place, which loses the previous values. The results are percentages: with
// a shadow distance of 70, a split of 10 lies at a distance of 7.
void PipelineShadowSetting::Update() {
    // Unlike `std::clamp`, this allows `high` to be below `low`.
    const auto clamp = [](float value, float low, float high) { return value < low ? low : std::min(value, high); };
    switch (shadowCascades) {
        case ShadowCascadesOption::FourCascades:
            // The order of these three lines matters: each split is limited by the corrected one
            // before it and by the still uncorrected one after it. For 12, 10, 23.35 the first
            // becomes 10 - 0.1 = 9.9, the second may lie between 10 and 23.25 and stays 10, and
            // the third stays 23.35. The defaults 3.35, 10, 23.35 pass unchanged.
            csSplit1 = clamp(csSplit1, 0.01f, csSplit2 - 0.1f);
            csSplit2 = clamp(csSplit2, csSplit1 + 0.1f, csSplit3 - 0.1f);
            // The cap of 50 leaves at least half of the shadow distance to the last cascade. A
            // stored 60 becomes 50.
            csSplit3 = clamp(csSplit3, csSplit2 + 0.1f, 50);
            break;
        case ShadowCascadesOption::TwoCascades:
            // Two cascades have a single boundary, so there is no neighbor to keep a gap of 0.1
            // to, and just the outer limits apply.
            csSplit1 = clamp(csSplit1, 0.01f, 50);
            csSplit2 = csSplit3 = 0;
            break;
        case ShadowCascadesOption::NoCascades:
            // A single cascade has no inner boundary. The splits get fixed values, whatever was
            // stored.
            csSplit1 = 1;
            csSplit2 = csSplit3 = 0;
            break;
    }
}

// The enumerators are numbered 0, 1, 2 and can't serve as the count: `FourCascades` is 2 as a
// number but means 4. `isSupportShadow` isn't considered, so the count can be 4 with shadows
// turned off.
int PipelineShadowSetting::GetCascadesCount() const {
    switch (shadowCascades) {
        case ShadowCascadesOption::TwoCascades:
            return 2;
        case ShadowCascadesOption::FourCascades:
            return 4;
        // Covers `NoCascades` and also a number that matches no enumerator, so the result is at
        // least 1.
        default:
            return 1;
    }
}

void DescribePipelineSettings() {
    DescribeEnum<ShaderQuality>("ShaderQuality",
                                {{"Default", ShaderQuality::Default}, {"Mid", ShaderQuality::Mid}, {"Low", ShaderQuality::Low}});
    DescribeEnum<MasterTextureLimit>("MasterTextureLimit", {{"FullRes", MasterTextureLimit::FullRes},
                                                            {"HalfRes", MasterTextureLimit::HalfRes},
                                                            {"QuarterRes", MasterTextureLimit::QuarterRes}});
    // These enumerators are 0 and 1, not pixel sizes. `GetShadowmapResoulution` turns them into
    // 2048 and 1024.
    DescribeEnum<ShadowmapResolution>("ShadowmapResolution", {{"Resolution2048", ShadowmapResolution::Resolution2048},
                                                              {"Resolution1024", ShadowmapResolution::Resolution1024}});
    DescribeEnum<ShadowCascadesOption>("ShadowCascadesOption", {{"NoCascades", ShadowCascadesOption::NoCascades},
                                                                {"TwoCascades", ShadowCascadesOption::TwoCascades},
                                                                {"FourCascades", ShadowCascadesOption::FourCascades}});
    using PostProcessingFlag = PipelinePostProcessingSetting::PostProcessingFlag;
    // The values are single bits, so one field can hold several effects. A new effect needs the
    // next free power of two, 32, and an entry here.
    DescribeEnum<PostProcessingFlag>("PipelinePostProcessingSetting.PostProcessingFlag",
                                     {{"None", PostProcessingFlag::None},
                                      {"Bloom", PostProcessingFlag::Bloom},
                                      {"DepthOfField", PostProcessingFlag::DepthOfField},
                                      {"ColorLut", PostProcessingFlag::ColorLut},
                                      {"Distortion", PostProcessingFlag::Distortion},
                                      {"AmbientOcclusion", PostProcessingFlag::AmbientOcclusion}});

    using Quality = PipelineQualitySetting;
    // The quality, post-processing and shadow records are plain structs and therefore name no
    // base, unlike `PipelineOptimizeSetting` below.
    Description<Quality>("PipelineQualitySetting")
        .Stored("qualityLevel", &Quality::qualityLevel)
        .Stored("isHDR", &Quality::isHDR)
        .Stored("hdrColorFormat", &Quality::hdrColorFormat)
        .Stored("colorFormat", &Quality::colorFormat)
        .Stored("shaderQuality", &Quality::shaderQuality)
        .Stored("masterTextureLimit", &Quality::masterTextureLimit)
        .Stored("mainCameraResolution", &Quality::mainCameraResolution)
        .Stored("mainCameraTransparentResolution", &Quality::mainCameraTransparentResolution)
        .Stored("uiCameraResolution", &Quality::uiCameraResolution)
        .Stored("mainCameraDepthBit", &Quality::mainCameraDepthBit)
        .Stored("uiCameraDepthBit", &Quality::uiCameraDepthBit);

    using Post = PipelinePostProcessingSetting;
    Description<Post>("PipelinePostProcessingSetting")
        .Stored("scenePostProcessing", &Post::scenePostProcessing)
        .Stored("uiPostProcessing", &Post::uiPostProcessing)
        .Stored("bloomPrefilterSize", &Post::bloomPrefilterSize)
        .Stored("bloomPyramidFormat", &Post::bloomPyramidFormat)
        .Stored("bloomPyramidSize", &Post::bloomPyramidSize)
        .Stored("bloomFrameRate", &Post::bloomFrameRate);

    using Shadow = PipelineShadowSetting;
    // The splits are registered as they are in the record, without the limits that `Update`
    // applies.
    Description<Shadow>("PipelineShadowSetting")
        .Stored("isSupportShadow", &Shadow::isSupportShadow)
        .Stored("isSupportSoftShadow", &Shadow::isSupportSoftShadow)
        .Stored("renderingLayerMask", &Shadow::renderingLayerMask)
        .Stored("shadowDepthBias", &Shadow::shadowDepthBias)
        .Stored("shadowNormalBias", &Shadow::shadowNormalBias)
        .Stored("shadowDistance", &Shadow::shadowDistance)
        .Stored("shadowmapResolution", &Shadow::shadowmapResolution)
        .Stored("shadowCascades", &Shadow::shadowCascades)
        .Stored("csSplit1", &Shadow::csSplit1)
        .Stored("csSplit2", &Shadow::csSplit2)
        .Stored("csSplit3", &Shadow::csSplit3)
        .Stored("useScreenShadow", &Shadow::useScreenShadow)
        .Stored("screenShadowShader", &Shadow::screenShadowShader)
        .Stored("screenShadowIntensity", &Shadow::screenShadowIntensity);

    using Optimize = PipelineOptimizeSetting;
    Description<Optimize::PreZSetting>("PipelineOptimizeSetting.PreZSetting")
        .Stored("usePreZ", &Optimize::PreZSetting::usePreZ)
        .Stored("onlyAlphaTest", &Optimize::PreZSetting::onlyAlphaTest);
    // The sort rules are registered as plain integers, although they are combinations of bits. The
    // default 18 is 16 + 2, and 23 is 16 + 4 + 2 + 1.
    Description<Optimize::SortSettting>("PipelineOptimizeSetting.SortSettting")
        .Stored("useSortOptimize", &Optimize::SortSettting::useSortOptimize)
        .Stored("opaqueSortRules", &Optimize::SortSettting::opaqueSortRules)
        .Stored("transparentSortRules", &Optimize::SortSettting::transparentSortRules);
    Description<Optimize>("PipelineOptimizeSetting")
        .Base<Object>()
        .Stored("desc", &Optimize::desc)
        .Stored("useRenderBuffAction", &Optimize::useRenderBuffAction)
        .Stored("useForwardMidLod", &Optimize::useForwardMidLod)
        .Stored("preZSetting", &Optimize::preZSetting)
        .Stored("sortSettting", &Optimize::sortSettting);
}

}    // namespace client
