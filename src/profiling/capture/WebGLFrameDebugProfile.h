#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "profiling/WebGLBaseProfile.h"

namespace engine {
class Camera;
}

namespace client {

/// Lists the graphics commands of some frames. A host page captures them and sends them when the profile is stopped. Our tags
/// between the commands tell what they belong to.
class WebGLFrameDebugProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLFrameDebugProfile;

    /// Tags and commands share one range of numbers.
    enum class FrameTag {
        FrameStart = 10000,
        MonitorRenderBegin = 1000,
        MainCamera = 1001,
        UICamera = 1002,
        UISceneCamera = 1003,
        DefaultCamera = 1004,
        MonitorRenderEnd = 1005
    };

    /// Sets the functions of the host page: start and stop capturing, and insert a tag between the commands.
    void SetFrameDebugAction(const Callback<void()>& startAction, const Callback<void()>& stopAction,
                             const Callback<void(int)>& addFrameTagAction);

    void Start() override;
    /// The callback is called when the page has sent its commands.
    void Stop(const ReportComplete& callback) override;
    void Update() override { AddFrameTag(FrameTag::FrameStart); }

    void OnPipelineMonitorRenderBegin() { AddFrameTag(FrameTag::MonitorRenderBegin); }
    void OnPipelineMonitorRenderEnd() { AddFrameTag(FrameTag::MonitorRenderEnd); }
    void OnCameraRenderBegin(Camera& camera);

    // Called by the page, in any state.

    /// The names of the commands in the order of their numbers, separated by spaces.
    void SetFrameDebugGLCmdNames(const std::string& glCmdNames);
    /// "12;7,2;1000": numbers of commands and tags, some with a parameter.
    void OnCaptureFrameDebugCmdData(const std::string& frameCmdData);

private:
    void AddFrameTag(FrameTag tag) const;
    /// Returns nothing if the commands can't be read.
    std::optional<std::string> WriteListing(std::string_view commands) const;

    Callback<void()> startAction, stopAction;
    Callback<void(int)> addFrameTagAction;
    ReportComplete reportCallback;
    std::vector<std::string> cmdNames;
};

}    // namespace client
