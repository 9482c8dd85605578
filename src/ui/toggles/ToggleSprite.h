#pragma once

#include "engine/ui/graphics/Image.h"
#include "ui/toggles/ToggleEffect.h"

namespace client {

/// Shows another sprite while the toggle is on.
class ToggleSprite : public ToggleEffect {
public:
    static void Describe();
    void OnCreated() override;
    void OnEnabled() override {}    // the picture may have been given a new one meanwhile

protected:
    void Show(bool isOn) override;

    Ref<Image> image;

private:
    Ref<Sprite> toggledSprite, origin;
};

/// The same on the picture of the toggle itself.
class UIToggleSprite final : public ToggleSprite {
public:
    static void Describe();
    void OnCreated() override;
};

}    // namespace client
