#pragma once

#include <string>
#include <vector>

#include "engine/object/SceneObject.h"
#include "profiling/ShowText.h"
#include "profiling/WebGLBaseProfile.h"

namespace client {

/// A profile with buttons of its own. They stand in the window behind the one that opens and closes it, and show while it is
/// open; closing it sends nothing.
///     void WebGLPowerProfile::CreateView() {
///         luaGCLabel = AddButton("LuaGC", "暂停LuaGC", [this] { OnClickLuaGCBtn(); });
///     }
class PanelProfile : public WebGLBaseProfile {
public:
    void SetView(SceneObject& btnTemplate, Text& consoleText, Button& btn) override;
    void Start() override;
    void Stop(const ReportComplete& callback) override;

protected:
    /// Adds the buttons, when the profile is opened for the first time.
    virtual void CreateView() = 0;
    /// The new button's label; null without a window. `name` is that of its object.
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
