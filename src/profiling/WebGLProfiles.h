#pragma once

#include <array>
#include <functional>
#include <memory>

#include "profiling/WebGLBaseProfile.h"

namespace engine {
class Camera;
class Transform;
struct WebAnswer;
}    // namespace engine

namespace client {

class IActorRender;
class SRPEffect;

/// The hub of the profiles. The client reports events to it, and it passes them on to the profiles. Outside profile mode it is
/// closed, and a call costs only one check. Main thread only.
///     WebGLProfiles::GetProfile<WebGLLoadProfile>().OnLoadStart(bundleName, assetName, priority, true);
class WebGLProfiles {
public:
    /// The only profile of that class, created on first use, even while the hub is closed.
    template <class Profile>
    static Profile& GetProfile() {
        std::unique_ptr<WebGLBaseProfile>& profile = profileList[static_cast<std::size_t>(Profile::type)];
        if (!profile) profile = std::make_unique<Profile>();
        return static_cast<Profile&>(*profile);
    }

    static WebGLBaseProfile& GetProfile(WebGLProfileType type);
    /// Replaces the current profile of that type.
    static void CreateProfile(WebGLProfileType type);
    /// The full name of the type's class.
    static std::string GetClassName(WebGLProfileType type);

    /// The beginning of all report file names. The scripts supply it.
    static const std::string& GetTitle();
    /// The address for uploads, and the id of the game.
    static void SetReportUrl(const std::string& url, const std::string& id);
    static const std::string& GetReportGameId();
    /// Downloads a file that all devices share. The game's id is inserted before each dot of its name. The status 404 means
    /// that there is no such file yet. The answer may arrive after a restart: tie the callback to your `lifeline`.
    static void DownloadFile(const std::string& fileName, const std::function<void(const WebAnswer& answer)>& callback);

    // Functions of the device and the scripts for the profiles, set by the window. Until they are set, values are 0 and the
    // battery callback is never called.
    using GetBatteryAction = Callback<void(Callback<void(int)> callback)>;
    using GetPixelRatioAction = Callback<float()>;
    using ChangePixelRatioAction = Callback<void(float)>;
    using LuaCollectgarbageAction = Callback<double(std::string option)>;
    static void SetSystemBatteryAsyncAction(const GetBatteryAction& action);
    static void SetPixelRatioAction(const GetPixelRatioAction& getAction, const ChangePixelRatioAction& setAction);
    static void SetLuaCollectgarbageAction(const LuaCollectgarbageAction& action);
    /// The callback may run inside the call.
    static void GetSystemBatteryAsync(const Callback<void(int level)>& callback);
    static float GetPixelRatio();
    static void SetPixelRatio(float pixelRatio);
    /// In KB.
    static double GetLuaMem();
    static void SetLuaGCState(bool isLuaGC);

    /// Opens the hub with new profiles.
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
    /// By type. Null until the profile is first used.
    static inline std::array<std::unique_ptr<WebGLBaseProfile>, static_cast<std::size_t>(WebGLProfileType::MaxCount)> profileList;

private:
    struct Host;
    static Host host;
};

}    // namespace client
