/*
 * Divides the overlay between the material key and the mesh. `Refresh` puts the picture, its
 * colour mode and its speed into the key of the object's `UIMaterialEffect`. `Modify` writes the
 * coordinates into `uv1`, which either start anew in each quad or run across one area.
 */
#include "ui/effects/materials/UIOverlayTexture.h"

#include "ui/effects/EffectDescription.h"

namespace client {

void UIOverlayTexture::Describe() {
    DescribeEnum<TextureModeEnum>("UIOverlayTexture.TextureModeEnum", {{"Local", TextureModeEnum::Local},
                                                                       {"GlobalTextArea", TextureModeEnum::GlobalTextArea},
                                                                       {"GlobalFullRect", TextureModeEnum::GlobalFullRect}});
    EffectDescription<UIOverlayTexture, UIMeshEffect>("Zolten.UIOverlayTexture")
        .Setting("overlayTexture", &UIOverlayTexture::overlayTexture, &UIOverlayTexture::Refresh)
        .Setting("colorMode", &UIOverlayTexture::colorMode, &UIOverlayTexture::Refresh)
        .Setting("textureMode", &UIOverlayTexture::textureMode)
        .Setting("speed", &UIOverlayTexture::speed, &UIOverlayTexture::Refresh)
        .Stored("materialEffect", &UIOverlayTexture::materialEffect)
        .OnePerObject()
        .Needs<UIMaterialEffect>();
}

void UIOverlayTexture::Refresh() {
    UIMaterialEffect::ChangeKey(*this, materialEffect, [&](UIEffectMaterialKey& key) {
        // Null takes the picture out of the key while the component is off; mode and speed stay.
        key.OverlayTexture = IsActiveAndEnabled() ? overlayTexture : nullptr;
        key.OverlayColorMode = colorMode;
        key.OverlaySpeed = speed;
    });
}

void UIOverlayTexture::OnEnabled() {
    UIMeshEffect::OnEnabled();
    Refresh();
}

void UIOverlayTexture::OnDisabled() {
    UIMeshEffect::OnDisabled();
    Refresh();
}

bool UIOverlayTexture::Modify(std::vector<UIVertex>& verts) {
    if (textureMode == TextureModeEnum::Local) {
        constexpr Vector2 places[6] = {{0, 1}, {1, 1}, {1, 0}, {1, 0}, {0, 0}, {0, 1}};
        // Six vertices make two triangles, clockwise from the top left, with two corners repeated.
        // Vertex 7 is the second of its quad and gets (1, 1).
        for (std::size_t i = 0; i < verts.size(); ++i) verts[i].uv1 = Vector4(places[i % 6], 0, 0);
        return true;
    }
    const Rectangle area = textureMode == TextureModeEnum::GlobalFullRect ? GetRectTransform()->GetRect() : BoundsOf(verts);
    // The height is measured down from the top and then turned over: with a top of 20 and a height
    // of 40, y = 10 gives 1 - 0.25 = 0.75.
    for (UIVertex& vertex : verts)
        vertex.uv1 = {PartOfWay(vertex.position.x, area.x, area.width), 1 - PartOfWay(area.Top(), vertex.position.y, area.height),
                      0, 0};
    return true;
}

}    // namespace client
