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

    static WebGLBaseProfile& GetProfile(WebGLProfileType type);
    /// Takes the place of the one that is there.
    static void CreateProfile(WebGLProfileType type);
    /// The full name of the type's class.
    static std::string GetClassName(WebGLProfileType type);

    /// Heads the names of all report files. The scripts know it.
    static const std::string& GetTitle();
    /// Where reports go, and for which game.
    static void SetReportUrl(const std::string& url, const std::string& id);
    static const std::string& GetReportGameId();
    /// Fetches a file that all devices share; the game's id goes before each dot of its name. A status of 404 says that
    /// there is none yet. The answer may come after a restart: tie the callback to your `lifeline`.
    static void DownloadFile(const std::string& fileName, const std::function<void(const WebAnswer& answer)>& callback);

    // What the device and the scripts do for the profiles; the window brings it. Without it the answers are 0, and the
    // battery's never comes.
    using GetBatteryAction = Callback<void(Callback<void(int)> callback)>;
    using GetPixelRatioAction = Callback<float()>;
    using ChangePixelRatioAction = Callback<void(float)>;
    using LuaCollectgarbageAction = Callback<double(std::string option)>;
    static void SetSystemBatteryAsyncAction(const GetBatteryAction& action);
    static void SetPixelRatioAction(const GetPixelRatioAction& getAction, const ChangePixelRatioAction& setAction);
    static void SetLuaCollectgarbageAction(const LuaCollectgarbageAction& action);
    /// The level may come at once.
    static void GetSystemBatteryAsync(const Callback<void(int level)>& callback);
    static float GetPixelRatio();
    static void SetPixelRatio(float pixelRatio);
    /// In KB.
    static double GetLuaMem();
    static void SetLuaGCState(bool isLuaGC);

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

private:
    struct Host;
    static Host host;
};

}    // namespace client
