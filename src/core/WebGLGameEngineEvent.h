#pragma once

#include <string>

#include "core/Client.h"

namespace client {

/// Where the player is, as the scripts tell it. Caches, downloads, warm-up and profiles go by it.
class WebGLGameEngineEvent {
public:
    enum class LoginStepAction {
        None,
        LoginStep_OpenLoginView,
        LoginStep_StartGame,
        LoginStep_CloseLoginView,
        LoginStep_EnterGameScene
    };

    // Of the role that is logged in; -1 before.
    inline static int roleLevel = -1;
    inline static int roleProf = -1;
    inline static int roleSex = -1;

    inline static bool isInFullScreenView = false;
    inline static LoginStepAction loginStepAction = LoginStepAction::None;

    static void Describe();

    /// A step of the login by its name; others are only logged.
    static void OnExcute(const std::string& action);
    static void OnEnterGameScene();
    static void OnSetNowRole(int level, int prof, int sex);
    static void OnReqRoleLogin(int level, int prof, int sex);
    static void OnRoleInfoAck(int level) { roleLevel = level; }
    static void OnRoleLevelUp(int level);
    /// While the player waits for a scene, frames may take as long as they need.
    static void OnOpenLoadingSceneView();
    static void OnCloseLoadingSceneView();
    static void SetIsInFullScreenView(bool isFullScreen);
    static void OnOtherEvent(const std::string& eventName);
    static void LogStep(const std::string& step);
    static void OnGameStop();
};

}    // namespace client
