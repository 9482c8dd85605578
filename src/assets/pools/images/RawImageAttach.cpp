/*
 * Supplies the texture steps for the loading that `PictureAttach` drives, and can scale the
 * picture to cover its canvas. `Show` sets the texture, adapts the size and then tells the
 * rendering callback. A released texture stays on the image, so `OnReturned` records the component
 * in `withoutReference`. `ForgetTexture` uses that record to clear inactive images before the
 * texture is unloaded.
 */
#include "assets/pools/images/RawImageAttach.h"

#include <algorithm>
#include <map>

#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/images/RawImageAttachs.h"
#include "assets/pools/images/UILods.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/base/MainThread.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasScaler.h"

namespace client {

// Holds plain pointers, so each component must erase its entry before it is destroyed.
static std::map<ObjectId, RawImageAttach*> withoutReference;    // still showing a released texture

void RawImageAttach::Describe() {
    Description<RawImageAttach>("RawImageAttach")
        .Base<PictureAttach>()
        .Stored("isSyncLoad", &RawImageAttach::isSyncLoad)
        .Stored("isResolutionImageAdapter", &RawImageAttach::isResolutionImageAdapter)
        .Stored("isLimitScale", &RawImageAttach::isLimitScale)
        .Method("LoadTextureInId", &RawImageAttach::LoadTextureInId);
}

RawImageAttach::~RawImageAttach() {
    Leave();
    // Must follow `Leave`, which can add the entry through `OnReturned`.
    withoutReference.erase(GetId());
}

PictureQueue& RawImageAttach::GetQueue() { return RawImageAttachs::queue; }
Graphic* RawImageAttach::FindGraphic() { return owner.GetComponent<RawImage>(); }
bool RawImageAttach::HasPicture() { return static_cast<bool>(GetImage()->GetTexture()); }

void RawImageAttach::OnEnabled() {
    PictureAttach::OnEnabled();
    // A texture left on the image already counts as shown, so the callback and the scaling need
    // not wait for the load. `Show` repeats both when the texture arrives.
    if (!graphic || !HasPicture()) return;
    if (!place.bundleName.empty() && !place.assetName.empty()) TellRendering();
    TryAdaptResolution();
}

void RawImageAttach::LoadTexture(const std::string& newBundleName, const std::string& newAssetName,
                                 const Callback<void()>& newLoadComplete) {
    Load(newBundleName, newAssetName, newLoadComplete);
}

void RawImageAttach::LoadTextureInId(int bundleNameId, int assetNameId, const Callback<void()>& newLoadComplete) {
    LoadTexture(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), newLoadComplete);
}

void RawImageAttach::Clear() {
    // Without this, `TryRelease` would keep a request that a callback waits for.
    loadComplete = nullptr;
    TryRelease();
    // A picture from the template keeps its names, so the next enabling loads it again. One set by
    // a script is forgotten.
    if (!std::exchange(isDynamicLoad, false)) return;
    bundleName.clear();
    assetName.clear();
    place = {};
}

void RawImageAttach::SetRenderingCallback(const Callback<void(const std::string&)>& callback, const std::string& key) {
    callbackKey = key;
    renderingCallback = callback;
}

void RawImageAttach::TellRendering() {
    if (renderingCallback) Guarded("renderingCallback", [this] { renderingCallback(callbackKey); });
}

AssetLoan<Object> RawImageAttach::Borrow() {
    const LoadPriority priority = isSyncLoad ? LoadPriority::UIRenderSync : LoadPriority::UIRawImage;
    return TexturePools::Instance().Borrow(place.bundleName, place.assetName, priority, MemoryTag::UIRawImage);
}

void RawImageAttach::Show(Object& arrived) {
    RawImage& image = *GetImage();
    auto& texture = static_cast<Texture&>(arrived);
    // The image now shows a borrowed texture again, so `ForgetTexture` must no longer consider it.
    withoutReference.erase(GetId());
    image.SetTexture(&texture);
    if (isDynamicLoad) image.SetEnabled(true);
    // An own material has its own "_MainTex", which must follow the image. The default material is
    // left alone, because other graphics use it too.
    if (image.HasOwnMaterial() && image.GetMaterial() != Graphic::DefaultMaterial())
        image.GetMaterial()->properties.SetTexture("_MainTex", &texture);
    TryAdaptResolution();
    UILods::OnCollectLoadTexture(*this, place.bundleName, place.assetName, texture);
    TellRendering();
}

