#pragma once

#include "engine/text/FontData.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

/// Base class of components that place the children of their object. Override `CalculateLayoutInput` and `ApplyLayout`.
class LayoutGroup : public UIBehaviour, public LayoutSource, public LayoutController {
public:
    static void Describe();

    const RectangleOffset& GetPadding() const { return padding; }
    void SetPadding(const RectangleOffset& value) { Change(padding, value); }
    TextAnchor GetChildAlignment() const { return childAlignment; }
    void SetChildAlignment(TextAnchor value) { Change(childAlignment, value); }

    LayoutSizes GetLayoutSizes(RectAxis axis) override { return totals[static_cast<int>(axis)]; }
    /// Collects the children; along the horizontal axis only, which comes first.
    void CalculateLayoutInput(RectAxis axis) override;

    void OnEnabled() override { MarkDirty(); }
    void OnDisabled() override { MarkDirty(); }
    void OnLoaded() override { MarkDirty(); }
    void OnRectChanged() override;
    void OnChildrenChanged() override { MarkDirty(); }

protected:
    template <class T>
    void Change(T& field, const T& value) {
        if (field == value) return;
        field = value;
        MarkDirty();
    }
    void MarkDirty() { LayoutRebuilder::MarkLayoutForRebuild(owner); }

    void SetLayoutInputForAxis(float min, float preferred, float flexible, RectAxis axis);
    /// Places a child at a distance from the left or from the top, with its own size or a new one.
    void SetChildAlongAxis(RectTransform& child, RectAxis axis, float position);
    void SetChildAlongAxis(RectTransform& child, RectAxis axis, float position, float size);
    float GetPaddingAlong(RectAxis axis) const;
    float GetStartPadding(RectAxis axis) const;       // left or top
    float GetAlignmentOnAxis(RectAxis axis) const;    // 0, 0.5 or 1
    /// Where the first child begins if all need this much room.
    float GetStartOffset(RectAxis axis, float neededWithoutPadding) const;

    RectangleOffset padding;
    TextAnchor childAlignment = TextAnchor::UpperLeft;
    std::vector<RectTransform*> rectChildren;    // the active ones that take part, in order

private:
    LayoutSizes totals[2];
};

}    // namespace engine
