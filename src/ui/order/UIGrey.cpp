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

}    // namespace

void GreySwitch::Describe() {
    Description<GreySwitch>("GreySwitch")
        .Base<Component>()
        .Method("GetIsGrey", &GreySwitch::GetIsGrey)
        .Method("SetIsGrey", &GreySwitch::SetIsGrey);
}

void GreySwitch::SetIsGrey(bool newIsGrey, const Ref<Material>& greyMaterial) {
    if (isGrey == newIsGrey || (newIsGrey && !greyMaterial)) return;
    isGrey = newIsGrey;
    Show(isGrey ? greyMaterial : nullptr);
}

void UIGrey::Describe() { Description<UIGrey>("UIGrey").Base<GreySwitch>(); }

void UIGrey::Show(const Ref<Material>& greyMaterial) {
    for (Graphic* graphic : owner.GetComponentsInChildren<Graphic>(true))
        // A graphic that is an `IOverrideOrder` only represents an effect.
        if (!As<IOverrideOrder>(graphic) && !BelongsToEffect(graphic->owner)) graphic->SetMaterial(greyMaterial);
}

void UIButtonGrey::Describe() { Description<UIButtonGrey>("UIButtonGrey").Base<GreySwitch>(); }

void UIButtonGrey::Show(const Ref<Material>& greyMaterial) {
    for (Image* image : owner.GetComponentsInChildren<Image>(true))
        if (!BelongsToEffect(image->owner)) image->SetMaterial(greyMaterial);
    Text* text = owner.GetComponentInChildren<Text>(true);
    if (!text) return;
    constexpr float dark = 90 / 255.0f;
    if (greyMaterial) oriTextColor = text->GetColor();
    text->SetColor(greyMaterial ? Color{dark, dark, dark, 1} : oriTextColor);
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
