#pragma once

#include <array>

#include "render/features/IFeature.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Blurs the camera's picture into a texture of its owner, by way of ever smaller pictures and back: far, for little.
///     BlurNewV9 blur("MainCamera");    // the names of its textures begin with this
///     blur.SetValueAll(1.5f, 2);
///     blur.SetOverrideDestRt(texture, RtDimensionSize::Percent30);
///     Features::Instance().AddFeature(&blur, ...);
class BlurNewV9 final : public IFeature {
public:
    explicit BlurNewV9(const std::string& tag);

    bool isUseOverrideIntermediate = false;

    /// The kernel's step in 1/512 of the height, and how many sizes, 10 at most. Without any it is a plain copy.
    void SetValueAll(float radius, int iteration);
    /// The first size is that part of the camera's. Nothing happens without a destination.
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
