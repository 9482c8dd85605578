#include "profiling/timing/SubView.h"

#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"

namespace client {

void SubView::SetView(SceneObject& newTemplate, Text& newConsoleText, Button& btn) {
    btnTemplate = &newTemplate;
    consoleText = &newConsoleText;
    parentBtn = &btn;
}

Ref<Text> SubView::Add(const std::string& name, const std::string& label, const std::function<void()>& onClick) {
    if (!btnTemplate || !parentBtn) return {};
    SceneObject& view = Clone(*btnTemplate, btnTemplate->GetParent());
    view.name = name;
    view.SetActive(true);
    viewList.push_back(&view);
    view.SetSiblingIndex(parentBtn->owner.GetSiblingIndex() + static_cast<int>(viewList.size()));
    if (Button* button = view.GetComponentInChildren<Button>(true)) {
        button->onClick.RemoveAllListeners();
        button->onClick.AddListener(onClick);
    }
    const Ref<Text> text = view.GetComponentInChildren<Text>(true);
    SetText(text, label);
    return text;
}

void SubView::Show(bool isShown) const {
    for (const Ref<SceneObject>& view : viewList)
        if (view) view->SetActive(isShown);
}

void SubView::SetText(const Ref<Text>& text, const std::string& value) {
    if (text) text->SetText(value);
}

}    // namespace client
