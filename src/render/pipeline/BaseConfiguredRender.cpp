/*
 * Connects a stored render feature with the registry in `Features`. `Startup` registers it with
 * its camera tag, event and editor setting, and `Stop` takes it out again. The attribute flag
 * isn't passed along; it is asked for through `GetAttributeFlag`.
 */
#include "render/pipeline/BaseConfiguredRender.h"

#include "engine/object/Describe.h"
#include "render/features/Features.h"

namespace client {

void BaseConfiguredRender::Describe() {
    DescribeEnum<PassEvent>("PassEvent", {{"BeforeEarlyDrawPass", PassEvent::BeforeEarlyDrawPass},
                                          {"AfterRenderingOpaques", PassEvent::AfterRenderingOpaques},
                                          {"BeforeRenderingTransparents", PassEvent::BeforeRenderingTransparents},
                                          {"AfterRenderingTransparents", PassEvent::AfterRenderingTransparents},
                                          {"BeforeRenderingPostProcessing", PassEvent::BeforeRenderingPostProcessing},
                                          {"AfterRenderingPostProcessing", PassEvent::AfterRenderingPostProcessing}});
    Description<BaseConfiguredRender>("BaseConfiguredRender")
        .Base<Object>()
        .Stored("cameraTagFlag", &BaseConfiguredRender::cameraTagFlag)
        .Stored("passEvent", &BaseConfiguredRender::passEvent)
        .Stored("isRunInEditor", &BaseConfiguredRender::isRunInEditor)
        .Stored("attributeFlag", &BaseConfiguredRender::attributeFlag);
}

// Removes the feature first, so that a repeated start doesn't register it twice.
void BaseConfiguredRender::Startup() {
    Stop();
    Features::Instance().AddFeature(this, cameraTagFlag, passEvent, isRunInEditor);
}

// Also runs before the first registration, so the registry must accept a feature it doesn't hold.
// The registry is given a plain pointer, which is why destruction has to come through here.
void BaseConfiguredRender::Stop() { Features::Instance().RemoveFeature(this); }

}    // namespace client
