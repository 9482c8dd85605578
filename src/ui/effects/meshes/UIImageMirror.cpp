/*
 * Builds a symmetrical picture by squeezing the quads into one half or quarter of the rectangle
 * and adding mirrored copies for the rest. ModifyMesh stores the size of the rectangle in xy
 * before the base class calls Modify, which derives its shifts from it. To the layout, the effect
 * reports twice the preferred size of the image along the mirrored axes, so a new mode dirties the
 * layout as well as the mesh.
 */
#include "ui/effects/meshes/UIImageMirror.h"

#include "engine/object/SceneObject.h"
#include "ui/effects/EffectDescription.h"

namespace client {

void UIImageMirror::Describe() {
    DescribeEnum<MirrorModeType>(
        "UIImageMirror.MirrorModeType",
        {{"Horizontal", MirrorModeType::Horizontal}, {"Vertical", MirrorModeType::Vertical}, {"Quad", MirrorModeType::Quad}});
    EffectDescription<UIImageMirror, UIMeshEffect>("Zolten.UIImageMirror")
        .Setting("mirrorMode", &UIImageMirror::mirrorMode, &UIImageMirror::OnModeChanged)
        .Stored("image", &UIImageMirror::image)
        .Stored("xy", &UIImageMirror::xy);
}

void UIImageMirror::OnModeChanged() {
    MarkVerticesDirty();
    if (Graphic* graphic = GetGraphic()) graphic->MarkLayoutDirty();    // the whole picture has another size
}

// Looks the image up on first use, and again as long as none is found.
Image* UIImageMirror::GetImage() {
    if (!image) image = owner.GetComponent<Image>();
    return image.Get();
}

LayoutSizes UIImageMirror::GetLayoutSizes(RectAxis axis) {
    if (!GetImage()) return {.min = 0, .preferred = 0};
    // The one mode that leaves this axis unmirrored. In Horizontal mode an image of 40 by 30
    // reports 80 by 30; Quad matches neither case, so both double.
    const MirrorModeType alone = axis == RectAxis::Horizontal ? MirrorModeType::Vertical : MirrorModeType::Horizontal;
    return {.min = 0, .preferred = image->GetLayoutSizes(axis).preferred * (mirrorMode == alone ? 1.0f : 2.0f)};
}

void UIImageMirror::OnEnabled() {
    xy = GetRectTransform()->GetSizeDelta();
    UIMeshEffect::OnEnabled();
}

void UIImageMirror::ModifyMesh(MeshBuilder& mesh) {
    xy = GetRectTransform()->GetSize();
    UIMeshEffect::ModifyMesh(mesh);
}

bool UIImageMirror::Modify(std::vector<UIVertex>& verts) {
    if (!GetImage() || image->GetType() != ImageType::Simple) return false;
    const std::size_t count = verts.size();
    const float width = xy.x, height = xy.y;
    // The original shrinks into its half or quarter. The copies are made before that; their opposite sides swap places, which
    // mirrors them.
    switch (mirrorMode) {
        case MirrorModeType::Horizontal:
            // With a width of 100, the original ends up at 0 to 50. The copy's left side goes from
            // 0 to 100 and its right side from 100 to 50, so it fills the other half in reverse.
            ApplyMirrorDouble(verts, 0, count, {.right = -width / 2}, false);
            ApplyMirrorDouble(verts, count, 2 * count, {.left = width, .right = -width / 2}, true);
            break;
        case MirrorModeType::Vertical:
            ApplyMirrorDouble(verts, 0, count, {.bottom = height / 2}, false);
            ApplyMirrorDouble(verts, count, 2 * count, {.top = -height, .bottom = height / 2}, true);
            break;
        case MirrorModeType::Quad:
            // Each call but the last appends an unshifted copy for the next one to work on, hence
            // the advancing ranges and the final true. One reservation covers all four parts.
            verts.reserve(4 * count);
            ApplyMirrorDouble(verts, 0, count, {.right = -width / 2, .bottom = height / 2}, false);
            ApplyMirrorDouble(verts, count, 2 * count, {.left = width, .right = -width / 2, .bottom = height / 2}, false);
            ApplyMirrorDouble(verts, 2 * count, 3 * count, {.right = -width / 2, .top = -height, .bottom = height / 2}, false);
            ApplyMirrorDouble(verts, 3 * count, 4 * count,
                              {.left = width, .right = -width / 2, .top = -height, .bottom = height / 2}, true);
            break;
    }
    return true;
}

void UIImageMirror::ApplyMirrorDouble(std::vector<UIVertex>& verts, std::size_t start, std::size_t end, const Shift& shift,
                                      bool isInPlace) {
    if (!isInPlace) {
        // Without this room, appending could reallocate the vector and invalidate the iterators
        // that it copies from.
        verts.reserve(verts.size() + (end - start));
        std::copy_n(verts.begin() + static_cast<std::ptrdiff_t>(start), end - start, std::back_inserter(verts));
    }
    for (std::size_t i = start; i < end; ++i) {
        // Counted from the start of the range, in the corner order of a picture: 2 to 4 lie on the
        // right, 1 to 3 at the top.
        const std::size_t place = (i - start) % 6;
        verts[i].position.x += place >= 2 && place <= 4 ? shift.right : shift.left;
        verts[i].position.y += place >= 1 && place <= 3 ? shift.top : shift.bottom;
    }
}

}    // namespace client
