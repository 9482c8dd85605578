#pragma once

#include "ui/effects/materials/UIMaterialEffect.h"

namespace client {

/// Takes the colours out of a graphic.
class UIGrayscale final : public Component {
public:
    static void Describe();

    int GetGrayScale() const { return grayscale; }
    /// From 0, all colours, to 255, none; 256 is 0 again.
    void SetGrayScale(int value);

    void OnCreated() override { Refresh(); }
    void OnDestroyed() override;

private:
    void Refresh();

    std::int32_t grayscale = 0;
    Ref<UIMaterialEffect> materialEffect;
};

}    // namespace client
