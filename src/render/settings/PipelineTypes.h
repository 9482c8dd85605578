#pragma once

#include <cstdint>

#include "core/Client.h"
#include "engine/base/Flags.h"

// The small types that the settings, the steps and the features of the pipeline share.
namespace client {

/// What a camera needs. Before it is drawn, the flags of all steps and features are combined.
enum class AttributeFlag {
    None = 0,
    Intermediate = 1,    // the camera draws into a texture first
    DepthMap = 2,
    SingleInPassEvent = 4,    // only one feature of this type runs at each event
    IncludeTransparentDepthMap = 8,
    ExpensivePreDepthMap = 16,    // the depth map is needed before the objects are drawn
    HDR = 32,
    OverrideIntermediate = 64,
};
constexpr bool IsFlags(AttributeFlag) { return true; }

enum class CameraTag { Untagged, SceneCamera, PreviewCamera, MainCamera, UICamera, UISceneCamera, Max };

/// A bit for each `CameraTag`.
enum class CameraTagFlag {
    None = 0,
    Untagged = 1,
    SceneCamera = 2,
    PreviewCamera = 4,
    MainCamera = 8,
    UICamera = 16,
    UISceneCamera = 32,
};
constexpr bool IsFlags(CameraTagFlag) { return true; }
constexpr CameraTagFlag FlagOf(CameraTag tag) { return static_cast<CameraTagFlag>(1 << static_cast<int>(tag)); }

/// Values of a camera that are calculated on first use.
enum class CameraCalcedFlag {
    None = 0,
    FrustumPlanes = 2,
    FrustumCorners = 4,
    FrustumBounds = 8,
    GPUVpMatrix = 16,
    CPUVpMatrix = 32
};
constexpr bool IsFlags(CameraCalcedFlag) { return true; }

/// The draws that include a renderer; each draw asks for some of these bits.
enum class RenderingLayerMask : std::uint32_t {
    None = 0,
    Default = 1,
    Reflection = 2,
    ShadowCaster = 4,
    DefaultMidLod = 8,
    Distort = 16,
    DefaultLimitInPQ = 32,     // drawn only at quality `Perfect`
    DefaultLimitInGQ = 64,     // `Good` and better
    DefaultLimitInNQ = 128,    // `Normal` and better
    ShadowReceive = 256,
    HighPriorityLoad = 32768,
    All = 0xFFFFFFFFu,
};
constexpr bool IsFlags(RenderingLayerMask) { return true; }

enum class SRPQualityLevel { Perfect, Good, Normal, Low };

enum class DepthMapOption { Auto, PerDraw, DelayBlit };
enum class GPUDrivenFlag { None = 0, GenDepthMap = 1, Revrse = 2 };
constexpr bool IsFlags(GPUDrivenFlag) { return true; }

/// The size of a render target in percent of the current camera's.
enum class RtDimensionSize {
    Full = 100,
    Percent90 = 90,
    Percent80 = 80,
    Percent70 = 70,
    Percent60 = 60,
    Percent50 = 50,
    Percent40 = 40,
    Percent30 = 30,
    Percent20 = 20,
    Percent10 = 10,
};
enum class ColorRtForamt { DefaultHDR = 9, RGB111110Float = 22, ARGBHalf = 2, Default = 7, RGB565 = 4, RHalf = 15, RFloat = 14 };
enum class DepthBit { DepthStencil32 = 32, DepthStencil24 = 24, Depth16 = 16 };

void DescribePipelineTypes();

}    // namespace client
