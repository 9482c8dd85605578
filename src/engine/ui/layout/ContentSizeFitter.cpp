/*
 * Sets the size of its own rectangle to the minimum or preferred size of its content, separately
 * for each axis. The setters only request a rebuild, and the size changes when the layout calls
 * `ApplyLayout`.
 */
#include "engine/ui/layout/ContentSizeFitter.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

void ContentSizeFitter::Describe() {
    DescribeEnum<FitMode>(
        "ContentSizeFitter.FitMode",
        {{"Unconstrained", FitMode::Unconstrained}, {"MinSize", FitMode::MinSize}, {"PreferredSize", FitMode::PreferredSize}});
    Description<ContentSizeFitter>("ContentSizeFitter")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Field("horizontalFit", &ContentSizeFitter::horizontalFit, &ContentSizeFitter::SetHorizontalFit)
        .Field("verticalFit", &ContentSizeFitter::verticalFit, &ContentSizeFitter::SetVerticalFit);
}

void ContentSizeFitter::SetHorizontalFit(FitMode mode) {
    if (std::exchange(horizontalFit, mode) != mode) MarkDirty();
}

void ContentSizeFitter::SetVerticalFit(FitMode mode) {
    if (std::exchange(verticalFit, mode) != mode) MarkDirty();
}

// Handles one axis for each call. The preferred height of a text depends on its present width, so
// the horizontal call has to come first. An unconstrained axis keeps the size it has.
void ContentSizeFitter::ApplyLayout(RectAxis axis) {
    const FitMode mode = axis == RectAxis::Horizontal ? horizontalFit : verticalFit;
    if (mode == FitMode::Unconstrained) return;
    RectTransform& rect = *GetRectTransform();
    rect.SetSizeWithCurrentAnchors(axis, mode == FitMode::MinSize ? GetMinSize(rect, axis) : GetPreferredSize(rect, axis));
}

void ContentSizeFitter::OnRectChanged() { LayoutRebuilder::MarkResized(*GetRectTransform()); }

}    // namespace engine
