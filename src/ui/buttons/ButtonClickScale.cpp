#include "ui/buttons/ButtonClickScale.h"

#include "engine/object/Describe.h"
#include "engine/tween/TweenManager.h"
#include "engine/ui/controls/Selectable.h"
#include "ui/graphics/UIBlock.h"

namespace client {
namespace {

constexpr float seconds = 0.05f;

}    // namespace

void ButtonClickScale::Describe() {
    Description<ButtonClickScale>("ButtonClickScale")
        .Base<Component>()
        .Field("ClickUpScale", &ButtonClickScale::ClickUpScale)
        .Field("ClickDownScale", &ButtonClickScale::ClickDownScale);
}

void ButtonClickScale::OnCreated() {
    // Presses only arrive if the object has a graphic that can be hit.
    if (auto* graphic = owner.GetComponent<Graphic>())
        graphic->isRaycastTarget = true;
    else
        owner.AddComponent<UIBlock>();
}

void ButtonClickScale::OnPointerDown(PointerEventData&) {
    const auto* control = owner.GetComponent<Selectable>();
    if (control && control->IsInteractable()) ScaleTo(ClickDownScale);
}

void ButtonClickScale::OnPointerUp(PointerEventData&) { ScaleTo(ClickUpScale); }

void ButtonClickScale::ScaleTo(float scale) {
    if (tween) tween->Kill();
    const Ref<Transform> transform = &GetTransform();
    tween = &TweenManager::To([transform] { return transform ? transform->GetLocalScale() : Vector3(1); },
                              [transform](const Vector3& value) {
                                  if (transform) transform->SetLocalScale(value);
                              },
                              Vector3(scale), seconds)
                 .SetRecyclable();
}

void ButtonClickScale::OnDisabled() {
    if (tween) tween->Kill();
    GetTransform().SetLocalScale(Vector3(ClickUpScale));
}

}    // namespace client
