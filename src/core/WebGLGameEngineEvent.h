#pragma once

#include <string>

#include "core/Client.h"

namespace client {

/// The player's progress, as the scripts report it. Caches, downloads, warm-up and profiles depend on it.
class WebGLGameEngineEvent {
public:
    enum class LoginStepAction {
        None,
        LoginStep_OpenLoginView,
        LoginStep_StartGame,
        LoginStep_CloseLoginView,
        LoginStep_EnterGameScene
    };

    // The role that is logged in. -1 before the login.
    inline static int roleLevel = -1;
    inline static int roleProf = -1;
    inline static int roleSex = -1;

    inline static bool isInFullScreenView = false;
    inline static LoginStepAction loginStepAction = LoginStepAction::None;

    static void Describe();

    /// Takes a login step by its name. Other names are only logged.
    static void OnExcute(const std::string& action);
    static void OnEnterGameScene();
    static void OnSetNowRole(int level, int prof, int sex);
    static void OnReqRoleLogin(int level, int prof, int sex);
    static void OnRoleInfoAck(int level) { roleLevel = level; }
    static void OnRoleLevelUp(int level);
    /// Frames have no time budgets while the loading screen is open.
    static void OnOpenLoadingSceneView();
    static void OnCloseLoadingSceneView();
    static void SetIsInFullScreenView(bool isFullScreen);
    static void OnOtherEvent(const std::string& eventName);
    static void LogStep(const std::string& step);
    static void OnGameStop();
};

}    // namespace client
