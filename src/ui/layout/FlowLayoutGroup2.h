#pragma once

#include "core/Client.h"
#include "engine/ui/layout/ContentSizeFitter.h"
#include "engine/ui/layout/LayoutGroup.h"

namespace client {

/// Places its children like the words of a text: side by side, and in the next row when there is no more room. With a lower
/// alignment it begins with the last child, and rows grow upwards.
class FlowLayoutGroup2 final : public LayoutGroup {
public:
    enum class RowAnchor { Upper, Middle, Lower };
    static void Describe();

    const Vector2& GetSpacing() const { return spacing; }    // between the children of a row, and between rows
    void SetSpacing(const Vector2& value) { Change(spacing, value); }
    float GetWorkingRowWidth() const { return workingRowWidth; }    // of a row while a fitter sizes the group
    void SetWorkingRowWidth(float value) { Change(workingRowWidth, value); }
    float LastRowWidth = 0;

    void CalculateLayoutInput(RectAxis axis) override;
    void ApplyLayout(RectAxis axis) override { SetLayout(axis, false); }
    // Measure the children as they are now, without placing them.
    void UpdateLayoutHorizontal() { Measure(RectAxis::Horizontal); }
    void UpdateLayoutVertical() { Measure(RectAxis::Vertical); }

private:
    void Measure(RectAxis axis);
    /// Measures the children, or places them along one axis. Returns the total height.
    float SetLayout(RectAxis axis, bool layoutInput);
    float GetGreatestMinimumChildWidth() const;
    bool IsCenterAlign() const { return static_cast<int>(childAlignment) % 3 == 1; }
    bool IsRightAlign() const { return static_cast<int>(childAlignment) % 3 == 2; }
    bool IsMiddleAlign() const { return static_cast<int>(childAlignment) / 3 == 1; }
    bool IsLowerAlign() const { return static_cast<int>(childAlignment) / 3 == 2; }
    bool IsFittingWidth();
    float CalculateRowVerticalOffset(float offsetY, float currentRowHeight) const;
    struct Row {
        float width = 0, height = 0;
        int index = 0;
    };
    void LayoutRow(const Row& row, float maxWidth, float offsetY, RectAxis axis);

    Vector2 spacing{0.0f};
    RowAnchor rowAlignment = RowAnchor::Upper;    // of children that are lower than their row
    float workingRowWidth = 0, minRowWidth = 0;
    std::vector<float> rowPadding;    // how much further right each row begins
    Ref<ContentSizeFitter> contentSizeFitter;
    float layoutHeight = 0, maxRowWidth = 0;
    std::vector<RectTransform*> rowList;    // the children of the row that is being filled
};

}    // namespace client
