#pragma once

#include "engine/base/Maths.h"
#include "engine/ui/UIBehaviour.h"

namespace engine {

enum class ScaleMode { ConstantPixelSize, ScaleWithScreenSize, ConstantPhysicalSize };
/// How `referenceResolution` fits a screen of another shape: as `matchWidthOrHeight` says, completely, or so that it leaves no
/// border.
enum class ScreenMatchMode { MatchWidthOrHeight, Expand, Shrink };
enum class PhysicalUnit { Centimeters, Millimeters, Inches, Points, Picas };

/// Scales the UI to the same relative size on every screen: the canvas is `referenceResolution` units wide, or high, or between
/// the two, as `matchWidthOrHeight` says (0: the width fits, 1: the height).
class CanvasScaler final : public UIBehaviour {
public:
    static void Describe();

    ScaleMode scaleMode = ScaleMode::ScaleWithScreenSize;
    float scaleFactor = 1;    // for `ConstantPixelSize`
    Vector2 referenceResolution{1334, 750};
    ScreenMatchMode screenMatchMode = ScreenMatchMode::MatchWidthOrHeight;
    float matchWidthOrHeight = 0;
    PhysicalUnit physicalUnit = PhysicalUnit::Points;    // for `ConstantPhysicalSize`

    /// Called before each layout; costs nothing while the screen stays as it is.
    void UpdateScale();
    void OnEnabled() override { UpdateScale(); }
    void OnDisabled() override;
};

}    // namespace engine
