#pragma once

#include <string>

#include "core/Client.h"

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
/// not started.
class WebGLBaseProfile {
public:
    virtual ~WebGLBaseProfile() = default;
    bool IsOpen() const { return isOpen; }

    // From the hub, while that is open.
    virtual void Update() {}
    virtual void AddEventName(const std::string& /*eventName*/) {}
    virtual void OnEnterGameScene() {}
    virtual void OnGameStop() {}

protected:
    bool isOpen = false;
};

}    // namespace client
