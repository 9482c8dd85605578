#pragma once

#include <array>

#include "render/features/IFeature.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Blurs the camera's picture into a texture of the owner. It scales the picture down in steps and up again, which gives a wide
/// blur at a low cost.
///     BlurNewV9 blur("MainCamera");    // prefix of its texture names
///     blur.SetValueAll(1.5f, 2);
///     blur.SetOverrideDestRt(texture, RtDimensionSize::Percent30);
///     Features::Instance().AddFeature(&blur, ...);
class BlurNewV9 final : public IFeature {
public:
    explicit BlurNewV9(const std::string& tag);

    bool isUseOverrideIntermediate = false;

    /// `radius` is the distance of the kernel's samples in 1/512 of the height, and `iteration` the number of sizes, 10 at most.
    /// With 0 sizes the picture is just copied.
    void SetValueAll(float radius, int iteration);
    /// `newRtSize` is the first size, relative to the camera's. Without a destination nothing is drawn.
    void SetOverrideDestRt(const TargetId& destRt, RtDimensionSize newRtSize);
    void SetIsUseOverrideIntermediate(bool isUse) { isUseOverrideIntermediate = isUse; }

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    std::string_view GetFeatureType() const override { return "BlurNewV9"; }

private:
    struct Level {
        PropertyId ver, hor;    // blurred in one direction, and in both
    };

    std::string cmdName;
    std::array<Level, 10> m_Pyramid;
    float gaussianMaxRadius = 0;
    int count = 0;
    TargetId overrideDestRt;
    RtDimensionSize overrideRtSize = RtDimensionSize();
};

}    // namespace client
