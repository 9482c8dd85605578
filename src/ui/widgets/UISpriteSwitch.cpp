/*
 * Loads a chosen picture into the `ImageAttach` of its object. `FindPicture` notes the first
 * picture as `main_Sprite` and must do so before another is loaded, as index 0 leads back to it;
 * so `OnCreated` and `Select` both call it.
 */
#include "ui/widgets/UISpriteSwitch.h"

#include "engine/base/ItemAt.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void UISpriteSwitch::SpriteItem::Describe() {
    Description<SpriteItem>("User.SpriteItem")
        .Field("bundleName", &SpriteItem::bundleName)
        .Field("assetName", &SpriteItem::assetName);
}

void UISpriteSwitch::Describe() {
    SpriteItem::Describe();
    Description<UISpriteSwitch>("User.UISpriteSwitch")
        .Base<Selectable>()
        .Field("sprites", &UISpriteSwitch::sprites)
        .Method("Select", [](UISpriteSwitch& self, int index) { self.Select(index); });
}

void UISpriteSwitch::OnCreated() {
    Selectable::OnCreated();
    FindPicture();
}

void UISpriteSwitch::FindPicture() {
    // Once found, nothing is read again: the names could by then be those of a switched picture.
    if (imageAttach) return;
    imageAttach = owner.GetComponent<ImageAttach>();
    if (!imageAttach) return;
    if (UIData* table = imageAttach->uiData.Get())
        main_Sprite = {table->GetString(imageAttach->bundleNameStrId), table->GetString(imageAttach->assetNameStrId)};
    else
        main_Sprite = {imageAttach->GetBundleName(), imageAttach->GetAssetName()};
}

void UISpriteSwitch::Select(int index) {
    // With 3 sprites, the indexes 0 to 3 are valid.
    CheckIndex(index, sprites.size() + 1);
    FindPicture();    // while its screen is hidden, `OnCreated` has not run yet
    const SpriteItem& item = index == 0 ? main_Sprite : sprites[index - 1];
    if (imageAttach) imageAttach->LoadSprite(item.bundleName, item.assetName, {});
}

}    // namespace client
