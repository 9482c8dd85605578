#include "ui/toggles/ToggleColor.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace client {

void ToggleColor::Describe() {
    Description<ToggleColor>("Zolten.ToggleColor")
        .Base<ToggleEffect>()
        .Stored("graphic", &ToggleColor::graphic)
        .Stored("toggledColor", &ToggleColor::toggledColor)
        .Stored("transitTime", &ToggleColor::transitTime)
        .Stored("autoHide", &ToggleColor::autoHide);
}

void ToggleColor::OnCreated() {
    if (graphic) color = graphic->GetColor();
    ToggleEffect::OnCreated();
}

void ToggleColor::Show(bool isOn) {
    if (!graphic) return;
    const Color& wanted = isOn ? toggledColor : color;
    if (autoHide && (isOn || transitTime > 0)) graphic->SetEnabled(true);
    if (transitTime > 0) {
        colorFrom = graphic->GetColor();
        colorTo = wanted;
        leftTime = transitTime;
    } else if (isOn) {
        graphic->SetColor(wanted);
    } else {
        Finish(wanted);
    }
}

void ToggleColor::OnFrame() {
    if (!graphic || !(leftTime > 0)) return;
    leftTime -= Clock::FrameTime();
    if (leftTime > 0)
        graphic->SetColor(Color::Mix(colorFrom, colorTo, Clamp01(1 - leftTime / transitTime)));
    else
        Finish(colorTo);
}

void ToggleColor::Finish(const Color& last) {
    graphic->SetColor(last);
    if (autoHide && last.a == 0) graphic->SetEnabled(false);
}

}    // namespace client
