#pragma once

#include "assets/pools/images/PictureAttach.h"
#include "assets/pools/images/WebGLAliasAtlas.h"
#include "engine/ui/graphics/Image.h"

namespace client {

/// Gives the `Image` beside it a sprite from an atlas (`SpriteAtlasPools`), or from one that holds a copy (`WebGLAliasAtlas`).
/// Until it is there, the image shows a small version, if there is one, or nothing:
///     {"type": "Image"}, {"type": "ImageAttach", "bundleName": "uis/icons", "assetName": "sword"}
/// Scripts change it: `attach:LoadSprite("uis/icons", "shield", nil)`.
class ImageAttach final : public PictureAttach {
public:
    static void Describe();
    ~ImageAttach() override;

    using LoadCallback = Callback<void()>;
    void LoadSprite(const std::string& newBundleName, const std::string& newAssetName, const LoadCallback& newLoadComplete);
    /// The names by their numbers from `StringPool::LuaStringToId`.
    void LoadSpriteInId(int bundleNameId, int assetNameId, const LoadCallback& newLoadComplete);
    /// The image also takes the size of the sprite.
    void LoadNativeSizeSpriteInId(int bundleNameId, int assetNameId, const LoadCallback& newLoadComplete);
    void Clear() {}    // for scripts that call it

    /// From now on only the caller switches the image.
    void SetImageEnabled(bool isEnabled);
    void SetUseAliasType(WebGLAliasAtlas::AliasAtlasType type) { useAliasAtlasType = type; }
    /// The player has left the levels of the atlas for new players.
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
