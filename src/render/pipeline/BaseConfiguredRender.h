#pragma once

#include "engine/object/Object.h"
#include "render/features/IFeature.h"

namespace client {

/// A render feature that stands in the pipeline asset: registered while that asset is in use.
class BaseConfiguredRender : public Object, public IFeature {
public:
    static void Describe();

    CameraTagFlag cameraTagFlag = CameraTagFlag::MainCamera;
    PassEvent passEvent = PassEvent::AfterRenderingOpaques;
    bool isRunInEditor = false;
    AttributeFlag attributeFlag = AttributeFlag::None;
    /// The asset registers its features anew while one of them says so.
    bool isDirty = true;

    void Startup();
    void Stop();

    void Execute(PassEvent, PipelineContext&) override {}
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return attributeFlag; }
    std::string_view GetFeatureType() const override { return GetType().name; }
    void OnLoaded() override { isDirty = true; }
    void OnDestroyed() override { Stop(); }
};

}    // namespace client
