#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/RectMask2D.h"

namespace client {

/// Registers a clipped component with the nearest `RectMask2D` at or above it. Unlike for graphics, this also works across
/// canvases with a sorting order of their own.
///     clip.Begin(*this);    // when it is enabled, or has moved in the tree; the mask calls back before the next frame is drawn
///     clip.End();           // when it is disabled
class ClipRegistration {
public:
    ClipRegistration() = default;
    ClipRegistration(const ClipRegistration&) = delete;
    ~ClipRegistration() { End(); }

    /// Returns whether there is a mask.
    bool Begin(Clippable& self) {
        RectMask2D* mask = nullptr;
        for (const SceneObject* place = &self.GetClippedObject(); place && !mask; place = place->GetParent())
            if (RectMask2D* found = place->GetComponent<RectMask2D>(); found && found->IsActiveAndEnabled()) mask = found;
        if (lastMask.Get() != mask) End();
        if (!mask || lastMask) return mask;
        lastMask = mask;
        clippable = &self;
        mask->Register(self);
        return true;
    }
    void End() {
        if (lastMask) lastMask->Unregister(*clippable);
        lastMask = nullptr;
    }

private:
    Ref<RectMask2D> lastMask;
    Clippable* clippable = nullptr;
};

}    // namespace client
