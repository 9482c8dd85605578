#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "profiling/WebGLBaseProfile.h"

namespace engine::lua {
class State;
}

namespace client {

/// The window with a button for each profile. It opens only in profile mode, and opens the hub with it.
/// Its view is part of the first scene; `FindParts` lists the objects that it must have.
class ProfileWindow {
public:
    enum class ProfileState { None, Collect, Uploading, UploadFail, UploadSucc };
    struct ProfileItem {
        ProfileState state = ProfileState::None;
        WebGLProfileType profileType{};
        std::string name;
        bool isAutoOpen = false;    // starts with the game
        bool isSubView = false;     // has buttons of its own, which also upload its reports
        Ref<Button> button{};
        Ref<Text> text{};
        std::string startLable{}, stopLabel{};
        int sibingIndex = 0;    // of the button, when it was made
    };

    ProfileWindow() = default;
    ProfileWindow(const ProfileWindow&) = delete;
    ~ProfileWindow() { OnGameStop(); }

    void Initialize(const Ref<SceneObject>& window) { root = window; }
    void Open();
    /// Starts the profiles that record the game from its start.
    void StartGame(lua::State* luaState);
    void Update();
    void OnGameStop();

    /// Whether a profile is calling a script function right now.
    static bool IsAskingScripts() { return scriptCalls > 0; }

    void OnClickProfileBtn(ProfileItem& item);
    void StartProfile(ProfileItem& item);
    void StopProfile(ProfileItem& item);

private:
    class ScriptFunctions;
    static inline int scriptCalls = 0;

    void FindParts();
    void ConnectHub();
    void AddItem(ProfileItem item);

    Ref<SceneObject> root;    // the window's view
    Ref<Text> consoleText;
    Ref<Button> generateReportsBtn;
    Ref<SceneObject> background;
    Ref<SceneObject> itemBtn;       // copied for each profile
    Ref<SceneObject> subViewBtn;    // copied by profiles with buttons of their own
    bool isOpen = false;
    OrderedMap<std::string, ProfileItem> profileDic;    // by label
    Lifeline lifeline;
};

}    // namespace client
