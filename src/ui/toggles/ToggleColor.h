#pragma once

#include "engine/ui/graphics/Graphic.h"
#include "ui/toggles/ToggleEffect.h"

namespace client {

/// Fades a graphic to another colour while the toggle is on, and back to its own.
class ToggleColor final : public ToggleEffect {
public:
    static void Describe();
    void OnCreated() override;
    void OnFrame() override;

protected:
    void Show(bool isOn) override;

private:
    void Finish(const Color& last);

    Ref<Graphic> graphic;
    Color toggledColor = white;
    float transitTime = 0.1f;    // seconds
    bool autoHide = true;        // disables the graphic while it is invisible
    Color color, colorFrom, colorTo;
    float leftTime = -1;
};

}    // namespace client
