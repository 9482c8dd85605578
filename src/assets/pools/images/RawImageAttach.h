#pragma once

#include <optional>

#include "assets/pools/images/PictureAttach.h"
#include "engine/ui/graphics/RawImage.h"

namespace client {

/// Loads a texture for the `RawImage` on the same object. Until it is loaded, the image shows a small version, if there is one,
/// or nothing:
///     {"type": "RawImage"}, {"type": "RawImageAttach", "bundleName": "uis/rawimages", "assetName": "harbour.png"}
class RawImageAttach final : public PictureAttach {
public:
    static void Describe();
    ~RawImageAttach() override;

    void LoadTexture(const std::string& newBundleName, const std::string& newAssetName, const Callback<void()>& newLoadComplete);
    /// Takes the ids of the names from `StringPool::LuaStringToId`.
    void LoadTextureInId(int bundleNameId, int assetNameId, const Callback<void()>& newLoadComplete);
    /// Cancels the request and releases the texture. The image keeps showing it.
    void Clear();
    /// Sets a callback that gets the key each time the texture is shown.
    void SetRenderingCallback(const Callback<void(const std::string&)>& callback, const std::string& key);

    /// Removes a texture that is about to be unloaded from inactive images, which keep it after its release.
    static void ForgetTexture(const Texture& texture);

    void OnEnabled() override;

private:
    RawImage* GetImage() const { return static_cast<RawImage*>(graphic.Get()); }
    PictureQueue& GetQueue() override;
    Graphic* FindGraphic() override;
    bool HasPicture() override;
    AssetLoan<Object> Borrow() override;
    void Show(Object& arrived) override;
    void ShowCoarse(bool isFailed) override;
    void OnReturned() override;
    void TryAdaptResolution();
    void TellRendering();

    bool isSyncLoad = false;                  // loads with a high priority
    bool isResolutionImageAdapter = false;    // scales the picture up to cover the canvas
    bool isLimitScale = false;                // also scales a larger picture down
    /// From the pivot to the middle of the picture when it was last centred. A tween may have scaled the picture since.
    std::optional<Vector3> centredMiddle;
    Callback<void(const std::string&)> renderingCallback;
    std::string callbackKey;
};

}    // namespace client
