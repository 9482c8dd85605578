#pragma once

#include "engine/ui/graphics/Image.h"
#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Shows a half or a quarter of a picture together with its mirror images, so that a frame needs a small picture only. The
/// image has to be a `Simple` one.
class UIImageMirror final : public UIMeshEffect, public LayoutSource {
public:
    enum class MirrorModeType { Horizontal, Vertical, Quad };

    static void Describe();

    MirrorModeType mirrorMode = MirrorModeType::Horizontal;

    /// The sizes of the whole picture.
    LayoutSizes GetLayoutSizes(RectAxis axis) override;
    void ModifyMesh(MeshBuilder& mesh) override;
    void OnEnabled() override;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;

private:
    /// How far the four sides of each quad move.
    struct Shift {
        float left = 0, right = 0, top = 0, bottom = 0;
    };
    static void ApplyMirrorDouble(std::vector<UIVertex>& verts, std::size_t start, std::size_t end, const Shift& shift,
                                  bool isInPlace);
    void OnModeChanged();
    Image* GetImage();

    Ref<Image> image;
    Vector2 xy{0.0f};    // the size of the rectangle
};

}    // namespace client
