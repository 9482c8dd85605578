#pragma once

#include <vector>

#include "assets/pools/attach/SceneObjectAttach.h"
#include "engine/base/Callback.h"
#include "engine/ui/canvas/Canvas.h"
#include "ui/order/ClipRegistration.h"
#include "ui/order/IOverrideOrder.h"
#include "ui/order/RendererOrders.h"

namespace client {

class SRPEffect;

/// Shows figures and other models on a screen, between its images. They are children of its object:
///     figure.transform:SetParent(stage.transform, false)
///     stage:GetComponent("UI3DModel"):OnAddSceneObject(figure)
///     ...
///     stage:GetComponent("UI3DModel"):OnRemoveSceneObject(figure)    -- before it leaves
/// They are drawn over what comes before them in the tree, and below the next `UIOverrideOrder`. Place them behind the plane of
/// the canvas, or they will stick out of what is drawn over them. Effects attached to a figure stay hidden until all of it is
/// loaded.
class UI3DModel final : public UIBehaviour, public IOverrideOrder, public Clippable {
public:
    static void Describe();

    Callback<void(bool)> OnDisableCall;    // with true when it has been enabled, with false when it has been disabled

    void SetIsGrey(bool newIsGray);
    /// Whether a `RectMask2D` above cuts the models.
    void SetIsSupportClip(bool newIsSupportClip);
    void OnAddSceneObject(SceneObject* targetObj);
    void OnRemoveSceneObject(SceneObject* targetObj);

    SceneObject* GetTarget() override;
    void SetOverrideOrder(int order, int orderInterval, int maxOrder, int& incOrder) override;

    SceneObject& GetClippedObject() override { return owner; }
    void RecalculateClipping() override;
    void SetClipRect(const Rectangle& rect, bool isValid) override;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnParentChanged() override;

private:
    /// An attached effect, which stays hidden until the figures are loaded.
    struct TrackedAttach {
        Ref<SceneObjectAttach> attach;
        int effectCount = 0;    // of the attach, when its renderers were last added
    };

    void Clear();
    void ResetRootCanvas();
    void LeaveGroup();

    OrderedRenderer* FindItem(const Renderer& renderer);
    void RefreshRendersInSceneObject(SceneObject& object);
    void RefreshAttachObjectInSceneObject(SceneObject& object);
    void UpdateGoAttachVisiblility();
    void CheckAttacheObject();
    void TryRemoveInvalidRenders();
    void TryRemoveInvalidSceneObjectAttach();
    template <class Leaves>
    void StopTracking(Leaves leaves);
    static void ShowAttaches(const std::vector<TrackedAttach>& attaches);

    void DisableOptimization(SRPEffect& effect);
    template <class Leaves>
    void RestoreOptimization(Leaves leaves);

    static void SetUI3DLayer(Renderer& renderer);
    void GiveBack(const OrderedRenderer& item);
    static void RevertLayer(Renderer& renderer);
    static void ResumeMaterialsKeywordsAndRenderQueue(const Ref<Renderer>& renderer);
    void RefreshCloneMaterialsInRender(const Ref<Renderer>& renderer) const;
    void RefreshCloneMaterial(Material* material) const;
    bool IsClipped() const { return isSupportClip && curClipRect != Vector4(0.0f); }
    void RefreshClearZDepthOrder();

    void TryAddClip();
    void TryRemoveClip();
    void ChangeClipRect(Vector4 newClipRect);

    Ref<Transform> rootCanvasTransform;    // of the screen
    Ref<Canvas> groupCanvas;
    std::vector<OrderedRenderer> renderOrignalOrderDic;    // with their original orders
    std::vector<TrackedAttach> sceneObjectAttaches;
    std::vector<Ref<SRPEffect>> unoptimizedEffects;    // effects that have their in-world optimization switched off
    bool isGray = false;
    bool isSupportClip = false;
    Vector4 curClipRect{0.0f};                    // left, bottom, right and top in pixels; all 0: nothing is cut
    bool isNeedCalcGoAttachRenderering = true;    // whether `sceneObjectAttaches` still have to be shown
    Ref<Canvas> clearZDepthCanvas;
    ClipRegistration clip;
    Ref<Camera> rootCamera;
};

}    // namespace client
