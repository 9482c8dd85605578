/*
 * Registers the names of the enums that the pipeline's settings share, so that each listed
 * enumerator can be matched with its text. It is one flat run of independent calls that share no
 * data. Each entry pairs a text with the enumerator itself, so the numbers are defined in the
 * header alone and the order of entries doesn't affect them.
 */
#include "render/settings/PipelineTypes.h"

#include "engine/base/EnumInfo.h"

namespace client {

// An enumerator added to one of these enums gets no name until it is also listed here. `CameraTag`
// and `CameraCalcedFlag` aren't registered by this function.
void DescribePipelineTypes() {
    // A set of bits, so needs can be joined: `Intermediate` with `DepthMap` is 1 + 2 = 3. Such a
    // sum has no entry of its own, just its parts do.
    DescribeEnum<AttributeFlag>("AttributeFlag", {{"None", AttributeFlag::None},
                                                  {"Intermediate", AttributeFlag::Intermediate},
                                                  {"DepthMap", AttributeFlag::DepthMap},
                                                  {"SingleInPassEvent", AttributeFlag::SingleInPassEvent},
                                                  {"IncludeTransparentDepthMap", AttributeFlag::IncludeTransparentDepthMap},
                                                  {"ExpensivePreDepthMap", AttributeFlag::ExpensivePreDepthMap},
                                                  {"HDR", AttributeFlag::HDR},
                                                  {"OverrideIntermediate", AttributeFlag::OverrideIntermediate}});
    // Each bit is what `FlagOf` makes of the matching `CameraTag`: `MainCamera` is tag 3, and 1 <<
    // 3 = 8. A tag inserted in the middle of `CameraTag` would shift the later ones, and these
    // flags would then have to move with them. `CameraTag::Max` is 6 and would give 64, which has
    // no flag.
    DescribeEnum<CameraTagFlag>("CameraTagFlag", {{"None", CameraTagFlag::None},
                                                  {"Untagged", CameraTagFlag::Untagged},
                                                  {"SceneCamera", CameraTagFlag::SceneCamera},
                                                  {"PreviewCamera", CameraTagFlag::PreviewCamera},
                                                  {"MainCamera", CameraTagFlag::MainCamera},
                                                  {"UICamera", CameraTagFlag::UICamera},
                                                  {"UISceneCamera", CameraTagFlag::UISceneCamera}});
    // `All` has no entry, so the full mask 0xFFFFFFFF can't be found by that name. The named bits
    // run from 1 to 256 without a gap, then comes `HighPriorityLoad` at 1 << 15 = 32768; the bits
    // between them have no names. A renderer can carry several bits, for instance `Default` with
    // `ShadowCaster` as 1 + 4 = 5.
    DescribeEnum<RenderingLayerMask>("RenderingLayerMask", {{"None", RenderingLayerMask::None},
                                                            {"Default", RenderingLayerMask::Default},
                                                            {"Reflection", RenderingLayerMask::Reflection},
                                                            {"ShadowCaster", RenderingLayerMask::ShadowCaster},
                                                            {"DefaultMidLod", RenderingLayerMask::DefaultMidLod},
                                                            {"Distort", RenderingLayerMask::Distort},
                                                            {"DefaultLimitInPQ", RenderingLayerMask::DefaultLimitInPQ},
                                                            {"DefaultLimitInGQ", RenderingLayerMask::DefaultLimitInGQ},
                                                            {"DefaultLimitInNQ", RenderingLayerMask::DefaultLimitInNQ},
                                                            {"ShadowReceive", RenderingLayerMask::ShadowReceive},
                                                            {"HighPriorityLoad", RenderingLayerMask::HighPriorityLoad}});
    // The numbers rise as quality falls, from `Perfect` at 0 to `Low` at 3. "Good and better"
    // therefore means a value of at most 1, and a comparison written the other way round would
    // select the lower levels.
    DescribeEnum<SRPQualityLevel>("SRPQualityLevel", {{"Perfect", SRPQualityLevel::Perfect},
                                                      {"Good", SRPQualityLevel::Good},
                                                      {"Normal", SRPQualityLevel::Normal},
                                                      {"Low", SRPQualityLevel::Low}});
    // These are alternatives numbered 0, 1, 2 and not bits, so they must not be combined: joining
    // `PerDraw` and `DelayBlit` with a bitwise or would give 3, which is none of them.
    DescribeEnum<DepthMapOption>(
        "DepthMapOption",
        {{"Auto", DepthMapOption::Auto}, {"PerDraw", DepthMapOption::PerDraw}, {"DelayBlit", DepthMapOption::DelayBlit}});
    // Here the values are bits, and both can be set at once, giving 3. The text `Revrse` is
    // spelled like its enumerator; correcting one of them doesn't change the other.
    DescribeEnum<GPUDrivenFlag>(
        "GPUDrivenFlag",
        {{"None", GPUDrivenFlag::None}, {"GenDepthMap", GPUDrivenFlag::GenDepthMap}, {"Revrse", GPUDrivenFlag::Revrse}});
    // The number of each enumerator is the percentage itself, so it can be used in calculations:
    // `Percent50` of a width of 1920 is 1920 * 50 / 100 = 960. A new size should keep to this
    // rule.
    DescribeEnum<RtDimensionSize>("RtDimensionSize", {{"Full", RtDimensionSize::Full},
                                                      {"Percent90", RtDimensionSize::Percent90},
                                                      {"Percent80", RtDimensionSize::Percent80},
                                                      {"Percent70", RtDimensionSize::Percent70},
                                                      {"Percent60", RtDimensionSize::Percent60},
                                                      {"Percent50", RtDimensionSize::Percent50},
                                                      {"Percent40", RtDimensionSize::Percent40},
                                                      {"Percent30", RtDimensionSize::Percent30},
                                                      {"Percent20", RtDimensionSize::Percent20},
                                                      {"Percent10", RtDimensionSize::Percent10}});
    // The numbers are neither consecutive nor sorted, so they can't be used as indices or compared
    // to rank the formats.
    DescribeEnum<ColorRtForamt>("ColorRtForamt", {{"DefaultHDR", ColorRtForamt::DefaultHDR},
                                                  {"RGB111110Float", ColorRtForamt::RGB111110Float},
                                                  {"ARGBHalf", ColorRtForamt::ARGBHalf},
                                                  {"Default", ColorRtForamt::Default},
                                                  {"RGB565", ColorRtForamt::RGB565},
                                                  {"RHalf", ColorRtForamt::RHalf},
                                                  {"RFloat", ColorRtForamt::RFloat}});
    // The number is the count of bits in the enumerator's name, 32, 24 or 16, and not a position
    // in the list.
    DescribeEnum<DepthBit>("DepthBit", {{"DepthStencil32", DepthBit::DepthStencil32},
                                        {"DepthStencil24", DepthBit::DepthStencil24},
                                        {"Depth16", DepthBit::Depth16}});
}

}    // namespace client
