#pragma once

#include "engine/ui/canvas/Canvas.h"
#include "ui/order/ClipRegistration.h"
#include "ui/order/IOverrideOrder.h"

namespace client {

/// Draws its object over the models and effects that come before it in the tree: the buttons over a figure, the count over a
/// sparkling icon. The object gets a canvas of its own, with an order from the screen's band.
class UIOverrideOrder final : public UIBehaviour, public IOverrideOrder, public Clippable {
public:
    static void Describe();

    bool isSupportClip = false;    // whether a `RectMask2D` above clips it, as it clips its neighbours

    SceneObject* GetTarget() override;
    void SetOverrideOrder(int order, int orderInterval, int maxOrder, int& incOrder) override;

    SceneObject& GetClippedObject() override { return owner; }
    void RecalculateClipping() override;
    void SetClipRect(const Rectangle& rect, bool isValid) override;

    void OnEnabled() override;
    void OnDisabled() override { TryRemoveClip(); }
    void OnDestroyed() override;
    void OnParentChanged() override;
    void OnCanvasChanged() override;

private:
    void ResetRootCanvas();
    void TryAddClip();
    void TryRemoveClip();

    Ref<Canvas> groupCanvas;
    ClipRegistration clip;
};

}    // namespace client
