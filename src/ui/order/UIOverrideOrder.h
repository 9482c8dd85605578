#pragma once

#include "engine/ui/canvas/Canvas.h"
#include "ui/order/ClipRegistration.h"
#include "ui/order/IOverrideOrder.h"

namespace client {

/// Lifts what is below it over the models and effects that come before it in the screen: the buttons over a figure, the count over a
/// sparkling icon. It is drawn on a canvas of its own, which gets its order from the screen's band.
class UIOverrideOrder final : public UIBehaviour, public IOverrideOrder, public Clippable {
public:
    static void Describe();

    bool isSupportClip = false;    // a `RectMask2D` above it cuts it, as it cuts its neighbours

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
