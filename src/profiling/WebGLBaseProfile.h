#pragma once

#include <string>

#include "core/Client.h"
#include "engine/base/Lifeline.h"
#include "profiling/ReportFile.h"

namespace engine {
class Button;
class SceneObject;
class Text;
}    // namespace engine

namespace client {

/// All profiles there are, in the order in which the hub calls them.
enum class WebGLProfileType {
    WebGLLuaProfile,
    WebGLFpsProfile,
    WebGLErrorLogProfile,
    WebGLCpuProfile,
    WebGLGLRenderInfoProfile,
    WebGLMemoryProfile,
    WebGLDownloadProfile,
    WebGLLoadProfile,
    WebGLAssetProfile,
    WebGLGoProfile,
    WebGLABProfile,
    WebGLLoginProfile,
    WebGLPowerProfile,
    WebGLParticleSystemProfile,
    WebGLSkinProfile,
    WebGLEffectProfile,
    WebGLSceneProfile,
    WebGLUIProfile,
    WebGLFrameDebugProfile,
    WebGLVerifyProfiles,
    WebGLSocketProfiles,
    WebGLShaderProfiles,
    MaxCount
};

/// One of the profiles that watch the client in profile mode. It names its `type`; its feeds record nothing while it is
/// not started. A restart drops it, so what may come later goes through its `lifeline`.
class WebGLBaseProfile {
public:
    virtual ~WebGLBaseProfile() = default;
    bool IsOpen() const { return isOpen; }

    /// The game restarts.
    virtual void OnGameStop() {}
    /// For profiles with buttons of their own, once: what to copy for them, the line that tells how things went, and the
    /// profile's button in the window, behind which the copies belong.
    virtual void SetView(SceneObject& /*btnTemplate*/, Text& /*consoleText*/, Button& /*btn*/) {}
    virtual void Start() {}
    /// Ends the recording, and uploads what it has. The window waits for the callback.
    virtual void Stop(const ReportComplete& /*callback*/) {}
    /// Once a frame while the hub is open, like the next two when their time has come.
    virtual void Update() {}
    virtual void AddEventName(const std::string& /*eventName*/) {}
    virtual void OnEnterGameScene() {}
    /// Adds what it has to say to the combined report, whose text stays where it is until the callback comes.
    virtual void GenerateReport(std::string& /*stringBuilder*/, const ReportComplete& callBack) { callBack(true, ""); }

protected:
    bool isOpen = false;
    Lifeline lifeline;
};

}    // namespace client
