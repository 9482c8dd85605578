#pragma once

#include <string>

#include "engine/object/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "profiling/WebGLBaseProfile.h"

namespace client {

/// The parts of the window that a profile with buttons of its own needs.
class ProfilePanel {
public:
    ProfilePanel() {
        SceneObject::Create("Before", &panel);
        SceneObject::Create("After", &panel);
        own.SetSiblingIndex(1);
    }

    void Open(WebGLBaseProfile& profile) {
        profile.SetView(copied, *console, *own.GetComponent<Button>());
        profile.Start();
        copied.SetActive(false);
    }
    /// The labels of all visible buttons, in their order.
    std::string Labels() const {
        std::string labels;
        for (SceneObject* object : panel.GetChildren())
            if (Text* text = object->IsActive() ? object->GetComponentInChildren<Text>() : nullptr)
                labels += text->GetText() + '|';
        return labels;
    }
    void Click(const std::string& name) const { panel.Find(name)->GetComponent<Button>()->onClick.Invoke(); }
    std::string Label(const std::string& name) const { return panel.Find(name)->GetComponentInChildren<Text>()->GetText(); }
    std::string Console() const { return console->GetText(); }

private:
    static SceneObject& MakeButton(SceneObject& panel, const char* label) {
        SceneObject& object = SceneObject::Create(label, &panel);
        object.AddComponent<Button>();
        SceneObject::Create("Text", &object).AddComponent<Text>()->SetText(label);
        return object;
    }

    SceneObject& panel = SceneObject::Create("Panel");
    SceneObject& own = MakeButton(panel, "own");
    SceneObject& copied = MakeButton(panel, "copied");
    Text* console = SceneObject::Create("Console").AddComponent<Text>();
};

}    // namespace client
