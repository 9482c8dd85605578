#pragma once

#include "engine/object/Component.h"

namespace engine {

class RectTransform;

/// A component of the UI: it is also notified when its rectangle, its canvas or a canvas group above it changes.
class UIBehaviour : public Component {
public:
    static void Describe();

    virtual void OnRectChanged() {}      // size or pivot, not the position
    virtual void OnCanvasChanged() {}    // another canvas, or changed settings of the same one
    virtual void OnCanvasGroupChanged() {}

    /// The rectangle of its object, or null when it has none.
    RectTransform* GetRectTransform() const;
};

}    // namespace engine
