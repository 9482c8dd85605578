#pragma once

#include "engine/ui/canvas/Canvas.h"
#include "ui/order/IOverrideOrder.h"

namespace client {

/// Draws its object over the models and effects that come before it in the tree: the buttons over a figure, the count over a
/// sparkling icon. The object gets a canvas of its own, with an order from the screen's band.
class UIOverrideOrder final : public UIBehaviour, public IOverrideOrder {
public:
    static void Describe();

    /// Whether a `RectMask2D` above clips it, as it clips its neighbours.
    void SetIsSupportClip(bool newIsSupportClip);

    SceneObject* GetTarget() override;
    void SetOverrideOrder(int order, int orderInterval, int maxOrder, int& incOrder) override;

    void OnEnabled() override;
    void OnDisabled() override { UpdateClipping(); }
    void OnDestroyed() override;
    void OnParentChanged() override;

private:
    void ResetRootCanvas();
    void UpdateClipping();

    bool isSupportClip = false;
    Ref<Canvas> groupCanvas;
};

}    // namespace client
