#pragma once

#include "ui/effects/materials/UIMaterialEffect.h"
#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// A bright edge at the upper left inside a graphic and a dark one at the lower right, as if it were embossed.
class UIInnerBevel final : public UIMeshEffect {
public:
    static void Describe();

    Color highlightColor = white, shadowColor = black;
    ColorModeEnum highlightColorMode = ColorModeEnum::Blend, shadowColorMode = ColorModeEnum::Blend;
    Vector2 bevelDirectionAndDepth{1, 1};    // pixels of the texture

    /// Call it after changing a setting.
    void Refresh();

    void OnCreated() override { Refresh(); }
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;

private:
    Ref<UIMaterialEffect> materialEffect;
};

}    // namespace client
