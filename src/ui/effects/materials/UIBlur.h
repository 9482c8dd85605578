#pragma once

#include "ui/effects/materials/UIMaterialEffect.h"

namespace client {

/// Blurs a graphic.
class UIBlur final : public Component {
public:
    static void Describe();

    float GetBlur() const { return blur; }
    /// In texture pixels. Fractions are cut off, and 256 is 0 again.
    void SetBlur(float value);

    void OnCreated() override { Refresh(); }

private:
    void Refresh();

    float blur = 0;
    Ref<UIMaterialEffect> materialEffect;
};

}    // namespace client
