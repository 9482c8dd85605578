/*
 * Supplies the sprite steps for the loading that `PictureAttach` drives: where to borrow, how to
 * show the result, and what to show meanwhile. A script request goes through `Load`, which settles
 * `place`, and the queue then calls `UpdateLoad` until `Show` has run. `place` can name an alias
 * atlas, so it may differ from the requested names. After each request or enabling, the component
 * is reported to `SpriteAtlasPools` under the bundle of `place`, and the destructor takes it out
 * again.
 */
#include "assets/pools/images/ImageAttach.h"

#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/images/ImageAttachs.h"
#include "assets/pools/images/UILods.h"
#include "assets/pools/typed/SpriteAtlasPools.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void ImageAttach::Describe() {
    using Type = WebGLAliasAtlas::AliasAtlasType;
    DescribeEnum<Type>("WebGLAliasAtlas.AliasAtlasType",
                       {{"None", Type::None}, {"MainUI", Type::MainUI}, {"MainUITask", Type::MainUITask}});
    Description<ImageAttach>("ImageAttach")
        .Base<PictureAttach>()
        .Stored("useAliasAtlasType", &ImageAttach::useAliasAtlasType)
        .Stored("isUseNativeSize", &ImageAttach::isUseNativeSize)
        .Method("Clear", &ImageAttach::Clear)
        .Method("LoadSprite", &ImageAttach::LoadSprite)
        .Method("LoadSpriteInId", &ImageAttach::LoadSpriteInId);
}

// `Leave` must run here and not in the base destructor, because it calls `GetQueue`, which is pure
// virtual there.
ImageAttach::~ImageAttach() {
    Leave();
    SpriteAtlasPools::Instance().TryRemoveXinshou0AliasAtlasImageAttach(*this);
}

PictureQueue& ImageAttach::GetQueue() { return ImageAttachs::queue; }
Graphic* ImageAttach::FindGraphic() { return owner.GetComponent<Image>(); }
bool ImageAttach::HasPicture() { return GetImage()->GetSprite() && GetImage()->GetSprite()->texture; }

PictureAttach::Place ImageAttach::FindPlace() {
    Place copy;
    return WebGLAliasAtlas::TryGetAliasName(bundleName, assetName, useAliasAtlasType, copy.bundleName, copy.assetName)
               ? copy
               : PictureAttach::FindPlace();
}

void ImageAttach::OnEnabled() {
    PictureAttach::OnEnabled();
    SpriteAtlasPools::Instance().TryAddXinshou0AliasAtlasImageAttach(*this, place.bundleName);
}

void ImageAttach::LoadSprite(const std::string& newBundleName, const std::string& newAssetName,
                             const LoadCallback& newLoadComplete) {
    Load(newBundleName, newAssetName, newLoadComplete);
    SpriteAtlasPools::Instance().TryAddXinshou0AliasAtlasImageAttach(*this, place.bundleName);
}

void ImageAttach::LoadSpriteInId(int bundleNameId, int assetNameId, const LoadCallback& newLoadComplete) {
    // Set before the call, because `LoadSprite` can show an available sprite at once and `Show`
    // reads the flag. Plain `LoadSprite` leaves the flag as the last call set it.
    isUseNativeSize = false;
    LoadSprite(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), newLoadComplete);
}

void ImageAttach::LoadNativeSizeSpriteInId(int bundleNameId, int assetNameId, const LoadCallback& newLoadComplete) {
    isUseNativeSize = true;
    LoadSprite(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), newLoadComplete);
}

void ImageAttach::SetImageEnabled(bool isEnabled) {
    // Recorded even if there is no image yet, so that a later `Show` does not enable it against
    // the script's wish.
    isHadSetImageEnableState = true;
    if (!graphic) graphic = FindGraphic();
    if (graphic) graphic->SetEnabled(isEnabled);
}

void ImageAttach::ReloadAliasAtlas() {
    // If `place` equals the requested names, no alias is in use and the picture can stay.
    if (!uiData || place == PictureAttach::FindPlace()) return;
    MoveTo(FindPlace());
    // Requests the picture now and not in the next pass. An inactive component without a callback
    // requests nothing until it is enabled.
    UpdateLoad();
}

AssetLoan<Object> ImageAttach::Borrow() {
    return SpriteAtlasPools::Instance().BorrowSprite(place.bundleName, place.assetName, useAliasAtlasType,
                                                     LoadPriority::UISprite);
}

void ImageAttach::Show(Object& arrived) {
    Image& image = *GetImage();
    image.SetSprite(static_cast<Sprite*>(&arrived));
    if (isUseNativeSize) image.SetNativeSize();
    if (isDynamicLoad && !isHadSetImageEnableState) image.SetEnabled(true);
}

void ImageAttach::ShowCoarse(bool isFailed) {
    // Looks up the requested names, not those of `place`. Without a small version, the old sprite
    // stays during loading, but after a failure the null sprite replaces it.
    const Ref<Sprite> coarse = UILods::TryGetLodSprite(bundleName, assetName);
    if (coarse || isFailed) GetImage()->SetSprite(coarse);
}

bool ImageAttach::IsAtHand() const { return SpriteAtlasPools::Instance().IsExistsAtlas(place.bundleName); }

}    // namespace client
