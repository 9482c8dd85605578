#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/RectMask2D.h"

namespace client {

/// Keeps something that is cut in touch with the nearest `RectMask2D` at or above it, also across canvases with an order of their own,
/// where graphics are not cut.
///     clip.Begin(*this);    // when it is enabled, or has moved in the tree; the mask answers before the next picture
///     clip.End();           // when it is disabled
class ClipRegistration {
public:
    ClipRegistration() = default;
    ClipRegistration(const ClipRegistration&) = delete;
    ~ClipRegistration() { End(); }

    /// Answers whether there is a mask.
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
    /// The mask tells it the rectangle once more.
    void Renew(Clippable& self) {
        End();
        Begin(self);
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
