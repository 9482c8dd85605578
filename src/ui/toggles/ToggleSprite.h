#pragma once

#include "engine/ui/graphics/Image.h"
#include "ui/toggles/ToggleEffect.h"

namespace client {

/// Shows another sprite while the toggle is on.
class ToggleSprite : public ToggleEffect {
public:
    static void Describe();
    void OnCreated() override;
    void OnEnabled() override {}    // the image may have got another sprite while this was disabled

protected:
    void Show(bool isOn) override;

    Ref<Image> image;

private:
    Ref<Sprite> toggledSprite, origin;
};

/// Like `ToggleSprite`, but for the toggle's own image.
class UIToggleSprite final : public ToggleSprite {
public:
    static void Describe();
    void OnCreated() override;
};

}    // namespace client
