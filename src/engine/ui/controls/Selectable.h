#pragma once

#include "engine/ui/events/EventHandlers.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/Sprite.h"

namespace engine {

enum class SelectionState { Normal, Highlighted, Pressed, Selected, Disabled };
enum class Transition { None, ColorTint, SpriteSwap };

/// How a control looks in each state. The colours multiply that of its graphic.
struct ColorBlock {
    Color normalColor = white, highlightedColor{0.96f, 0.96f, 0.96f, 1}, pressedColor{0.78f, 0.78f, 0.78f, 1};
    Color selectedColor = white, disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    float colorMultiplier = 1;
    float fadeDuration = 0.1f;
    static void Describe();
    friend bool operator==(const ColorBlock&, const ColorBlock&) = default;
};
struct SpriteState {
    Ref<Sprite> highlightedSprite, pressedSprite, selectedSprite, disabledSprite;
    static void Describe();
    friend bool operator==(const SpriteState&, const SpriteState&) = default;
};

/// Base class of all controls that can be pressed or selected, such as buttons and toggles.
class Selectable : public UIBehaviour,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public PointerEnterHandler,
                   public PointerExitHandler,
                   public SelectHandler,
                   public DeselectHandler,
                   public MoveHandler {
public:
    static void Describe();

    /// Its own setting only; a canvas group above can disable it, too.
    bool IsInteractableItself() const { return isInteractable; }
    void SetInteractable(bool value);
    bool IsInteractable() const { return isInteractable && areGroupsAllowing; }

    /// The graphic that shows the state; by default the one on its object.
    Graphic* GetTargetGraphic() const;
    void SetTargetGraphic(Graphic* graphic);
    Transition GetTransition() const { return transition; }
    void SetTransition(Transition value);
    const ColorBlock& GetColors() const { return colors; }
    void SetColors(const ColorBlock& value);
    const SpriteState& GetSpriteState() const { return spriteState; }
    void SetSpriteState(const SpriteState& value);

    SelectionState GetState() const;
    /// Gives it the keyboard focus.
    void Select();

    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;
    void OnPointerEnter(PointerEventData& data) override;
    void OnPointerExit(PointerEventData& data) override;
    void OnSelect(BaseEventData& data) override;
    void OnDeselect(BaseEventData& data) override;
    void OnMove(AxisEventData& data) override;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnCanvasGroupChanged() override;
    void OnParentChanged() override { OnCanvasGroupChanged(); }

protected:
    /// Called for every event that could change the state, even if the state stays the same.
    virtual void ShowState(SelectionState state, bool instant);
    void Refresh(bool instant);

private:
    void FadeTo(const Color& color, float seconds);

    Ref<Graphic> targetGraphic;
    Transition transition = Transition::ColorTint;
    ColorBlock colors;
    SpriteState spriteState;
    Ref<Sprite> normalSprite;
    bool isSwapped = false;
    bool isInteractable = true, areGroupsAllowing = true;
    bool isPointerInside = false, isPointerDown = false, isSelected = false;
    int fade = 0;
};

}    // namespace engine
