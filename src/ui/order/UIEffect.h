#pragma once

#include <optional>

#include "engine/graphics/components/Camera.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/MaskableGraphic.h"
#include "ui/order/ClearMaskGraphic.h"
#include "ui/order/IOverrideOrder.h"
#include "ui/order/RendererOrders.h"

namespace client {

/// Makes the effect at and below its object behave like an image of the screen: it is drawn over what comes before it in the
/// tree and under later canvases with a `UIOverrideOrder`, it fades with its canvas groups, and masks clip it.
///     {"name": "Sparkle", "components": [
///         {"type": "RectTransform"}, {"type": "UIEffect", "raycastTarget": false}, {"type": "SRPEffect", ...}, {"type": "MaterialAttach", ...}]}
/// The shaders of its materials must say "inScreens". It uses the renderers that the `SRPEffect` beside it lists, or otherwise
/// all below it when it is created; renderers added later are ignored. Effects with the same name on one canvas share their
/// orders: give the effects of a list the same name.
class UIEffect final : public MaskableGraphic, public IOverrideOrder {
public:
    static void Describe();

    bool IsIgnoreTimeScale = false;    // keeps playing while the game is paused
    bool needOffZTest = false;         // drawn even where figures of the screen are in front of it
    int orderOffset = 0;               // added to all orders that it gets

    SceneObject* GetTarget() override { return &owner; }
    void SetOverrideOrder(int order, int orderInterval, int maxOrder, int& incOrder) override;
    bool IsSharingOrders() const override { return true; }

    /// In the space of the topmost canvas.
    void SetClipRect(const Rectangle& rect, bool isValid) override;
    /// Whether a `Mask` above the effect clips it. Each mask with such effects costs an additional draw call.
    void SetIsSupportMask(bool isSupport);
    bool IsSupportMask() const { return isSupportMask; }

    void FillMesh(MeshBuilder& /*mesh*/) override {}    // the renderers of the effect draw
    void OnUpdateFinished() override;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override { UpdateEffectInTimeScaleZero(); }
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnParentChanged() override;
    void OnCanvasChanged() override;
    void OnCanvasGroupChanged() override { UpdateAlpha(); }

private:
    void CollectRenderers();
    void ResetRootCanvas();
    const std::vector<Ref<Material>>& GetCloneMaterials();
    void UpdateAlpha();
    void TrySetZTestOff();
    void ShowClip();
    void CullChanged(bool isCull);
    void UpdateEffectInTimeScaleZero();
    void TryAddClearMaskGraphic();
    void TryRemoveClearMaskGraphic();

    Ref<Transform> rootCanvasTransform;    // of the screen
    Ref<Canvas> groupCanvas;               // whose band it gets its orders from
    Ref<Camera> rootCamera;
    std::vector<OrderedRenderer> renderDic;    // sorted by their original order
    std::vector<Ref<ParticleSystem>> particleSystems;
    std::vector<Ref<Material>> cloneMaterailList;    // one for each renderer; empty until one is needed
    std::optional<Rectangle> clipRect;
    float timeAtLastFrame = 0;
    float canvasGroupAlpha = 1;    // the value set in the materials
    bool isSupportMask = false;
    bool isCliped = false;                     // the materials have a clip rectangle
    bool isMasked = false;                     // the materials test the stencil
    Ref<ClearMaskGraphic> clearMaskGraphic;    // created by this effect
};

}    // namespace client
