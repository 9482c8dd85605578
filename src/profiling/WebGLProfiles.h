#pragma once

#include <array>
#include <memory>

#include "profiling/WebGLBaseProfile.h"

namespace engine {
class Camera;
class Transform;
}    // namespace engine

namespace client {

class IActorRender;
class SRPEffect;

/// The hub of the profiles. Everybody tells it what matters to one of them; outside profile mode it is closed, and each
/// call ends with one test. Main thread only.
///     WebGLProfiles::GetProfile<WebGLLoadProfile>().OnLoadStart(bundleName, assetName, priority, true);
class WebGLProfiles {
public:
    /// The one profile of that class, made when it is first asked for. It is there while the hub is closed too.
    template <class Profile>
    static Profile& GetProfile() {
        std::unique_ptr<WebGLBaseProfile>& profile = profileList[static_cast<std::size_t>(Profile::type)];
        if (!profile) profile = std::make_unique<Profile>();
        return static_cast<Profile&>(*profile);
    }

    /// Heads the names of all report files. The scripts know it.
    static const std::string& GetTitle();

    /// Begins with new profiles.
    static void OpenProfile();
    static void Update();
    /// Closes the hub and drops the profiles.
    static void OnGameStop();

    static void OnGameUpdateBegin();
    static void OnGameUpdateEnd();
    static void OnPipelineMonitorRenderBegin();
    static void OnPipelineMonitorRenderEnd();
    static void OnCameraRenderBegin(Camera& camera);
    static void OnEffectEnable(SRPEffect& effect);
    static void OnEffectDisable(SRPEffect& effect);
    static void OnEffectDestroy(SRPEffect& effect);
    static void OnActorEnable(IActorRender& actor);
    static void OnActorDisable(IActorRender& actor);
    static void OnActorDestroy(IActorRender& actor);
    static void OnSceneFocusTransformChange(Transform* focus);
    static void OnLoadSceneBegin(const std::string& sceneName);
    static void OnLoadSceneEnd(const std::string& sceneName);
    static void OnEnterGameScene();
    static void OnOtherEvent(const std::string& eventName);
    static void OnRoleLevelUp(int level);
    static void OnNetClientProcessReadBufferBegin();
    static void OnNetClientProcessReadBufferEnd();

    static inline bool isOpen = false;
    /// By type; empty until it is asked for.
    static inline std::array<std::unique_ptr<WebGLBaseProfile>, static_cast<std::size_t>(WebGLProfileType::MaxCount)> profileList;
};

}    // namespace client
