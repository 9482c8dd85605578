#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Loads the font for the `Text` on the same object. `FontAttachs` lists the sources of the fonts.
class FontAttach final : public Component {
public:
    static void Describe();

    enum class FontType { DefaultTTF, ArtFont, BuildinMinTTF, MainSceneDefaultTTF, TitleTTF, MaxCount };

    void OnEnabled() override;
    void OnDisabled() override;

private:
    FontType fontType = FontType::DefaultTTF;
};

}    // namespace client
