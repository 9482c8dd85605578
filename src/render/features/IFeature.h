#pragma once

#include <string_view>

#include "render/kernel/IExecute.h"
#include "render/settings/PipelineTypes.h"

namespace client {

/// The points of a camera's frame at which features run.
enum class PassEvent {
    BeforeEarlyDrawPass,    // before the camera's target is bound
    AfterRenderingOpaques,
    BeforeRenderingTransparents,
    AfterRenderingTransparents,
    BeforeRenderingPostProcessing,
    AfterRenderingPostProcessing,
};

/// A part of the picture that its owner adds to `Features` while it is active. It gets every step of the pipeline too.
class IFeature : public IExecute {
public:
    ~IFeature() override;    // leaves `Features` when its owner forgot to

    using IExecute::Execute;
    virtual void Execute(PassEvent passEvent, PipelineContext& pipelineContext) = 0;
    /// What it needs from the current camera.
    virtual AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) = 0;
    /// The full name under which feature profiles know its class.
    virtual std::string_view GetFeatureType() const = 0;
};

/// One more condition of a registration, asked at most once a frame. It must live as long as that.
class IFeatureTrigger {
public:
    virtual ~IFeatureTrigger() = default;
    virtual bool OnCheckTrigger(PipelineContext& pipelineContext) = 0;
};

}    // namespace client
