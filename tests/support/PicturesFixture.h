#pragma once

#include "assets/pools/typed/SpriteAtlasPools.h"
#include "engine/ui/graphics/Image.h"
#include "support/PoolsFixture.h"

namespace client {

/// The asset pools with all services that load pictures for the UI. The sprites of an atlas are plain rectangles.
class PicturesFixture : public PoolsFixture {
protected:
    PicturesFixture();
    ~PicturesFixture() override;

    /// Runs passes of the loading loop.
    static void Pass(int count = 1);

    /// The sprites are spread over `pages` textures.
    void PublishAtlas(const std::string& bundle, const std::vector<std::string>& sprites, int pages = 1);
    static std::vector<Asset> MakeAtlas(const std::vector<std::string>& sprites, int pages = 1);
    static std::string PictureFile();    // 96 x 96

    /// Creates an object with a graphic and a component that loads its picture, with these fields.
    template <class Attach, class Shown>
    static Attach& Add(const Json& fields) {
        SceneObject& object = SceneObject::Create(fields.value("assetName", "picture"));
        object.SetActive(false);
        object.AddComponent<Shown>();
        auto* attach = object.AddComponent<Attach>();
        ReadFields(attach, TypeOf<Attach>(), fields, NoReferences());
        object.SetActive(true);
        return *attach;
    }
    /// The name of the picture that it shows, "hidden", or "white box".
    static std::string Look(Graphic& graphic);
    static std::string Look(Component& attach) { return Look(*attach.owner.GetComponent<Graphic>()); }

    SpriteAtlasPools& atlases = SpriteAtlasPools::Instance();
};

}    // namespace client
