#include "ui/effects/materials/UIBlur.h"

#include "ui/effects/EffectDescription.h"

namespace client {

void UIBlur::Describe() {
    Description<UIBlur>("Zolten.UIBlur")
        .Base<Component>()
        .OnePerObject()
        .Needs<UIMaterialEffect>()
        .Stored("blur", &UIBlur::blur)
        .Stored("materialEffect", &UIBlur::materialEffect)
        .Property("Blur", &UIBlur::GetBlur, &UIBlur::SetBlur);
}

void UIBlur::SetBlur(float value) {
    if (Store(blur, value)) Refresh();
}

void UIBlur::Refresh() {
    UIMaterialEffect::ChangeKey(*this, materialEffect, [&](UIEffectMaterialKey& key) {
        key.BlurDistance = static_cast<float>(TruncateToInt(blur) & 255);    // few values, so that graphics share materials
    });
}

}    // namespace client
