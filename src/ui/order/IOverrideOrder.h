#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// A component that draws between the canvases of a screen, with sorting orders from the screen's band:
///     class Badge : public Component, public IOverrideOrder { ... };
/// It joins by `OverrideOrderGroupMgr::AddToGroup`.
class IOverrideOrder {
public:
    /// The object whose place in the tree determines the orders; null once it is destroyed.
    virtual SceneObject* GetTarget() = 0;
    /// Uses orders from `order` up to `maxOrder`, and sets `incOrder` to the number used beyond the first.
    virtual void SetOverrideOrder(int order, int orderInterval, int maxOrder, int& incOrder) = 0;
    /// Whether members with the same name on the same canvas get the same orders, like an effect that a list shows many times.
    virtual bool IsSharingOrders() const { return false; }

protected:
    ~IOverrideOrder() = default;
};

}    // namespace client
