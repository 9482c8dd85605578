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

/// A part of the picture. Its owner adds it to `Features` while it is active. It also receives every step of the pipeline.
class IFeature : public IExecute {
public:
    ~IFeature() override;    // removes the feature from `Features` if its owner has not done so

    using IExecute::Execute;
    virtual void Execute(PassEvent passEvent, PipelineContext& pipelineContext) = 0;
    /// What the feature needs from the current camera.
    virtual AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) = 0;
    /// The full name of its class, as listed in feature profiles.
    virtual std::string_view GetFeatureType() const = 0;
};

/// An extra condition of a registration, checked at most once a frame. It must outlive the registration.
class IFeatureTrigger {
public:
    virtual ~IFeatureTrigger() = default;
    virtual bool OnCheckTrigger(PipelineContext& pipelineContext) = 0;
};

}    // namespace client
