/*
 * Takes a picture from request to display. `place` says what to load, `picture` holds the loan,
 * and `loadComplete` keeps a request alive even while the component is inactive. Enabling or
 * `Load` puts the component in its queue, whose passes call `UpdateLoad`. This borrows once
 * through `TryShow`, then checks the same loan until the picture arrives.
 */
#include "assets/pools/images/PictureAttach.h"

#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void PictureAttach::Describe() {
    Description<PictureAttach>("PictureAttach")
        .Base<Component>()
        .Stored("bundleName", &PictureAttach::bundleName)
        .Stored("assetName", &PictureAttach::assetName)
        .Stored("uiData", &PictureAttach::uiData)
        .Stored("isDataReaded", &PictureAttach::m_datareaded)
        .Stored("bundleNameStrId", &PictureAttach::bundleNameStrId)
        .Stored("assetNameStrId", &PictureAttach::assetNameStrId);
}

void PictureAttach::ReadData() {
    bundleName = uiData->GetString(bundleNameStrId);
    assetName = uiData->GetString(assetNameStrId);
}

void PictureAttach::OnCreated() {
    TryReadData();
    // If a script called `Load` before creation, `place` is already set and must stay.
    if (!isDynamicLoad) place = FindPlace();
}

void PictureAttach::OnEnabled() {
    if (!graphic) graphic = FindGraphic();
    HideWithoutPicture();
    GetQueue().Add(*this);
    ShowWhatIsAtHand();
}

void PictureAttach::OnDisabled() {
    // With a waiting callback it stays in the queue, so that the callback is still called while
    // the component is inactive.
    if (!loadComplete) GetQueue().Remove(*this);
    TryRelease();
}

void PictureAttach::Leave() {
    // Dropped first, because `TryRelease` would keep a pending request for a waiting callback.
    loadComplete = nullptr;
    TryRelease();
    GetQueue().Remove(*this);
}

void PictureAttach::HideWithoutPicture() {
    if (graphic && !bundleName.empty() && !assetName.empty()) graphic->SetIsForceRenderingOff(!HasPicture());
}

void PictureAttach::Load(const std::string& newBundleName, const std::string& newAssetName,
                         const Callback<void()>& newLoadComplete) {
    // Must come before the names are assigned, because `ReadData` overwrites both.
    TryReadData();
    bundleName = newBundleName;
    assetName = newAssetName;
    isDynamicLoad = true;
    // `loadComplete` is still the old callback here, so a pending request that it waits for is
    // kept if the place stays the same.
    if (newLoadComplete) TryRelease();
    if (const Place newPlace = FindPlace(); newPlace != place) MoveTo(newPlace);
    loadComplete = newLoadComplete;
    // Needed even after `MoveTo`, which queues only active components.
    if (loadComplete) GetQueue().Add(*this);
    HideWithoutPicture();
    ShowWhatIsAtHand();
}

/// Shows an available picture at once. A reused list cell would otherwise show its old picture until the next pass. With a
/// callback it must wait, because callbacks are never called inside `Load`.
void PictureAttach::ShowWhatIsAtHand() {
    if (!loadComplete && IsActiveAndEnabled() && IsAtHand() && UpdateLoad()) GetQueue().Remove(*this);
}

void PictureAttach::MoveTo(const Place& newPlace) {
    TryRelease();
    picture.KeepLoad();    // a script has requested it, so don't cancel loading
    // Also gives up a request that `TryRelease` kept for the old callback, since it is for the old
    // place.
    picture.Return();
    isLoadedWithoutGraphic = false;
    place = newPlace;
    if (IsActiveAndEnabled()) GetQueue().Add(*this);
}

bool PictureAttach::UpdateLoad() {
    if (!IsActiveAndEnabled() && !loadComplete) return true;    // `OnEnabled` adds it to the queue again
    if (!graphic) graphic = FindGraphic();
    // If a graphic appears after a load without one, this is false again and the picture is
    // borrowed anew.
    const bool isThere = picture.Get() || (isLoadedWithoutGraphic && !graphic);
    // An empty name counts as done, so the callback is still called.
    if (!isThere && !place.bundleName.empty() && !place.assetName.empty() && !TryShow()) return false;
    // The member is emptied before the call, so the callback can itself call `Load` with a new
    // one.
    if (loadComplete) Guarded("loadComplete", std::exchange(loadComplete, nullptr));
    return true;
}

bool PictureAttach::TryShow() {
    const bool isFirst = !picture;
    if (isFirst) picture = Borrow();
    const Ref<Object> arrived = picture.TryGet();
    if (!graphic) {
        isLoadedWithoutGraphic = static_cast<bool>(arrived);
        // Nothing can show the picture, so the loan ends at once, but the load counts as complete.
        if (isLoadedWithoutGraphic) picture.Return();
        return isLoadedWithoutGraphic;
    }
    if (arrived) {
        graphic->SetIsForceRenderingOff(false);
        Show(*arrived);
        return true;
    }
    // The small version is set once at the request. After a failure this runs in each pass, as the
    // result false keeps the component in the queue.
    if (isFirst || picture.HasFailed()) {
        ShowCoarse(picture.HasFailed());
        HideWithoutPicture();
    }
    // The old picture was released, and may have been unloaded during a long download.
    if (!HasPicture()) graphic->SetIsForceRenderingOff(true);
    return false;
}

void PictureAttach::TryRelease() {
    // Read before `Return`, because `OnReturned` is meant only for a picture that had arrived, not
    // for a cancelled request.
    const bool isHeld = static_cast<bool>(picture.Get());
    if (!isHeld && loadComplete && !picture.HasFailed()) return;
    picture.Return();
    if (isHeld) OnReturned();
}

}    // namespace client
