#pragma once

#include "ui/effects/materials/UIMaterialEffect.h"
#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Lays a second picture over a graphic, still or moving. Only where the graphic is visible it shows.
class UIOverlayTexture final : public UIMeshEffect {
public:
    enum class TextureModeEnum {
        Local,             // each letter and each quad has the whole picture
        GlobalTextArea,    // it lies once over all that is drawn ...
        GlobalFullRect     // ... or over the rectangle
    };

    static void Describe();

    Ref<Texture> overlayTexture;
    ColorModeEnum colorMode = ColorModeEnum::Blend;
    TextureModeEnum textureMode = TextureModeEnum::Local;
    float speed = 0;    // widths a second; 0 and less stands still

    /// Say so when a setting other than `textureMode` has changed.
    void Refresh();

    void OnCreated() override { Refresh(); }    // a clone that is switched off has the key of one that was on
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;

private:
    Ref<UIMaterialEffect> materialEffect;
};

}    // namespace client
