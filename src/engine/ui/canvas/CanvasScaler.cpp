/*
 * Works out one scale factor from the settings and the pixel size of the canvas, and hands it over
 * with `SetScaleFactor`. `UpdateScale` starts from the constant factor and replaces it in the
 * other two modes; disabling the scaler sets the scale back to 1.
 */
#include "engine/ui/canvas/CanvasScaler.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/canvas/Canvas.h"

namespace engine {

void CanvasScaler::Describe() {
    DescribeEnum<ScaleMode>("CanvasScaler.ScaleMode", {{"ConstantPixelSize", ScaleMode::ConstantPixelSize},
                                                       {"ScaleWithScreenSize", ScaleMode::ScaleWithScreenSize},
                                                       {"ConstantPhysicalSize", ScaleMode::ConstantPhysicalSize}});
    DescribeEnum<ScreenMatchMode>("CanvasScaler.ScreenMatchMode", {{"MatchWidthOrHeight", ScreenMatchMode::MatchWidthOrHeight},
                                                                   {"Expand", ScreenMatchMode::Expand},
                                                                   {"Shrink", ScreenMatchMode::Shrink}});
    DescribeEnum<PhysicalUnit>("CanvasScaler.Unit", {{"Centimeters", PhysicalUnit::Centimeters},
                                                     {"Millimeters", PhysicalUnit::Millimeters},
                                                     {"Inches", PhysicalUnit::Inches},
                                                     {"Points", PhysicalUnit::Points},
                                                     {"Picas", PhysicalUnit::Picas}});
    Description<CanvasScaler>("CanvasScaler")
        .Base<UIBehaviour>()
        .OnePerObject()
        .Needs<Canvas>()
        .Field("uiScaleMode", &CanvasScaler::scaleMode)
        .Field("scaleFactor", &CanvasScaler::scaleFactor)
        .Field("referenceResolution", &CanvasScaler::referenceResolution)
        .Field("screenMatchMode", &CanvasScaler::screenMatchMode)
        .Field("matchWidthOrHeight", &CanvasScaler::matchWidthOrHeight)
        .Field("physicalUnit", &CanvasScaler::physicalUnit);
}

void CanvasScaler::UpdateScale() {
    auto* canvas = owner.GetComponent<Canvas>();
    // World canvases and nested ones are left alone; only the root canvas of a screen is scaled.
    if (!canvas || canvas->GetMode() == CanvasMode::World || !canvas->IsRoot()) return;
    float scale = scaleFactor;
    if (scaleMode == ScaleMode::ScaleWithScreenSize) {
        // The lower bound of 1 keeps a reference size of zero from causing a division by zero.
        const Vector2 ratio = canvas->GetPixelSize() / glm::max(referenceResolution, Vector2(1.0f));
        // With a reference of 1000 x 500 and a screen of 2000 x 500 the ratios are 2 and 1. Expand
        // takes 1, Shrink takes 2, and a match of 0.5 gives 2 to the power of 0.5, about 1.41.
        if (screenMatchMode == ScreenMatchMode::Expand)
            scale = std::min(ratio.x, ratio.y);
        else if (screenMatchMode == ScreenMatchMode::Shrink)
            scale = std::max(ratio.x, ratio.y);
        else    // In steps of equal ratio: half-way between half and double size is the plain size.
            scale = std::exp2(std::log2(ratio.x) * (1 - matchWidthOrHeight) + std::log2(ratio.y) * matchWidthOrHeight);
    } else if (scaleMode == ScaleMode::ConstantPhysicalSize) {
        constexpr float pixelsPerInch = 96;    // assumed, because few screens report the true value
        // In the order of `PhysicalUnit`, whose value is the index; a new unit needs its entry
        // here and a higher bound in the clamp below.
        constexpr float unitsPerInch[] = {2.54f, 25.4f, 1, 72, 6};
        // Points give 96 / 72 = 1.33 pixels for each unit, centimeters 96 / 2.54 = 37.8.
        scale = pixelsPerInch / unitsPerInch[std::clamp(static_cast<int>(physicalUnit), 0, 4)];
    }
    canvas->SetScaleFactor(scale);
}

void CanvasScaler::OnDisabled() {
    if (auto* canvas = owner.GetComponent<Canvas>()) canvas->SetScaleFactor(1);
}

}    // namespace engine
