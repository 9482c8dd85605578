#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// A component that draws between the canvases of a screen, with sorting orders from the screen's band:
///     class Badge : public Component, public IOverrideOrder { ... };
/// It joins by `OverrideOrderGroupMgr::AddToGroup`.
class IOverrideOrder {
public:
    /// Its place in the tree decides over its orders; null once it is destroyed.
    virtual SceneObject* GetTarget() = 0;
    /// Takes orders from `order` on, none above `maxOrder`, and says how many it took beyond the first.
    virtual void SetOverrideOrder(int order, int orderInterval, int maxOrder, int& incOrder) = 0;
    /// Whether those of one name on one canvas get the same orders: effects that a list shows many times do.
    virtual bool IsSharingOrders() const { return false; }

protected:
    ~IOverrideOrder() = default;
};

}    // namespace client
