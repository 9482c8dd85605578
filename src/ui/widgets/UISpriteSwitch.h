#pragma once

#include "assets/pools/images/ImageAttach.h"
#include "engine/ui/controls/Selectable.h"

namespace client {

/// Changes the picture of the `ImageAttach` beside it: index 0 is its own, the others are those of the list.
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
    Ref<ImageAttach> imageAttach;
    SpriteItem main_Sprite;
};

}    // namespace client
