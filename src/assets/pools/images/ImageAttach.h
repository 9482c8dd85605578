#pragma once

#include "assets/pools/images/PictureAttach.h"
#include "assets/pools/images/WebGLAliasAtlas.h"
#include "engine/ui/graphics/Image.h"

namespace client {

/// Loads a sprite for the `Image` on the same object, from its atlas (`SpriteAtlasPools`) or from one with a copy of it
/// (`WebGLAliasAtlas`). Until it is loaded, the image shows a small version, if there is one, or nothing:
///     {"type": "Image"}, {"type": "ImageAttach", "bundleName": "uis/icons", "assetName": "sword"}
/// Scripts can change the sprite: `attach:LoadSprite("uis/icons", "shield", nil)`.
class ImageAttach final : public PictureAttach {
public:
    static void Describe();
    ~ImageAttach() override;

    using LoadCallback = Callback<void()>;
    void LoadSprite(const std::string& newBundleName, const std::string& newAssetName, const LoadCallback& newLoadComplete);
    /// Takes the ids of the names from `StringPool::LuaStringToId`.
    void LoadSpriteInId(int bundleNameId, int assetNameId, const LoadCallback& newLoadComplete);
    /// Also sets the image to the size of the sprite.
    void LoadNativeSizeSpriteInId(int bundleNameId, int assetNameId, const LoadCallback& newLoadComplete);
    void Clear() {}    // does nothing, but scripts call it

    /// Enables or disables the image. After the first call, this component no longer enables the image by itself.
    void SetImageEnabled(bool isEnabled);
    void SetUseAliasType(WebGLAliasAtlas::AliasAtlasType type) { useAliasAtlasType = type; }
    /// Call it when the player has passed the levels that use the atlas for new players.
    void ReloadAliasAtlas();

    void OnEnabled() override;

private:
    Image* GetImage() const { return static_cast<Image*>(graphic.Get()); }
    PictureQueue& GetQueue() override;
    Graphic* FindGraphic() override;
    bool HasPicture() override;
    Place FindPlace() override;
    AssetLoan<Object> Borrow() override;
    void Show(Object& arrived) override;
    void ShowCoarse(bool isFailed) override;
    bool IsAtHand() const override;

    WebGLAliasAtlas::AliasAtlasType useAliasAtlasType = WebGLAliasAtlas::AliasAtlasType::None;
    bool isUseNativeSize = false;
    bool isHadSetImageEnableState = false;
};

}    // namespace client
