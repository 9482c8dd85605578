#include "ui/toggles/ToggleSprite.h"

#include "engine/object/Describe.h"

namespace client {

void ToggleSprite::Describe() {
    Description<ToggleSprite>("Zolten.ToggleSprite")
        .Base<ToggleEffect>()
        .Stored("image", &ToggleSprite::image)
        .Stored("toggledSprite", &ToggleSprite::toggledSprite);
}

void ToggleSprite::OnCreated() {
    if (image) origin = image->GetSprite();
    ToggleEffect::OnCreated();
}

void ToggleSprite::Show(bool isOn) {
    if (image) image->SetSprite(isOn ? toggledSprite : origin);
}

void UIToggleSprite::Describe() { Description<UIToggleSprite>("Zolten.UIToggleSprite").Base<ToggleSprite>(); }

void UIToggleSprite::OnCreated() {
    const auto* own = owner.GetComponent<Toggle>();
    if (!own) return;
    image = As<Image>(own->GetTargetGraphic());
    ToggleSprite::OnCreated();
}

}    // namespace client
