#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace engine {

/// Places children in a row or in a column, each with the size that it requests, as far as there is room.
class HorizontalOrVerticalLayoutGroup : public LayoutGroup {
public:
    static void Describe();

    float GetSpacing() const { return spacing; }
    void SetSpacing(float value) { Change(spacing, value); }
    // Whether children get their size from the group, and share the room that is left over.
    void SetChildControl(bool width, bool height);
    void SetChildForceExpand(bool width, bool height);

    void CalculateLayoutInput(RectAxis axis) override;
    void ApplyLayout(RectAxis axis) override;

protected:
    explicit HorizontalOrVerticalLayoutGroup(RectAxis direction) : direction(direction) {}

private:
    template <auto field>
    void Set(bool value) {
        Change(this->*field, value);
    }
    bool IsControlling(RectAxis axis) const { return axis == RectAxis::Horizontal ? isControllingWidth : isControllingHeight; }
    bool IsExpanding(RectAxis axis) const { return axis == RectAxis::Horizontal ? isExpandingWidth : isExpandingHeight; }
    LayoutSizes FindChildSizes(const RectTransform& child, RectAxis axis) const;

    RectAxis direction;
    float spacing = 0;
    bool isControllingWidth = true, isControllingHeight = true;
    bool isExpandingWidth = true, isExpandingHeight = true;
};

class HorizontalLayoutGroup final : public HorizontalOrVerticalLayoutGroup {
public:
    static void Describe();
    HorizontalLayoutGroup() : HorizontalOrVerticalLayoutGroup(RectAxis::Horizontal) {}
};

class VerticalLayoutGroup final : public HorizontalOrVerticalLayoutGroup {
public:
    static void Describe();
    VerticalLayoutGroup() : HorizontalOrVerticalLayoutGroup(RectAxis::Vertical) {}
};

}    // namespace engine
