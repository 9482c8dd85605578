#pragma once

#include "engine/ui/UIBehaviour.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

enum class FitMode { Unconstrained, MinSize, PreferredSize };

/// Gives its own rectangle the size that its content requests.
class ContentSizeFitter final : public UIBehaviour, public LayoutController {
public:
    static void Describe();

    FitMode GetHorizontalFit() const { return horizontalFit; }
    FitMode GetVerticalFit() const { return verticalFit; }
    void SetHorizontalFit(FitMode mode);
    void SetVerticalFit(FitMode mode);

    void ApplyLayout(RectAxis axis) override;
    bool IsFittingItself() const override { return true; }

    void OnEnabled() override { MarkDirty(); }
    void OnLoaded() override { MarkDirty(); }
    void OnRectChanged() override;
    void OnParentChanged() override { MarkDirty(); }    // a group may have sized it before

private:
    void MarkDirty() { LayoutRebuilder::MarkLayoutForRebuild(owner); }

    FitMode horizontalFit = FitMode::Unconstrained, verticalFit = FitMode::Unconstrained;
};

}    // namespace engine
