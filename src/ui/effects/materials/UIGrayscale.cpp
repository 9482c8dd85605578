/*
 * Copies one number into the key of the `UIMaterialEffect` on the same object, and sets it back to
 * 0 when the component is destroyed.
 */
#include "ui/effects/materials/UIGrayscale.h"

#include "ui/effects/EffectDescription.h"

namespace client {

void UIGrayscale::Describe() {
    Description<UIGrayscale>("Zolten.UIGrayscale")
        .Base<Component>()
        .OnePerObject()
        .Needs<UIMaterialEffect>()
        .Stored("grayscale", &UIGrayscale::grayscale)
        .Stored("materialEffect", &UIGrayscale::materialEffect)
        .Property("GrayScale", &UIGrayscale::GetGrayScale, &UIGrayscale::SetGrayScale);
}

void UIGrayscale::SetGrayScale(int value) {
    if (Store(grayscale, value)) Refresh();
}

void UIGrayscale::Refresh() {
    // Keeps the low eight bits, so 300 becomes 44 and -1 becomes 255.
    UIMaterialEffect::ChangeKey(*this, materialEffect, [&](UIEffectMaterialKey& key) { key.GrayScale = grayscale & 255; });
}

void UIGrayscale::OnDestroyed() {
    // `ChangeKey` would otherwise add a new effect to the object.
    if (!materialEffect) return;
    UIMaterialEffect::ChangeKey(*this, materialEffect, [](UIEffectMaterialKey& key) { key.GrayScale = 0; });
}

}    // namespace client
