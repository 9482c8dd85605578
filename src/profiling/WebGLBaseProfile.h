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

/// All profiles, in the order in which the hub calls them.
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

/// A profile, which measures one part of the client in profile mode. Each class defines its `type`. It records nothing until it
/// is started. A restart destroys it, so tie callbacks that may run later to its `lifeline`.
class WebGLBaseProfile {
public:
    virtual ~WebGLBaseProfile() = default;
    bool IsOpen() const { return isOpen; }

    /// Called when the game restarts.
    virtual void OnGameStop() {}
    /// Called once for profiles with buttons of their own. These are copies of `btnTemplate` and follow `btn`, the profile's
    /// main button in the window. `consoleText` shows messages.
    virtual void SetView(SceneObject& /*btnTemplate*/, Text& /*consoleText*/, Button& /*btn*/) {}
    virtual void Start() {}
    /// Ends the recording and uploads the report. The window waits for the callback.
    virtual void Stop(const ReportComplete& /*callback*/) {}
    /// Called once a frame. This and the next two functions are called only while the hub is open.
    virtual void Update() {}
    virtual void AddEventName(const std::string& /*eventName*/) {}
    virtual void OnEnterGameScene() {}
    /// Adds a section to the combined report. `stringBuilder` stays valid until the callback is called.
    virtual void GenerateReport(std::string& /*stringBuilder*/, const ReportComplete& callBack) { callBack(true, ""); }

protected:
    bool isOpen = false;
    Lifeline lifeline;
};

}    // namespace client
