#include "ui/effects/meshes/TextSpacing.h"

#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Text.h"
#include "ui/effects/EffectDescription.h"

namespace client {

void TextSpacing::Describe() {
    EffectDescription<TextSpacing, UIMeshEffect>("TextSpacing").Setting("_textSpacing", &TextSpacing::_textSpacing);
}

bool TextSpacing::Modify(std::vector<UIVertex>& verts) {
    std::size_t letters = std::max<std::size_t>(verts.size() / 6, 1);    // a partly filled image may have less than a quad
    // Outlines and shadows are copies of all letters, and get the same offsets.
    if (auto* text = owner.GetComponent<Text>()) {
        const auto shown = static_cast<std::size_t>(text->GetGenerator().GetVisibleCharacterCount());
        if (shown > 0 && letters % shown == 0) letters = shown;
    }
    for (std::size_t i = 0; i < verts.size(); ++i) verts[i].position.x += _textSpacing * static_cast<float>(i / 6 % letters);
    return true;
}

}    // namespace client
