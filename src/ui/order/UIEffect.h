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

/// Lets the effect at and below its object behave like a picture of the screen: it lies over what comes before it in the tree and under
/// the canvases with a `UIOverrideOrder` behind it, fades with its canvas groups, and is cut by masks.
///     {"name": "Sparkle", "components": [
///         {"type": "RectTransform"}, {"type": "UIEffect", "raycastTarget": false}, {"type": "SRPEffect", ...}, {"type": "MaterialAttach", ...}]}
/// The shaders of its materials have to say "inScreens". Its renderers are those that the `SRPEffect` beside it lists, else all below it
/// when it is created; later ones are left alone. Effects of one name on one canvas lie at the same height: name those of a list alike.
class UIEffect final : public MaskableGraphic, public IOverrideOrder {
public:
    static void Describe();

    bool IsIgnoreTimeScale = false;    // goes on while the game stands still
    bool needOffZTest = false;         // figures of the screen don't hide it
    int orderOffset = 0;               // added to all orders that it gets

    SceneObject* GetTarget() override { return &owner; }
    void SetOverrideOrder(int order, int orderInterval, int maxOrder, int& incOrder) override;
    bool IsSharingOrders() const override { return true; }

    /// In the space of the topmost canvas.
    void SetClipRect(const Rectangle& rect, bool isValid) override;
    /// Whether a `Mask` above it cuts it too. That costs a draw for each mask with such effects.
    void SetIsSupportMask(bool isSupport);
    bool IsSupportMask() const { return isSupportMask; }

    void FillMesh(MeshBuilder& /*mesh*/) override {}    // it only stands for the effect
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
    std::vector<OrderedRenderer> renderDic;    // by their own order
    std::vector<Ref<ParticleSystem>> particleSystems;
    std::vector<Ref<Material>> cloneMaterailList;    // one for each renderer; empty until one is needed
    std::optional<Rectangle> clipRect;
    float timeAtLastFrame = 0;
    float canvasGroupAlpha = 1;    // as the materials have it
    bool isSupportMask = false;
    bool isCliped = false;                     // the materials know a rectangle
    bool isMasked = false;                     // and the stencil of a mask
    Ref<ClearMaskGraphic> clearMaskGraphic;    // that it has made
};

}    // namespace client
