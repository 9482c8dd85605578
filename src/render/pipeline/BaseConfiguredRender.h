#pragma once

#include "engine/object/Object.h"
#include "render/features/IFeature.h"

namespace client {

/// A render feature that is stored in the pipeline asset, and registered while that asset is in use.
class BaseConfiguredRender : public Object, public IFeature {
public:
    static void Describe();

    CameraTagFlag cameraTagFlag = CameraTagFlag::MainCamera;
    PassEvent passEvent = PassEvent::AfterRenderingOpaques;
    bool isRunInEditor = false;
    AttributeFlag attributeFlag = AttributeFlag::None;
    /// While true for any of its features, the asset registers all of them again.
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
