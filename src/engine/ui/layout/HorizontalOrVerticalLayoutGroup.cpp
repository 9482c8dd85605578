/*
 * Lays out children one after another along `direction`, and independently of each other across
 * it. `CalculateLayoutInput` combines the requests of the children into one for the group: a sum
 * along `direction`, the maximum across it. `ApplyLayout` later reads that total back through
 * `GetLayoutSizes` and divides the real size of the group among the same children. Both use
 * `rectChildren`, which the base class refills in the horizontal input pass, so that pass has to
 * come first.
 */
#include "engine/ui/layout/HorizontalOrVerticalLayoutGroup.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/layout/ContentSizeFitter.h"

namespace engine {
namespace {

// True if the anchors differ on this axis and an enabled fitter sets the size there. In that case
// `sizeDelta` is not the size of the child.
bool IsStretchedAndFitted(const RectTransform& rect, RectAxis axis) {
    const int i = static_cast<int>(axis);
    if (rect.GetAnchorMin()[i] == rect.GetAnchorMax()[i]) return false;
    const auto* fitter = rect.owner.GetComponent<ContentSizeFitter>();
    if (!fitter || !fitter->IsActiveAndEnabled()) return false;
    return (axis == RectAxis::Horizontal ? fitter->GetHorizontalFit() : fitter->GetVerticalFit()) != FitMode::Unconstrained;
}

}    // namespace

void HorizontalOrVerticalLayoutGroup::Describe() {
    using Group = HorizontalOrVerticalLayoutGroup;
    // The setters lead to `Change`, so writing a described field also marks the layout.
    Description<Group>("HorizontalOrVerticalLayoutGroup")
        .Base<LayoutGroup>()
        .Field("spacing", &Group::spacing, &Group::SetSpacing)
        .Field("childControlWidth", &Group::isControllingWidth, &Group::Set<&Group::isControllingWidth>)
        .Field("childControlHeight", &Group::isControllingHeight, &Group::Set<&Group::isControllingHeight>)
        .Field("childForceExpandWidth", &Group::isExpandingWidth, &Group::Set<&Group::isExpandingWidth>)
        .Field("childForceExpandHeight", &Group::isExpandingHeight, &Group::Set<&Group::isExpandingHeight>);
}

void HorizontalLayoutGroup::Describe() {
    Description<HorizontalLayoutGroup>("HorizontalLayoutGroup").Base<HorizontalOrVerticalLayoutGroup>().OnePerObject();
}

void VerticalLayoutGroup::Describe() {
    Description<VerticalLayoutGroup>("VerticalLayoutGroup").Base<HorizontalOrVerticalLayoutGroup>().OnePerObject();
}

// Both changes may mark the layout, but a root is listed once, so one rebuild covers them.
void HorizontalOrVerticalLayoutGroup::SetChildControl(bool width, bool height) {
    Change(isControllingWidth, width);
    Change(isControllingHeight, height);
}

void HorizontalOrVerticalLayoutGroup::SetChildForceExpand(bool width, bool height) {
    Change(isExpandingWidth, width);
    Change(isExpandingHeight, height);
}

// A child that isn't controlled requests its current size as both minimum and preferred size, so
// it can't shrink or grow by itself. Both passes call this, and must get the same sizes for the
// total to match the parts.
LayoutSizes HorizontalOrVerticalLayoutGroup::FindChildSizes(const RectTransform& child, RectAxis axis) const {
    LayoutSizes sizes;
    if (IsControlling(axis)) {
        sizes = {GetMinSize(child, axis), GetPreferredSize(child, axis), GetFlexibleSize(child, axis)};
    } else {
        const float size = child.GetSizeDelta()[static_cast<int>(axis)];
        sizes = {size, size, 0};
    }
    // Expansion sets a lower limit and doesn't add: a flexibility of 0 becomes 1, while 3 stays 3.
    if (IsExpanding(axis)) sizes.flexible = std::max(sizes.flexible, 1.0f);
    return sizes;
}

void HorizontalOrVerticalLayoutGroup::CalculateLayoutInput(RectAxis axis) {
    // This has to run before the loop, because along the horizontal axis it refills
    // `rectChildren`.
    LayoutGroup::CalculateLayoutInput(axis);
    LayoutSizes total{0, 0, 0};
    for (RectTransform* child : rectChildren) {
        // Its fitter has just set the size, but `sizeDelta` is this size only while the anchors don't stretch the child.
        if (!IsControlling(axis) && IsStretchedAndFitted(*child, axis))
            SetChildAlongAxis(*child, axis, 0, child->GetSize()[static_cast<int>(axis)]);
        const LayoutSizes sizes = FindChildSizes(*child, axis);
        if (axis == direction) {
            // The spacing is added after each child, the last one included; `extra` takes the
            // surplus one off again.
            total = {total.min + sizes.min + spacing, total.preferred + sizes.preferred + spacing,
                     total.flexible + sizes.flexible};
        } else {
            total = {std::max(total.min, sizes.min), std::max(total.preferred, sizes.preferred),
                     std::max(total.flexible, sizes.flexible)};
        }
    }
    // With three children, a spacing of 10 and a padding of 5 on both sides, the loop has added 30
    // and `extra` is 10 - 10 = 0, which leaves two gaps of 10 and the padding of 10. A group
    // without children requests just its padding.
    const float extra = GetPaddingAlong(axis) - (axis == direction && !rectChildren.empty() ? spacing : 0);
    SetLayoutInputForAxis(total.min + extra, std::max(total.min, total.preferred) + extra, total.flexible, axis);
}

void HorizontalOrVerticalLayoutGroup::ApplyLayout(RectAxis axis) {
    const float size = GetRectTransform()->GetSize()[static_cast<int>(axis)], padded = size - GetPaddingAlong(axis);
    const float alignment = GetAlignmentOnAxis(axis);

    if (axis != direction) {
        for (RectTransform* child : rectChildren) {
            const LayoutSizes sizes = FindChildSizes(*child, axis);
            // In a group of size 100 with 90 inside the padding, a child with minimum 20 and
            // preferred size 50 gets 50, or 90 if it is flexible. The inner `max` keeps the upper
            // limit from falling below the minimum when the group is smaller than that, as
            // `std::clamp` requires ordered limits.
            const float needed = std::clamp(padded, sizes.min, std::max(sizes.min, sizes.flexible > 0 ? size : sizes.preferred));
            const float start = GetStartOffset(axis, needed);
            if (IsControlling(axis))
                SetChildAlongAxis(*child, axis, start, needed);
            else
                SetChildAlongAxis(*child, axis, start + (needed - child->GetSizeDelta()[static_cast<int>(axis)]) * alignment);
        }
        return;
    }

    // First all children grow alike from the minimum to the preferred size. The rest of the room is shared by flexibility.
    const LayoutSizes total = GetLayoutSizes(axis);
    float position = GetStartPadding(axis), share = 0;
    // The total includes padding and spacing, so it is compared with the whole size. At size 300,
    // preferred 200 and flexibility 2, each unit of flexibility is worth 50. Without flexibility
    // the children are aligned as one block; `GetStartOffset` accounts for the padding itself, so
    // it is subtracted from the argument.
    if (const float surplus = size - total.preferred; surplus > 0) {
        if (total.flexible > 0)
            share = surplus / total.flexible;
        else
            position = GetStartOffset(axis, total.preferred - GetPaddingAlong(axis));
    }
    // With minimum 100, preferred 200 and size 150 the growth is 0.5, so a child that requests 40
    // to 80 gets 60. Below the minimum it stays 0 and the children run over the edge. The test for
    // equal totals avoids a division by zero.
    const float growth = total.min == total.preferred ? 0 : Clamp01((size - total.min) / (total.preferred - total.min));
    for (RectTransform* child : rectChildren) {
        const LayoutSizes sizes = FindChildSizes(*child, axis);
        const float own = sizes.min + (sizes.preferred - sizes.min) * growth + sizes.flexible * share;
        // A child that keeps its size is aligned within its slot: 60 wide in a slot of 100,
        // centered, it moves by 20. The next position follows from the slot, not from the size of
        // the child.
        if (IsControlling(axis))
            SetChildAlongAxis(*child, axis, position, own);
        else
            SetChildAlongAxis(*child, axis, position + (own - child->GetSizeDelta()[static_cast<int>(axis)]) * alignment);
        position += own + spacing;
    }
}

}    // namespace engine
