#pragma once

#include "engine/base/Color.h"
#include "engine/object/Component.h"
#include "engine/text/Font.h"

namespace engine {

enum class TextAlignment { Left, Center, Right };

/// Holds a text that stands in the world. Nothing draws it yet.
class TextMesh final : public Component {
public:
    static void Describe();

    std::string text;
    Ref<Font> font;
    int fontSize = 0;    // 0: as the font says
    float characterSize = 1;
    Color color = white;
    TextAlignment alignment = TextAlignment::Left;
};

}    // namespace engine
