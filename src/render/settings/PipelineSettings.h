#pragma once

#include "engine/graphics/shading/Shader.h"
#include "render/settings/PipelineTypes.h"

// The plain records of `QevRenderPipelineAsset`. Their values come from the content, with one asset for each quality level.
namespace client {

class PipelineContext;

enum class ShaderQuality { Default = 300, Mid = 200, Low = 100 };
enum class MasterTextureLimit { FullRes, HalfRes, QuarterRes };

struct PipelineQualitySetting {
    SRPQualityLevel qualityLevel = SRPQualityLevel::Perfect;
    bool isHDR = false;
    ColorRtForamt hdrColorFormat = ColorRtForamt::DefaultHDR;
    ColorRtForamt colorFormat = ColorRtForamt::Default;
    ShaderQuality shaderQuality = ShaderQuality::Default;
    MasterTextureLimit masterTextureLimit = MasterTextureLimit::FullRes;
    RtDimensionSize mainCameraResolution = RtDimensionSize::Full;
    RtDimensionSize mainCameraTransparentResolution = RtDimensionSize::Full;
    RtDimensionSize uiCameraResolution = RtDimensionSize::Full;
    DepthBit mainCameraDepthBit = DepthBit::DepthStencil32;
    DepthBit uiCameraDepthBit = DepthBit::DepthStencil32;
};

struct PipelinePostProcessingSetting {
    enum class PostProcessingFlag { None = 0, Bloom = 1, DepthOfField = 2, ColorLut = 4, Distortion = 8, AmbientOcclusion = 16 };

    PostProcessingFlag scenePostProcessing = PostProcessingFlag::None;    // for all cameras except those of the UI
    PostProcessingFlag uiPostProcessing = PostProcessingFlag::None;
    RtDimensionSize bloomPrefilterSize = RtDimensionSize::Full;
    ColorRtForamt bloomPyramidFormat = ColorRtForamt::RGB111110Float;
    int bloomPyramidSize = 8;
    int bloomFrameRate = 30;    // how many times a second the main camera draws its glow

    /// Whether any effect, or this one, may run for the current camera.
    bool IsOpenPostProcessing(const PipelineContext& context) const;
    bool IsOpenPostComponent(const PipelineContext& context, PostProcessingFlag component) const;
};
constexpr bool IsFlags(PipelinePostProcessingSetting::PostProcessingFlag) { return true; }

enum class ShadowmapResolution { Resolution2048, Resolution1024 };
enum class ShadowCascadesOption { NoCascades, TwoCascades, FourCascades };

struct PipelineShadowSetting {
    bool isSupportShadow = false;
    bool isSupportSoftShadow = false;
    RenderingLayerMask renderingLayerMask = RenderingLayerMask::ShadowCaster;
    float shadowDepthBias = 1;
    float shadowNormalBias = 1;
    float shadowDistance = 70;
    ShadowmapResolution shadowmapResolution = ShadowmapResolution::Resolution2048;
    ShadowCascadesOption shadowCascades = ShadowCascadesOption::FourCascades;
    // Where each cascade except the last one ends, in percent of the shadow distance.
    float csSplit1 = 3.35f, csSplit2 = 10, csSplit3 = 23.35f;
    bool useScreenShadow = false;
    Ref<Shader> screenShadowShader;
    float screenShadowIntensity = 0.5f;

    /// Corrects the split points so that they ascend.
    void Update();
    int GetCascadesCount() const;
    int GetShadowmapResoulution() const { return shadowmapResolution == ShadowmapResolution::Resolution1024 ? 1024 : 2048; }
};

/// Optimizations that don't change the picture if they are set correctly.
class PipelineOptimizeSetting final : public Object {
public:
    struct PreZSetting {
        bool usePreZ = false;
        bool onlyAlphaTest = true;
    };
    struct SortSettting {
        bool useSortOptimize = false;
        int opaqueSortRules = 18;    // bits of `Sorting`
        int transparentSortRules = 23;
    };

    std::string desc =
        "该优化文件配置得当将带来不少的性能提升，其他不影响品质效果，但却可能是各种奇奇怪怪的渲染Bug之源，使用该文件优化的人应该"
        "相当理解其优化原理和可能导致的渲染问题。因此出现渲染问题可以尝试关掉优化";
    bool useRenderBuffAction = false;    // bind targets with load and store actions
    bool useForwardMidLod = false;
    PreZSetting preZSetting;
    SortSettting sortSettting;
};

void DescribePipelineSettings();

}    // namespace client
