#pragma once

#include "engine/ui/UIBehaviour.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

/// Sets the size that its object requests from layouts, instead of the size that its text or image needs. Negative: not set.
///     element->Set<&LayoutElement::preferredHeight>(40);
class LayoutElement final : public UIBehaviour, public LayoutSource {
public:
    static void Describe();

    template <auto field, class T>
    void Set(T value) {
        if (this->*field == value) return;
        this->*field = value;
        MarkDirty();
    }
    float minWidth = -1, minHeight = -1;
    float preferredWidth = -1, preferredHeight = -1;
    float flexibleWidth = -1, flexibleHeight = -1;
    int layoutPriority = 1;
    bool ignoreLayout = false;    // groups skip it

    LayoutSizes GetLayoutSizes(RectAxis axis) override {
        return axis == RectAxis::Horizontal ? LayoutSizes{minWidth, preferredWidth, flexibleWidth}
                                            : LayoutSizes{minHeight, preferredHeight, flexibleHeight};
    }
    int GetLayoutPriority() const override { return layoutPriority; }

    void OnEnabled() override { MarkDirty(); }
    void OnDisabled() override { MarkDirty(); }
    void OnLoaded() override { MarkDirty(); }

private:
    void MarkDirty() { LayoutRebuilder::MarkLayoutForRebuild(owner); }
};

}    // namespace engine
