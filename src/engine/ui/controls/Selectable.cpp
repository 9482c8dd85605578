/*
 * Turns pointer, focus and group events into one state of a control and shows it on its graphic,
 * as a tint or as a sprite. The handlers change flags and call `Refresh`, which lets `GetState`
 * choose the state and hands it to the virtual `ShowState`. The focus itself belongs to the
 * `EventSystem`, which reports it back through `OnSelect` and `OnDeselect`. Enabled controls stand
 * in a shared list, where `OnMove` looks for a neighbour.
 */
#include "engine/ui/controls/Selectable.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/Image.h"

namespace engine {
namespace {

// Doesn't own its entries: they are added in `OnEnabled` and must leave in `OnDisabled`, before
// they are destroyed.
std::vector<Selectable*> runningSelectables;

Routine Fade(Ref<Graphic> graphic, Color to, float seconds) {
    // Starts from the tint that is shown, so a fade that replaces another one doesn't jump. With
    // 0.1 seconds and frames of 0.04 the parts are 0.4, 0.8 and, limited, 1.
    const Color from = graphic->GetRenderer().GetTint();
    for (float time = 0; time < seconds;) {
        co_await NextFrame();
        time += Clock::UnscaledFrameTime();
        if (!graphic) co_return;
        graphic->GetRenderer().SetTint(Color::Mix(from, to, Clamp01(time / seconds)));
    }
}

}    // namespace

void ColorBlock::Describe() {
    Description<ColorBlock>("ColorBlock")
        .Field("normalColor", &ColorBlock::normalColor)
        .Field("highlightedColor", &ColorBlock::highlightedColor)
        .Field("pressedColor", &ColorBlock::pressedColor)
        .Field("selectedColor", &ColorBlock::selectedColor)
        .Field("disabledColor", &ColorBlock::disabledColor)
        .Field("colorMultiplier", &ColorBlock::colorMultiplier)
        .Field("fadeDuration", &ColorBlock::fadeDuration);
}

void SpriteState::Describe() {
    Description<SpriteState>("SpriteState")
        .Field("highlightedSprite", &SpriteState::highlightedSprite)
        .Field("pressedSprite", &SpriteState::pressedSprite)
        .Field("selectedSprite", &SpriteState::selectedSprite)
        .Field("disabledSprite", &SpriteState::disabledSprite);
}

void Selectable::Describe() {
    DescribeEnum<Transition>(
        "Selectable.Transition",
        {{"None", Transition::None}, {"ColorTint", Transition::ColorTint}, {"SpriteSwap", Transition::SpriteSwap}});
    ColorBlock::Describe();
    SpriteState::Describe();
    Description<Selectable>("Selectable")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Field("interactable", &Selectable::isInteractable, &Selectable::SetInteractable)
        .Stored("targetGraphic", &Selectable::targetGraphic)
        .Property("targetGraphic", &Selectable::GetTargetGraphic, &Selectable::SetTargetGraphic)
        .Field("transition", &Selectable::transition, &Selectable::SetTransition)
        .Field("colors", &Selectable::colors, &Selectable::SetColors)
        .Field("spriteState", &Selectable::spriteState, &Selectable::SetSpriteState)
        .Method("IsInteractable", &Selectable::IsInteractable)
        .Method("Select", &Selectable::Select)
        .Method("OnPointerDown", &Selectable::OnPointerDown)
        .Method("OnPointerUp", &Selectable::OnPointerUp);
}

Graphic* Selectable::GetTargetGraphic() const { return targetGraphic ? targetGraphic.Get() : owner.GetComponent<Graphic>(); }

void Selectable::SetTargetGraphic(Graphic* graphic) {
    if (targetGraphic == graphic) return;
    // Asks the method and not the field, so that the default graphic loses its tint, too.
    if (Graphic* old = GetTargetGraphic()) old->GetRenderer().SetTint(white);
    targetGraphic = graphic;
    Refresh(true);
}

void Selectable::SetInteractable(bool value) {
    if (std::exchange(isInteractable, value) == value) return;
    if (!value && isSelected && EventSystem::Current()) EventSystem::Current()->SetSelectedObject(nullptr);
    Refresh(false);
}

void Selectable::SetTransition(Transition value) {
    if (std::exchange(transition, value) != value) Refresh(true);
}

void Selectable::SetColors(const ColorBlock& value) {
    colors = value;
    Refresh(true);
}

void Selectable::SetSpriteState(const SpriteState& value) {
    // Has to come first: `ShowState` wouldn't find the sprite of the old set among the new ones
    // and would keep it as the normal one.
    if (isSwapped) Selectable::ShowState(SelectionState::Normal, true);
    spriteState = value;
    Refresh(true);
}

SelectionState Selectable::GetState() const {
    // The order decides: a pressed control is shown as pressed even if it has the focus or the
    // pointer has left it, and one with the focus isn't highlighted.
    if (!IsInteractable()) return SelectionState::Disabled;
    if (isPointerDown) return SelectionState::Pressed;
    if (isSelected) return SelectionState::Selected;
    return isPointerInside ? SelectionState::Highlighted : SelectionState::Normal;
}

void Selectable::Select() {
    if (EventSystem* system = EventSystem::Current()) system->SetSelectedObject(&owner);
}

void Selectable::Refresh(bool instant) {
    // A hidden control shows nothing now; `OnEnabled` catches up.
    if (IsActiveAndEnabled()) ShowState(GetState(), instant);
}

void Selectable::ShowState(SelectionState state, bool instant) {
    Graphic* graphic = GetTargetGraphic();
    if (!graphic) return;
    const int number = static_cast<int>(state);
    if (transition == Transition::ColorTint) {
        // In the order of `SelectionState`, as is the list of sprites below.
        const Color wanted[] = {colors.normalColor, colors.highlightedColor, colors.pressedColor, colors.selectedColor,
                                colors.disabledColor};
        Color color = wanted[number] * colors.colorMultiplier;
        // The multiplier changes the colour only; the alpha of 0.5 of a disabled control stays
        // 0.5.
        color.a = wanted[number].a;
        FadeTo(color, instant ? 0 : colors.fadeDuration);
    } else if (auto* image = As<Image>(graphic); image && transition == Transition::SpriteSwap) {
        const Ref<Sprite> sprites[] = {nullptr, spriteState.highlightedSprite, spriteState.pressedSprite,
                                       spriteState.selectedSprite, spriteState.disabledSprite};
        // If other code has set another sprite, that one becomes the normal one.
        const Ref<Sprite> shown = image->GetSprite();
        // Null needs its own test, as the first entry of the list is null and would be found. A
        // state without a sprite shows the normal one and doesn't count as swapped.
        if (!isSwapped || !shown || std::find(std::begin(sprites), std::end(sprites), shown) == std::end(sprites))
            normalSprite = shown;
        isSwapped = static_cast<bool>(sprites[number]);
        image->SetSprite(isSwapped ? sprites[number] : normalSprite);
    }
}

void Selectable::FadeTo(const Color& color, float seconds) {
    // Before the comparison, or a running fade would go on to its old colour after the early
    // return.
    StopRoutine(std::exchange(fade, 0));
    Graphic* graphic = GetTargetGraphic();
    if (graphic->GetRenderer().GetTint() == color) return;
    if (seconds > 0)
        fade = StartRoutine(Fade(graphic, color, seconds));
    else
        graphic->GetRenderer().SetTint(color);
}

void Selectable::OnPointerDown(PointerEventData& data) {
    if (data.button != InputButton::Left) return;
    if (IsInteractable()) Select();
    // Noted even if the control isn't interactable, so it appears pressed if it becomes so during
    // the press.
    isPointerDown = true;
    Refresh(false);
}

void Selectable::OnPointerUp(PointerEventData& data) {
    if (data.button != InputButton::Left) return;
    isPointerDown = false;
    Refresh(false);
}

void Selectable::OnPointerEnter(PointerEventData&) {
    isPointerInside = true;
    Refresh(false);
}

void Selectable::OnPointerExit(PointerEventData&) {
    isPointerInside = false;
    Refresh(false);
}

void Selectable::OnSelect(BaseEventData&) {
    isSelected = true;
    Refresh(false);
}

void Selectable::OnDeselect(BaseEventData&) {
    isSelected = false;
    Refresh(false);
}

void Selectable::OnMove(AxisEventData& data) {
    // Selects the nearest control in that direction. Controls further to the side count as farther away.
    const Vector3 way(data.moveVector, 0);
    Selectable* best = nullptr;
    float bestScore = 0;
    for (Selectable* other : runningSelectables) {
        if (other == this || !other->IsInteractable()) continue;
        const Vector3 distance = other->GetTransform().GetPosition() - GetTransform().GetPosition();
        // The direction turns with the control.
        const float along = glm::dot(distance, GetTransform().GetRotation() * way);
        // Nearness and direction in one number: 10 units straight ahead give 10 / 100 = 0.1, 10
        // ahead and 10 to the side 10 / 200 = 0.05. Controls behind get 0 and are not chosen, and
        // the first of equals wins.
        const float score = along <= 0 ? 0 : along / std::max(glm::dot(distance, distance), 1e-6f);
        if (score <= bestScore) continue;
        bestScore = score;
        best = other;
    }
    if (best) best->Select();
}

void Selectable::OnEnabled() {
    runningSelectables.push_back(this);
    // Groups and focus may have changed while it was disabled, so both are asked for anew.
    areGroupsAllowing = CanvasGroup::IsInteractableAt(owner);
    isPointerInside = isPointerDown = false;
    const EventSystem* system = EventSystem::Current();
    isSelected = system && system->GetSelectedObject() == &owner;
    Refresh(true);
}

void Selectable::OnDisabled() {
    std::erase(runningSelectables, this);
    isPointerInside = isPointerDown = isSelected = false;
    // `Refresh` does nothing for a control that isn't enabled, so the plain look is restored
    // directly.
    if (Graphic* graphic = GetTargetGraphic(); graphic && transition == Transition::ColorTint)
        graphic->GetRenderer().SetTint(white);
    else if (isSwapped)
        Selectable::ShowState(SelectionState::Normal, true);
}

void Selectable::OnCanvasGroupChanged() {
    const bool isAllowed = CanvasGroup::IsInteractableAt(owner);
    // The focus stays with a control that a group disables, so it can appear selected again when
    // the group allows it.
    if (std::exchange(areGroupsAllowing, isAllowed) != isAllowed) Refresh(false);
}

}    // namespace engine
