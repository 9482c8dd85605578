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

/// Lists the graphics commands of some frames. A host page captures them, with tags of ours in between that tell what they
/// are for, and sends them when the profile has been stopped.
class WebGLFrameDebugProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLFrameDebugProfile;

    /// They share their numbers with the commands.
    enum class FrameTag {
        FrameStart = 10000,
        MonitorRenderBegin = 1000,
        MainCamera = 1001,
        UICamera = 1002,
        UISceneCamera = 1003,
        DefaultCamera = 1004,
        MonitorRenderEnd = 1005
    };

    /// What a host page does: start capturing, stop it, and put a tag between the commands.
    void SetFrameDebugAction(const Callback<void()>& startAction, const Callback<void()>& stopAction,
                             const Callback<void(int)>& addFrameTagAction);

    void Start() override;
    /// The callback waits for the page.
    void Stop(const ReportComplete& callback) override;
    void Update() override { AddFrameTag(FrameTag::FrameStart); }

    void OnPipelineMonitorRenderBegin() { AddFrameTag(FrameTag::MonitorRenderBegin); }
    void OnPipelineMonitorRenderEnd() { AddFrameTag(FrameTag::MonitorRenderEnd); }
    void OnCameraRenderBegin(Camera& camera);

    // From the page, in any state.

    /// The names of the commands by their numbers, with blanks between them.
    void SetFrameDebugGLCmdNames(const std::string& glCmdNames);
    /// "12;7,2;1000": numbers of commands and tags, some with a parameter.
    void OnCaptureFrameDebugCmdData(const std::string& frameCmdData);

private:
    void AddFrameTag(FrameTag tag) const;
    /// Nothing when the commands can't be read.
    std::optional<std::string> WriteListing(std::string_view commands) const;

    Callback<void()> startAction, stopAction;
    Callback<void(int)> addFrameTagAction;
    ReportComplete reportCallback;
    std::vector<std::string> cmdNames;
};

}    // namespace client
