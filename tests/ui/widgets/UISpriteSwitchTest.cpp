/*
 * Checks that a sprite switch on an attached image shows the entry of its list picked by an index
 * counted from 1, and the image's own sprite for 0, whether that sprite came through string ids or
 * a direct load.
 */
#include "ui/widgets/UISpriteSwitch.h"

#include "engine/object/Describe.h"
#include "support/PicturesFixture.h"

namespace client {
namespace {

using UISpriteSwitchTest = PicturesFixture;

// Index 0 gives the bundle and any other index the sprite, so the ids 0 and 1 set below lead to
// "sword" in "icons".
class Names final : public UIData {
    std::string GetString(int index) override { return index == 0 ? "icons" : "sword"; }
};

TEST_F(UISpriteSwitchTest, ASwitchShowsItsSpritesAndItsOwnAgain) {
    Description<Names>("Names").Base<UIData>();
    UISpriteSwitch::Describe();
    PublishAtlas("icons", {"sword", "shield", "bow"});
    for (const bool hasTable : {true, false}) {
        SceneObject& object = SceneObject::Create("switch");
        object.SetActive(false);
        object.AddComponent<Image>();
        auto& attach = *object.AddComponent<ImageAttach>();
        if (hasTable) {
            attach.uiData = object.AddComponent<Names>();
            attach.bundleNameStrId = 0;
            attach.assetNameStrId = 1;
        } else {
            attach.LoadSprite("icons", "sword", {});
        }
        auto& sprites = *object.AddComponent<UISpriteSwitch>();
        sprites.sprites = {{"icons", "shield"}, {"icons", "bow"}};
        sprites.Select(1);
        object.SetActive(true);
        Pass(4);
        EXPECT_EQ(Look(attach), "shield") << "chosen while it was hidden";
        for (const auto& [index, wanted] : {std::pair(2, "bow"), {0, "sword"}, {1, "shield"}}) {
            sprites.Select(index);
            Pass(4);
            EXPECT_EQ(Look(attach), wanted);
        }
        // Two entries make 0 to 2 the valid range, so 3 and -1 are the nearest values outside it.
        EXPECT_THROW(sprites.Select(3), std::out_of_range);
        EXPECT_THROW(sprites.Select(-1), std::out_of_range);
    }
}

}    // namespace
}    // namespace client
