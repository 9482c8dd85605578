#pragma once

#include "engine/object/Component.h"

namespace engine {

class RectTransform;

/// A component of the UI: it also hears when its rectangle, its canvas or a canvas group above it changes.
class UIBehaviour : public Component {
public:
    static void Describe();

    virtual void OnRectChanged() {}      // size or pivot, not the place
    virtual void OnCanvasChanged() {}    // another canvas, or its settings are others
    virtual void OnCanvasGroupChanged() {}

    /// The rectangle of its object, or null when it has none.
    RectTransform* GetRectTransform() const;
};

}    // namespace engine
