#pragma once

#include <functional>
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

    /// What a host page does: start capturing, stop it, and put a tag between the commands.
    void SetFrameDebugAction(const std::function<void()>& /*startAction*/, const std::function<void()>& /*stopAction*/,
                             const std::function<void(int)>& /*addFrameTagAction*/) {}

    void OnPipelineMonitorRenderBegin() {}
    void OnPipelineMonitorRenderEnd() {}
    void OnCameraRenderBegin(Camera& /*camera*/) {}

    // From the page, in any state.
    void SetFrameDebugGLCmdNames(const std::string& /*names*/) {}
    void OnCaptureFrameDebugCmdData(const std::string& /*commands*/) {}
};

}    // namespace client
