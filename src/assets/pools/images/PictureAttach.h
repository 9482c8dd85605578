#pragma once

#include <string>

#include "assets/pools/AssetLoan.h"
#include "assets/pools/images/PictureQueue.h"
#include "engine/base/Callback.h"
#include "engine/object/Component.h"
#include "engine/ui/graphics/Graphic.h"

namespace client {

/// Brings a picture for the graphic beside it, which is hidden until there is something to show. While it is on, or has somebody
/// to call, it asks once a pass. `ImageAttach` and `RawImageAttach` say where pictures come from.
class PictureAttach : public Component, public UIDataReader {
public:
    static void Describe();

    /// One step; true when there is no more to do.
    bool UpdateLoad();

    std::int16_t bundleNameStrId = 0, assetNameStrId = 0;    // of the template's picture, in `uiData`

    /// Of the picture that it was last told to show.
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

    /// Changes to another picture. The old one stays in sight until the new one is there. The last call wins: of the callbacks
    /// only its own comes.
    void Load(const std::string& newBundleName, const std::string& newAssetName, const Callback<void()>& newLoadComplete);
    /// Returns the picture, or stops waiting for it; but not while a script waits for an answer that may come.
    void TryRelease();
    /// Takes it from another place from now on.
    void MoveTo(const Place& newPlace);
    /// For the end of its life; also of one that was never switched on.
    void Leave();
    void HideWithoutPicture();

    virtual PictureQueue& GetQueue() = 0;
    virtual Graphic* FindGraphic() = 0;
    virtual bool HasPicture() = 0;
    /// Where the picture with these names is taken from now.
    virtual Place FindPlace() { return {bundleName, assetName}; }
    /// From the pool that has the picture of `place`.
    virtual AssetLoan<Object> Borrow() = 0;
    virtual void Show(Object& arrived) = 0;
    /// Shows a small version, if there is one. When the picture has failed, the graphic must not go on showing another one.
    virtual void ShowCoarse(bool isFailed) = 0;
    /// The graphic still shows the picture.
    virtual void OnReturned() {}
    /// Whether it would come at once.
    virtual bool IsAtHand() const { return false; }

    std::string bundleName, assetName;
    Place place;    // of the picture that it shows or waits for
    Ref<Graphic> graphic;
    Callback<void()> loadComplete;
    bool isDynamicLoad = false;    // a script has chosen the picture

private:
    void ShowWhatIsAtHand();
    bool TryShow();
    void ReadData() override;

    AssetLoan<Object> picture;
    bool isBroughtToPool = false;    // that is all without a graphic
};

}    // namespace client
