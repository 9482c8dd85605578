#include "profiling/PanelProfile.h"

#include "engine/ui/controls/Button.h"

namespace client {

void PanelProfile::SetView(SceneObject& newTemplate, Text& newConsoleText, Button& btn) {
    btnTemplate = &newTemplate;
    consoleText = &newConsoleText;
    parentBtn = &btn;
}

void PanelProfile::Start() {
    isOpen = true;
    ShowButtons(true);
    if (!std::exchange(isViewCreated, true)) CreateView();
}

void PanelProfile::Stop(const ReportComplete& callback) {
    isOpen = false;
    ShowButtons(false);
    callback(true, "");
}

Ref<Text> PanelProfile::AddButton(const std::string& name, const std::string& label, const Callback<void()>& onClick) {
    if (!btnTemplate || !parentBtn) return {};
    SceneObject& view = Clone(*btnTemplate, btnTemplate->GetParent());
    view.name = name;
    view.SetActive(true);
    viewList.push_back(&view);
    view.SetSiblingIndex(parentBtn->owner.GetSiblingIndex() + static_cast<int>(viewList.size()));
    if (Button* button = view.GetComponentInChildren<Button>(true)) {
        button->onClick.RemoveAllListeners();
        button->onClick.AddListener(lifeline.Tie(onClick));
    }
    const Ref<Text> text = view.GetComponentInChildren<Text>(true);
    ShowText(text, label);
    return text;
}

void PanelProfile::ShowButtons(bool isShown) const {
    for (const Ref<SceneObject>& view : viewList)
        if (view) view->SetActive(isShown);
}

}    // namespace client
