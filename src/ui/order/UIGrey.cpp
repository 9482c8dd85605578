#include "ui/order/UIGrey.h"

#include "core/util/GameLayers.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"
#include "ui/order/IOverrideOrder.h"

namespace client {
namespace {

bool BelongsToEffect(const SceneObject& object) {
    return object.tag == "UIEffect" || object.GetLayer() == GameLayers::UIEffect1 || object.GetLayer() == GameLayers::UI3DEffect;
}

/// Whether there is something to do.
bool Change(bool& isGrey, bool newIsGrey, const Ref<Material>& greyMaterial) {
    if (isGrey == newIsGrey || (newIsGrey && !greyMaterial)) return false;
    isGrey = newIsGrey;
    return true;
}

}    // namespace

void UIGrey::Describe() {
    Description<UIGrey>("UIGrey")
        .Base<Component>()
        .Method("GetIsGrey", &UIGrey::GetIsGrey)
        .Method("SetIsGrey", &UIGrey::SetIsGrey);
}

void UIGrey::SetIsGrey(bool newIsGrey, const Ref<Material>& greyMaterial) {
    if (!Change(isGrey, newIsGrey, greyMaterial)) return;
    for (Graphic* graphic : owner.GetComponentsInChildren<Graphic>(true))
        // Graphics with an order of their own stand for effects.
        if (!As<IOverrideOrder>(graphic) && !BelongsToEffect(graphic->owner))
            graphic->SetMaterial(isGrey ? greyMaterial : nullptr);
}

void UIButtonGrey::Describe() {
    Description<UIButtonGrey>("UIButtonGrey")
        .Base<Component>()
        .Method("GetIsGrey", &UIButtonGrey::GetIsGrey)
        .Method("SetIsGrey", &UIButtonGrey::SetIsGrey);
}

void UIButtonGrey::SetIsGrey(bool newIsGrey, const Ref<Material>& greyMaterial) {
    if (!Change(isGrey, newIsGrey, greyMaterial)) return;
    for (Image* image : owner.GetComponentsInChildren<Image>(true))
        if (!BelongsToEffect(image->owner)) image->SetMaterial(isGrey ? greyMaterial : nullptr);
    Text* text = owner.GetComponentInChildren<Text>(true);
    if (!text) return;
    constexpr float dark = 90 / 255.0f;
    if (isGrey) oriTextColor = text->GetColor();
    text->SetColor(isGrey ? Color{dark, dark, dark, 1} : oriTextColor);
}

void V9Grey::Describe() { Description<V9Grey>("V9Grey").Base<Component>().Method("SetPercent", &V9Grey::SetPercent); }

void V9Grey::SetPercent(float percent, const Ref<Material>& mt) {
    static const PropertyId angle = "_Angle";
    if (!mt) return;
    mt->properties.SetFloat(angle, percent * 360);
    for (Graphic* graphic : owner.GetComponentsInChildren<Graphic>(true)) graphic->SetMaterial(mt);
}

void UIReAdjustLocalPosToInt::Describe() { Description<UIReAdjustLocalPosToInt>("UIReAdjustLocalPosToInt").Base<Component>(); }

}    // namespace client