void RawImageAttach::ShowCoarse(bool isFailed) {
    const Ref<Texture> coarse = UILods::TryGetLodTexture(place.assetName);
    if (coarse || isFailed) GetImage()->SetTexture(coarse);
}

void RawImageAttach::OnReturned() { withoutReference[GetId()] = this; }

void RawImageAttach::ForgetTexture(const Texture& texture) {
    std::erase_if(withoutReference, [&](const auto& entry) {
        RawImage* const image = entry.second->GetImage();
        // Entries of active images, or of images with another texture, are kept for later calls.
        if (!image || image->IsActiveAndEnabled() || image->GetTexture() != &texture) return false;
        image->SetTexture(nullptr);
        if (image->HasOwnMaterial() && image->GetMaterial()->GetTexture("_MainTex") == &texture)
            image->GetMaterial()->properties.Remove("_MainTex");
        return true;
    });
}

void RawImageAttach::TryAdaptResolution() {
    constexpr float spare = 0.05f;    // scale slightly more, so that no border is visible
    RawImage* const image = GetImage();
    if (!isResolutionImageAdapter || !image) return;
    // Must come before the size is read, because the scale is computed from the size of the
    // texture.
    if (HasPicture()) image->SetNativeSize();
    RectTransform& rect = *image->GetRectTransform();
    const auto* scaler = owner.GetComponentInParents<CanvasScaler>();
    const Canvas* canvas = scaler ? scaler->owner.GetComponent<Canvas>() : nullptr;
    if (!canvas) return;
    const Vector2 size = rect.GetSize(), whole = static_cast<const RectTransform&>(canvas->GetTransform()).GetSize();
    // Keeps the divisions below from dividing by zero.
    if (size.x == 0 || size.y == 0 || whole.x == 0 || whole.y == 0) return;
    // A 1000x500 picture on a 1920x1080 canvas gives 1.92 and 2.16. The larger one covers both
    // directions, so the scale is 2.16, set as 2.21 with `spare`. A 4000x2000 picture gives 0.48
    // and 0.54: it is scaled by 0.54 with `isLimitScale`, otherwise both are raised to 1.
    const Vector2 scales = isLimitScale ? whole / size : glm::max(whole / size, Vector2(1.0f));
    const float scale = std::max(scales.x, scales.y);
    const Vector3 old = rect.GetLocalScale();
    if (old.x != scale || old.y != scale) rect.SetLocalScale(Vector3(scale + spare));
    // In the parent's space. With the pivot in a corner, a 100x100 picture has its centre at (50,
    // 50), which scale 2 turns into (100, 100).
    const Vector3 newMiddle = rect.GetLocalRotation() * (rect.GetLocalScale() * Vector3(rect.GetRect().Center(), 0));
    // Only the first call centres on the screen. Later ones keep the middle where it is: if it
    // goes from (100, 100) to (150, 150), the position moves by (-50, -50).
    if (const std::optional<Vector3> oldMiddle = std::exchange(centredMiddle, newMiddle)) {
        // The new size and scale have moved the middle, unless the pivot is there.
        rect.SetLocalPosition(rect.GetLocalPosition() + (*oldMiddle - newMiddle));
        return;
    }
    // The screen's middle in the picture's own coordinates. If it is (80, 50) and the picture's
    // centre is (50, 50), the pivot must move to the local point (30, 0).
    Vector2 middle;
    if (ScreenPointToLocalPointInRectangle(rect, Vector2(Screen::GetWidth(), Screen::GetHeight()) * 0.5f,
                                           canvas->GetEventCamera(), middle))
        rect.SetPosition(rect.TransformPoint(Vector3(middle - rect.GetRect().Center(), 0)));
}

}    // namespace client
