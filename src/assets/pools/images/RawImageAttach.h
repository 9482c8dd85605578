#pragma once

#include "assets/pools/images/PictureAttach.h"
#include "engine/ui/graphics/RawImage.h"

namespace client {

/// Gives the `RawImage` beside it a texture. Until it is there, the image shows a small version, if there is one, or nothing:
///     {"type": "RawImage"}, {"type": "RawImageAttach", "bundleName": "uis/rawimages", "assetName": "harbour.png"}
class RawImageAttach final : public PictureAttach {
public:
    static void Describe();
    ~RawImageAttach() override;

    void LoadTexture(const std::string& newBundleName, const std::string& newAssetName, const Callback<void()>& newLoadComplete);
    /// The names by their numbers from `StringPool::LuaStringToId`.
    void LoadTextureInId(int bundleNameId, int assetNameId, const Callback<void()>& newLoadComplete);
    /// Shows nothing new, and gives back what came.
    void Clear();
    /// Called with the key whenever it shows its texture.
    void SetRenderingCallback(const Callback<void(const std::string&)>& callback, const std::string& key);

    /// Takes a texture that is about to be unloaded off images that nobody sees: they keep theirs when they give it back.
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

    bool isSyncLoad = false;                  // it is urgent
    bool isResolutionImageAdapter = false;    // the picture covers the canvas ...
    bool isLimitScale = false;                // ... exactly, also when it is larger
    bool isImageAdapter = false;              // it has been centred
    Callback<void(const std::string&)> renderingCallback;
    std::string callbackKey;
};

}    // namespace client
