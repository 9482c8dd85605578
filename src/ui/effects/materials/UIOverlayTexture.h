#pragma once

#include "ui/effects/materials/UIMaterialEffect.h"
#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Lays a second picture, still or moving, over the visible parts of a graphic.
class UIOverlayTexture final : public UIMeshEffect {
public:
    enum class TextureModeEnum {
        Local,             // each letter and each quad has the whole picture
        GlobalTextArea,    // one picture covers all that is drawn
        GlobalFullRect     // one picture covers the rectangle
    };

    static void Describe();

    Ref<Texture> overlayTexture;
    ColorModeEnum colorMode = ColorModeEnum::Blend;
    TextureModeEnum textureMode = TextureModeEnum::Local;
    float speed = 0;    // texture widths a second; 0 or less: no movement

    /// Call it after changing a setting other than `textureMode`.
    void Refresh();

    void OnCreated() override { Refresh(); }    // a disabled clone may have the key of an enabled original
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;

private:
    Ref<UIMaterialEffect> materialEffect;
};

}    // namespace client
