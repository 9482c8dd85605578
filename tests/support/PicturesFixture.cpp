/*
 * Adds the sprite and atlas pools and the UI picture loaders to the running asset pools.
 * `PublishAtlas` puts an atlas made by `MakeAtlas` on the disk, `Pass` lets the loaders and pools
 * work on it, and `Look` tells which picture a graphic ended up with. The services are shared by
 * all tests, so the destructor stops them and resets the flag.
 */
#include "support/PicturesFixture.h"

#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/pools/images/ImageAttachs.h"
#include "assets/pools/images/RawImageAttachs.h"
#include "assets/pools/images/UILods.h"
#include "core/host/SystemInfos.h"
#include "engine/object/Scene.h"
#include "engine/ui/graphics/RawImage.h"

namespace client {

PicturesFixture::PicturesFixture() {
    SystemInfos::s_isAssetBundle = true;
    atlases.Initialize();
    SpritePools::Instance().Initialize();
}

// The loaders stop before the atlas and sprite pools, and the base class stops the texture pools
// after that.
PicturesFixture::~PicturesFixture() {
    UILods::OnGameStop();
    ImageAttachs::OnGameStop();
    RawImageAttachs::OnGameStop();
    atlases.OnGameStop();
    SpritePools::Instance().OnGameStop();
    SystemInfos::s_isAssetBundle = false;
}

// The loaders and picture pools update first, and the base pass ends the frame, so each round is
// one full frame.
void PicturesFixture::Pass(int count) {
    while (count-- > 0) {
        UILods::Update();
        WebGLLzmaBundles::Update();
        ImageAttachs::Update();
        RawImageAttachs::Update();
        SpritePools::Instance().Update();
        SpriteAtlasPools::Instance().Update();
        PoolsFixture::Pass();
    }
}

std::string PicturesFixture::PictureFile() {
    return ReadFile(Path(SOURCE_DIR) / "sample/bundles/uis/bag_atlas/images_atlas.atlas/apple.png").value();
}

// Sprites go to the pages in turn: three sprites on two pages land on 0, 1 and 0. `pages` must be
// at least 1 if there are sprites. All of them show the same corner of the same picture, so only
// their names tell them apart.
std::vector<PoolsFixture::Asset> PicturesFixture::MakeAtlas(const std::vector<std::string>& sprites, int pages) {
    std::vector<Asset> assets;
    Json names = Json::array(), entries = Json::array();
    for (int i = 0; i < pages; ++i) {
        assets.push_back(
            {"images_atlas.atlas.page" + std::to_string(i), "Texture", {{"image", {{"block", 0}}}}, {PictureFile()}});
        names.push_back("@" + assets.back().name);
    }
    for (std::size_t i = 0; i < sprites.size(); ++i)
        entries.push_back({{"name", sprites[i]}, {"page", i % pages}, {"rect", {0, 0, 8, 8}}});
    assets.push_back({"images_atlas.atlas", "SpriteAtlas", {{"pages", names}, {"sprites", entries}}});
    return assets;
}

void PicturesFixture::PublishAtlas(const std::string& bundle, const std::vector<std::string>& sprites, int pages) {
    Publish(bundle, MakeAtlas(sprites, pages));
}

// Hiding is checked first, so a hidden graphic does not reveal its picture. Expects an `Image` or
// a `RawImage`.
std::string PicturesFixture::Look(Graphic& graphic) {
    if (CanvasRendererVisibles::IsCull(graphic.GetRenderer(), CanvasRendererVisibles::RenderingReason::ForceRenderingOff))
        return "hidden";
    if (const auto* image = As<Image>(&graphic)) return image->GetSprite() ? image->GetSprite()->name : "white box";
    const auto* image = As<RawImage>(&graphic);
    return image->GetTexture() ? image->GetTexture()->name : "white box";
}

}    // namespace client
