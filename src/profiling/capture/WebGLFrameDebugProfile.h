#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace engine {
class Camera;
}

namespace client {

/// Shows how a frame was drawn. A host page sends its graphics commands.
class WebGLFrameDebugProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLFrameDebugProfile;

    void OnPipelineMonitorRenderBegin() {}
    void OnPipelineMonitorRenderEnd() {}
    void OnCameraRenderBegin(Camera& /*camera*/) {}

    // From the page, in any state.
    void SetFrameDebugGLCmdNames(const std::string& /*names*/) {}
    void OnCaptureFrameDebugCmdData(const std::string& /*commands*/) {}
};

}    // namespace client
