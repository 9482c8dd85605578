#pragma once

#include <string>

#include "assets/pools/AssetLoan.h"
#include "assets/pools/images/PictureQueue.h"
#include "engine/base/Callback.h"
#include "engine/object/Component.h"
#include "engine/ui/graphics/Graphic.h"

namespace client {

/// Loads a picture for the graphic on the same object, which is hidden until there is something to show. While enabled, or while
/// a callback waits, it checks once a pass. `ImageAttach` and `RawImageAttach` define the sources of the pictures.
class PictureAttach : public Component, public UIDataReader {
public:
    static void Describe();

    /// Continues loading. Returns true when there is nothing more to do.
    bool UpdateLoad();

    std::int16_t bundleNameStrId = 0, assetNameStrId = 0;    // the template's picture, as ids in `uiData`

    /// The names of the picture requested last.
    const std::string& GetBundleName() const { return bundleName; }
    const std::string& GetAssetName() const { return assetName; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    struct Place {
        std::string bundleName, assetName;
        bool operator==(const Place&) const = default;
    };

    /// Changes to another picture. The old one stays visible until the new one is loaded. A further call replaces this one, and
    /// its callback is dropped.
    void Load(const std::string& newBundleName, const std::string& newAssetName, const Callback<void()>& newLoadComplete);
    /// Releases the picture or cancels its request, unless a callback is waiting for it and it has not failed.
    void TryRelease();
    /// Changes the bundle and name under which the picture is loaded.
    void MoveTo(const Place& newPlace);
    /// Releases everything. Destructors call it, because a component that was never enabled gets no `OnDisabled`.
    void Leave();
    void HideWithoutPicture();

    virtual PictureQueue& GetQueue() = 0;
    virtual Graphic* FindGraphic() = 0;
    virtual bool HasPicture() = 0;
    /// The bundle and name under which the picture is currently loaded.
    virtual Place FindPlace() { return {bundleName, assetName}; }
    /// Requests the picture at `place` from its pool.
    virtual AssetLoan<Object> Borrow() = 0;
    virtual void Show(Object& arrived) = 0;
    /// Shows a small version, if there is one. If loading has failed, it must also remove any other picture.
    virtual void ShowCoarse(bool isFailed) = 0;
    /// Called after the picture was released. The graphic still shows it.
    virtual void OnReturned() {}
    /// Whether the picture is available at once.
    virtual bool IsAtHand() const { return false; }

    std::string bundleName, assetName;
    Place place;    // of the current picture, loaded or not
    Ref<Graphic> graphic;
    Callback<void()> loadComplete;
    bool isDynamicLoad = false;    // a script has set the picture

private:
    void ShowWhatIsAtHand();
    bool TryShow();
    void ReadData() override;

    AssetLoan<Object> picture;
    bool isLoadedWithoutGraphic = false;    // without a graphic, there is nothing more to do
};

}    // namespace client
