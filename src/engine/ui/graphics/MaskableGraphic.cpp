#include "engine/ui/graphics/MaskableGraphic.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Mask.h"

namespace engine {

using Reason = CanvasRendererVisibles::RenderingReason;

void MaskableGraphic::Describe() {
    Description<MaskableGraphic>("MaskableGraphic")
        .Base<Graphic>()
        .Field("maskable", &MaskableGraphic::isMaskable, &MaskableGraphic::SetMaskable)
        .Part("onCullStateChanged", &MaskableGraphic::onCullStateChanged);
}

void MaskableGraphic::SetMaskable(bool value) {
    if (isMaskable == value) return;
    isMaskable = value;
    RecalculateClipping();
    RecalculateMasking();
}

void MaskableGraphic::OnEnabled() {
    Graphic::OnEnabled();
    RecalculateClipping();
    RecalculateMasking();
    if (auto* mask = owner.GetComponent<Mask>()) mask->TellBelow();
}

void MaskableGraphic::OnDisabled() {
    RecalculateClipping();
    StencilMaterials::Release(std::exchange(maskedMaterial, nullptr));
    Graphic::OnDisabled();
    if (auto* mask = owner.GetComponent<Mask>()) mask->TellBelow();
}

void MaskableGraphic::OnParentChanged() {
    Graphic::OnParentChanged();
    if (!IsActiveAndEnabled()) return;
    RecalculateClipping();
    RecalculateMasking();
}

void MaskableGraphic::OnCanvasChanged() {
    Graphic::OnCanvasChanged();
    RecalculateClipping();
    RecalculateMasking();
}

void MaskableGraphic::RecalculateMasking() {
    isStencilDepthOld = true;
    MarkMaterialDirty();
}

Ref<Material> MaskableGraphic::AdjustMaterial(const Ref<Material>& baseMaterial) {
    if (std::exchange(isStencilDepthOld, false))
        stencilDepth = isMaskable && !srpGraphic ? static_cast<int>(Mask::FindAll(owner).size()) : 0;
    Ref<Material> masked;
    // The graphic of a mask gets its material from the mask.
    const auto* mask = stencilDepth > 0 ? owner.GetComponent<Mask>() : nullptr;
    if (stencilDepth > 0 && !(mask && mask->IsActiveAndEnabled())) {
        const int masks = (1 << stencilDepth) - 1;
        masked = StencilMaterials::Take(
            baseMaterial, {.reference = masks, .compare = CompareFunction::Equal, .readMask = masks, .writeMask = 0});
    }
    StencilMaterials::Release(std::exchange(maskedMaterial, masked));
    return masked ? masked : baseMaterial;
}

void MaskableGraphic::RecalculateClipping() {
    RectMask2D* mask = isMaskable && IsActiveAndEnabled() ? RectMask2D::Find(owner) : nullptr;
    if (clippingMask.Get() == mask) return;
    if (clippingMask) clippingMask->Unregister(*this);
    clippingMask = mask;
    if (mask)
        mask->Register(*this);
    else
        SetClipRect({}, false);
}

void MaskableGraphic::SetClipRect(const Rectangle& rect, bool isValid) {
    clipRect = rect;
    isClipped = isValid;
    UpdateCull();
}

void MaskableGraphic::UpdateCull() {
    bool isOutside = false;
    if (!isClipped) {
        GetRenderer().DisableClipping();
    } else if (Canvas* canvas = GetCanvas()) {
        const std::optional<Matrix4> toCanvas = WorldToPlane(canvas->GetTransform());
        if (!toCanvas) return;
        Rectangle clip = clipRect;
        if (const Canvas& root = canvas->GetRootCanvas(); &root != canvas) {
            const Matrix4 fromRoot = *toCanvas * root.GetTransform().GetLocalToWorld();
            const Vector2 low(fromRoot * Vector4(clip.x, clip.y, 0, 1)), high(fromRoot * Vector4(clip.Right(), clip.Top(), 0, 1));
            clip = {low.x, low.y, high.x - low.x, high.y - low.y};
        }
        isOutside = !clip.Overlaps(RectBounds(*GetRectTransform(), *toCanvas));
        GetRenderer().EnableClipping(clip);
    }
    if (CanvasRendererVisibles::IsCull(GetRenderer(), Reason::Maskable) == isOutside) return;
    CanvasRendererVisibles::SetCull(GetRenderer(), isOutside, Reason::Maskable);
    onCullStateChanged.Invoke(isOutside);
}

}    // namespace engine
