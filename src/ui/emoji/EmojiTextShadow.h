#pragma once

#include "core/Client.h"
#include "engine/ui/graphics/BaseMeshEffect.h"

namespace client {

/// A shadow under the letters of the `EmojiText` on its object; emojis have none.
class EmojiTextShadow final : public BaseMeshEffect {
public:
    static void Describe();
    void SetEffectDistance(Vector2 value);
    void ModifyMesh(MeshBuilder& mesh) override;

private:
    Color effectColor{0, 0, 0, 0.5f};
    Vector2 effectDistance{1, -1};
    bool isUsingGraphicAlpha = true;
};

}    // namespace client
