#pragma once

#include "engine/ui/controls/Selectable.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"

namespace engine {

/// One choice out of several, which are shown in a list.
///
/// The list is a copy of `template`: an inactive tree that holds one toggle, the template of the rows. Each row shows its
/// option in its copies of `itemText` and `itemImage`. A click outside the list closes it.
class Dropdown : public Selectable, public PointerClickHandler, public SubmitHandler, public CancelHandler {
public:
    struct Option {
        std::string text;
        Ref<Sprite> image;
    };
    static void Describe();

    int GetValue() const { return value; }
    void SetValue(int index);
    void SetValueWithoutNotify(int index);
    Event<int> onValueChanged;

    const std::vector<Option>& GetOptions() const { return options; }
    void SetOptions(const std::vector<Option>& newOptions);
    void AddOptions(const std::vector<std::string>& texts);

    void Show();
    void Hide();
    bool IsExpanded() const { return static_cast<bool>(list); }
    /// Call it after changing sorting orders on a screen, so that an open list stays on top.
    static void LiftOpenLists();

    void OnPointerClick(PointerEventData& data) override;
    void OnSubmit(BaseEventData&) override { Show(); }
    void OnCancel(BaseEventData&) override { Hide(); }
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    virtual Ref<SceneObject> CreateDropdownList(SceneObject& pattern) { return &Clone(pattern, pattern.GetParent()); }
    virtual void DestroyDropdownList(SceneObject& opened) { Destroy(&opened); }

private:
    void ShowValue();
    /// Draws the list and its blocker over everything else on the screen.
    void LiftList();
    void AddRow(SceneObject& pattern, int index);
    void Choose(int index);

    Ref<RectTransform> listTemplate;
    Ref<Text> captionText, itemText;
    Ref<Image> captionImage, itemImage;
    std::vector<Option> options;
    int value = 0;
    Ref<SceneObject> list;       // while it is open
    Ref<SceneObject> blocker;    // takes clicks outside the list
};

}    // namespace engine
