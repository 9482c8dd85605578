/*
 * Holds the settings of a grid whose cells share one size, and takes part in layout passes as a
 * group. Each setter goes through `Change` of the base class, so a new value marks the layout for
 * a rebuild and an equal one does nothing.
 */
#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace engine {

enum class GridConstraint { Flexible, FixedColumnCount, FixedRowCount };
enum class GridCorner { UpperLeft, UpperRight, LowerLeft, LowerRight };

/// Places children of one size in rows and columns.
class GridLayoutGroup final : public LayoutGroup {
public:
    static void Describe();

    void SetCellSize(const Vector2& value) { Change(cellSize, value); }
    void SetSpacing(const Vector2& value) { Change(spacing, value); }
    void SetConstraint(GridConstraint value) { Change(constraint, value); }
    // The count is raised to 1 before it is compared and stored, so 0 or -3 becomes 1 and a fixed
    // count can't be zero.
    void SetConstraintCount(int value) { Change(constraintCount, std::max(value, 1)); }
    void SetStartCorner(GridCorner value) { Change(startCorner, value); }
    void SetStartAxis(RectAxis value) { Change(startAxis, value); }

    void CalculateLayoutInput(RectAxis axis) override;
    void ApplyLayout(RectAxis axis) override;
    void OnLoaded() override;

private:
    int CountFitting(RectAxis axis) const;
    int CountLines(int others) const;

    Vector2 cellSize{100.0f}, spacing{0.0f};
    GridConstraint constraint = GridConstraint::Flexible;
    int constraintCount = 2;
    GridCorner startCorner = GridCorner::UpperLeft;
    RectAxis startAxis = RectAxis::Horizontal;    // the direction that children fill first
};

}    // namespace engine
