/*
 * Provides what groups have in common: the list of children to arrange, the request stored per
 * axis, and the arithmetic for padding and alignment. Derived groups fill the request in the input
 * pass and place children through `SetChildAlongAxis` in the apply pass.
 */
#include "engine/ui/layout/LayoutGroup.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/layout/LayoutElement.h"

namespace engine {

void LayoutGroup::Describe() {
    FontData::Describe();    // describes `TextAnchor`
    Description<LayoutGroup>("LayoutGroup")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Field("padding", &LayoutGroup::padding, &LayoutGroup::SetPadding)
        .Field("childAlignment", &LayoutGroup::childAlignment, &LayoutGroup::SetChildAlignment);
}

void LayoutGroup::CalculateLayoutInput(RectAxis axis) {
    // The list from the horizontal pass is reused for the vertical one, so an override has to call
    // this for the horizontal axis before it reads `rectChildren`.
    if (axis != RectAxis::Horizontal) return;
    rectChildren.clear();
    for (SceneObject* child : owner.GetChildren()) {
        auto* rect = As<RectTransform>(&child->GetTransform());
        if (!rect || !child->IsActive()) continue;
        const auto* element = child->GetComponent<LayoutElement>();
        // A disabled element can't exclude its child.
        if (!element || !element->IsActiveAndEnabled() || !element->ignoreLayout) rectChildren.push_back(rect);
    }
}

// Uses `MarkResized` instead of `MarkDirty`, so that a size set by the running rebuild doesn't
// mark the same root again.
void LayoutGroup::OnRectChanged() { LayoutRebuilder::MarkResized(*GetRectTransform()); }

void LayoutGroup::SetLayoutInputForAxis(float min, float preferred, float flexible, RectAxis axis) {
    totals[static_cast<int>(axis)] = {min, preferred, flexible};
}

void LayoutGroup::SetChildAlongAxis(RectTransform& child, RectAxis axis, float position) {
    SetChildAlongAxis(child, axis, position, child.GetSizeDelta()[static_cast<int>(axis)]);
}

void LayoutGroup::SetChildAlongAxis(RectTransform& child, RectAxis axis, float position, float size) {
    // Vertical positions are measured from the top and grow downwards.
    child.SetInsetAndSizeFromParentEdge(axis == RectAxis::Horizontal ? RectEdge::Left : RectEdge::Top, position, size);
}

float LayoutGroup::GetPaddingAlong(RectAxis axis) const {
    return GetStartPadding(axis) + static_cast<float>(axis == RectAxis::Horizontal ? padding.right : padding.bottom);
}

float LayoutGroup::GetStartPadding(RectAxis axis) const {
    return static_cast<float>(axis == RectAxis::Horizontal ? padding.left : padding.top);
}

// Relies on the anchors being numbered row by row, three to a row: 5 is column 2 and row 1, which
// gives 1 horizontally and 0.5 vertically.
float LayoutGroup::GetAlignmentOnAxis(RectAxis axis) const {
    const int anchor = static_cast<int>(childAlignment);
    return static_cast<float>(axis == RectAxis::Horizontal ? anchor % 3 : anchor / 3) * 0.5f;
}

float LayoutGroup::GetStartOffset(RectAxis axis, float neededWithoutPadding) const {
    const float room = GetRectTransform()->GetSize()[static_cast<int>(axis)] - GetPaddingAlong(axis);
    // With size 200, padding 10 on both sides and a need of 100, centered children begin at 10 +
    // 80 * 0.5 = 50. If they need more than the room, the difference is negative and they extend
    // past the start too, unless the alignment is 0.
    return GetStartPadding(axis) + (room - neededWithoutPadding) * GetAlignmentOnAxis(axis);
}

}    // namespace engine
