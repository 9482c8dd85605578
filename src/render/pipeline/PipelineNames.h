/*
 * Gives the pipeline's code and its shaders one set of names for keywords, passes, tags and
 * properties. The strings are the contract between both sides: whoever changes one here must
 * change it in the shaders too. Being inline, each object exists once in the program, however many
 * sources include it.
 */
#pragma once

#include "core/Client.h"
#include "engine/graphics/device/NameId.h"

// Names shared by the pipeline and its shaders.
namespace client {

// Switched on or off through command buffers. `BlitToBackBuffer`, for instance, turns
// `LinearToSRGBConversion` off before it draws.
struct ShaderKeywordNames {
    static inline const Keyword MainLightShadows = "_MAIN_LIGHT_SHADOWS";
    static inline const Keyword MainLightShadowCascades = "_MAIN_LIGHT_SHADOWS_CASCADE";
    static inline const Keyword MainLightShadowScreen = "_MAIN_LIGHT_SHADOWS_SCREEN";
    static inline const Keyword SoftShadows = "_SHADOWS_SOFT";
    static inline const Keyword AdditionalLightsPixel = "_ADDITIONAL_LIGHTS";
    static inline const Keyword MixedLightingSubtractive = "_MIXED_LIGHTING_SUBTRACTIVE";
    static inline const Keyword LinearToSRGBConversion = "_LINEAR_TO_SRGB_CONVERSION";
    static inline const Keyword OffAlphaTest = "_OFF_ALPHA_TEST";
    static inline const Keyword ScreenSpaceOcclusion = "_SCREEN_SPACE_OCCLUSION";
};

/// Names of passes, for instanced draws and override materials.
struct ShaderPassName {
    static constexpr const char* Forward = "Forward";
    static constexpr const char* Forward_Mid = "Forward_Mid";
    // The `_Low` variants exist only as pass names; `PassTags` has no counterpart for them.
    static constexpr const char* Forward_Low = "Forward_Low";
    static constexpr const char* DepthOnly = "DepthOnly";
    static constexpr const char* DepthOnly_Mid = "DepthOnly_Mid";
    static constexpr const char* DepthOnly_Low = "DepthOnly_Low";
};

/// Tags of passes, for all other draws. A pass without a tag has the first one.
struct PassTags {
    static inline const PassTag DefaultUnlit = "DefaultUnlit";
    static inline const PassTag DepthOnly = "DepthOnly";
    static inline const PassTag DepthOnly_Mid = "DepthOnly_Mid";
    static inline const PassTag BaseOnly = "BaseOnly";
    static inline const PassTag Forward = "Forward";
    static inline const PassTag Forward_Mid = "Forward_Mid";
};

struct ShaderProperty {
    static inline const PropertyId MainColor = "_MainColor";
};

// Built from their strings once, so callers pass a ready `PropertyId` and not the text.
struct ComputeParamNames {
    static inline const PropertyId DestTex = "_DestTex";
    static inline const PropertyId SourceTex = "_SourceTex";
};

}    // namespace client
