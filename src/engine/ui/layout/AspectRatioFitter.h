#pragma once

#include "engine/ui/UIBehaviour.h"

namespace engine {

enum class AspectMode { None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent };

/// Keeps the shape of its rectangle: `aspectRatio` is the width divided by the height.
class AspectRatioFitter final : public UIBehaviour {
public:
    static void Describe();

    AspectMode GetMode() const { return mode; }
    float GetAspectRatio() const { return aspectRatio; }
    void SetMode(AspectMode value);
    void SetAspectRatio(float value);

    void OnEnabled() override { Fit(); }
    void OnRectChanged() override { Fit(); }
    void OnParentChanged() override { Fit(); }

private:
    void Fit();

    AspectMode mode = AspectMode::None;
    float aspectRatio = 1;
    bool isFitting = false;
};

}    // namespace engine
