/*
 * Derives one side of a rectangle from the other, or both from the parent, so that width and
 * height keep a given ratio. Each change of the mode, the ratio, the rectangle or the parent leads
 * to `Fit`, which does nothing while the component is inactive; enabling it then catches up.
 */
#include "engine/ui/layout/AspectRatioFitter.h"

#include "engine/object/Describe.h"
#include "engine/ui/RectTransform.h"

namespace engine {

void AspectRatioFitter::Describe() {
    DescribeEnum<AspectMode>("AspectRatioFitter.AspectMode", {{"None", AspectMode::None},
                                                              {"WidthControlsHeight", AspectMode::WidthControlsHeight},
                                                              {"HeightControlsWidth", AspectMode::HeightControlsWidth},
                                                              {"FitInParent", AspectMode::FitInParent},
                                                              {"EnvelopeParent", AspectMode::EnvelopeParent}});
    Description<AspectRatioFitter>("AspectRatioFitter")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Field("aspectMode", &AspectRatioFitter::mode, &AspectRatioFitter::SetMode)
        .Field("aspectRatio", &AspectRatioFitter::aspectRatio, &AspectRatioFitter::SetAspectRatio);
}

void AspectRatioFitter::SetMode(AspectMode value) {
    if (std::exchange(mode, value) != value) Fit();
}

void AspectRatioFitter::SetAspectRatio(float value) {
    // The lower limit keeps the ratio above zero, because `Fit` divides by it.
    value = std::clamp(value, 0.001f, 1000.0f);
    if (std::exchange(aspectRatio, value) != value) Fit();
}

void AspectRatioFitter::Fit() {
    if (isFitting || !IsActiveAndEnabled()) return;
    isFitting = true;    // setting the size calls this again
    RectTransform& rect = *GetRectTransform();
    if (mode == AspectMode::WidthControlsHeight) {
        rect.SetSizeWithCurrentAnchors(RectAxis::Vertical, rect.GetSize().x / aspectRatio);
    } else if (mode == AspectMode::HeightControlsWidth) {
        rect.SetSizeWithCurrentAnchors(RectAxis::Horizontal, rect.GetSize().y * aspectRatio);
    } else if (mode != AspectMode::None) {
        // Without a parent the frame is empty, and the size delta comes out as zero.
        const RectTransform* parent = rect.GetParentRect();
        const Vector2 frame = parent ? parent->GetSize() : Vector2(0.0f);
        // Decides which side equals the parent's. In a frame of 200 by 100 with a ratio of 1, the
        // height of 100 needs a width of only 100, which is less than 200. `EnvelopeParent` thus
        // takes the full width and becomes 200 by 200; `FitInParent` takes the full height and
        // becomes 100 by 100.
        const bool isWidthFull = (frame.y * aspectRatio < frame.x) == (mode == AspectMode::EnvelopeParent);
        rect.SetAnchors({0, 0}, {1, 1});
        rect.SetAnchoredPosition({0, 0});
        // The anchors span the parent, so the delta is what the size has beyond the parent's: 200
        // / 1 - 100 = 100 in height for the first case above, 100 - 200 = -100 in width for the
        // second.
        rect.SetSizeDelta(isWidthFull ? Vector2(0, frame.x / aspectRatio - frame.y)
                                      : Vector2(frame.y * aspectRatio - frame.x, 0));
    }
    isFitting = false;
}

}    // namespace engine
