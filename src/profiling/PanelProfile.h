#pragma once

#include <string>
#include <vector>

#include "engine/object/SceneObject.h"
#include "profiling/ShowText.h"
#include "profiling/WebGLBaseProfile.h"

namespace client {

/// A profile with buttons of its own. They follow the profile's main button in the window and are visible while the profile is
/// open. Closing the profile uploads nothing.
///     void WebGLPowerProfile::CreateView() {
///         luaGCLabel = AddButton("LuaGC", "暂停LuaGC", [this] { OnClickLuaGCBtn(); });
///     }
class PanelProfile : public WebGLBaseProfile {
public:
    void SetView(SceneObject& btnTemplate, Text& consoleText, Button& btn) override;
    void Start() override;
    void Stop(const ReportComplete& callback) override;

protected:
    /// Called when the profile is opened for the first time, to add the buttons.
    virtual void CreateView() = 0;
    /// Returns the label of the new button, or null without a window. `name` is the name of its object.
    Ref<Text> AddButton(const std::string& name, const std::string& label, const Callback<void()>& onClick);
    void Tell(const std::string& text) const { ShowText(consoleText, text); }

    Ref<Text> consoleText;

private:
    void ShowButtons(bool isShown) const;

    Ref<SceneObject> btnTemplate;
    Ref<Button> parentBtn;
    std::vector<Ref<SceneObject>> viewList;
    bool isViewCreated = false;
};

}    // namespace client
