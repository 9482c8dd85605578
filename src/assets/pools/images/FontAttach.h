#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Gives the text beside it a font that arrives by itself. `FontAttachs` says where each kind comes from.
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
