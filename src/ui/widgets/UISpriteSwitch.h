#pragma once

#include "assets/pools/images/ImageAttach.h"
#include "engine/ui/controls/Selectable.h"

namespace client {

/// Switches the picture of the `ImageAttach` on its object. Index 0 is the original picture, 1 is the first of `sprites`.
class UISpriteSwitch final : public Selectable {
public:
    struct SpriteItem {
        std::string bundleName, assetName;
        static void Describe();
    };

    static void Describe();

    std::vector<SpriteItem> sprites;

    using Selectable::Select;
    void Select(int index);
    void OnCreated() override;

private:
    void FindPicture();

    Ref<ImageAttach> imageAttach;
    SpriteItem main_Sprite;
};

}    // namespace client
