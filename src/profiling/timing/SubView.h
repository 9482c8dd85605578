#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace engine {
class Button;
class Text;
}    // namespace engine

namespace client {

/// The buttons that a profile adds to the window, behind its own one, and what it tells there.
///     const Ref<Text> label = view.Add("Overdraw", "开启Overdraw", lifeline.Tie([this] { Switch(); }));
///     SubView::SetText(label, "结束Overdraw");
/// Without a window, and after its end, all this does nothing.
class SubView {
public:
    void SetView(SceneObject& btnTemplate, Text& consoleText, Button& btn);
    /// The new button's label. `name` is that of its object.
    Ref<Text> Add(const std::string& name, const std::string& label, const std::function<void()>& onClick);
    void Show(bool isShown) const;
    void Tell(const std::string& text) const { SetText(consoleText, text); }
    static void SetText(const Ref<Text>& text, const std::string& value);

private:
    Ref<SceneObject> btnTemplate;
    Ref<Text> consoleText;
    Ref<Button> parentBtn;
    std::vector<Ref<SceneObject>> viewList;
};

}    // namespace client
