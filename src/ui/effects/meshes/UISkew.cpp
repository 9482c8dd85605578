/*
 * Moves each vertex by a blend of the four corner offsets, weighted by its place in the chosen
 * area.
 */
#include "ui/effects/meshes/UISkew.h"

#include "ui/effects/EffectDescription.h"

namespace client {

void UISkew::Describe() {
    DescribeEnum<SkewMode>("UISkew.SkewMode", {{"FullRect", SkewMode::FullRect}, {"TextArea", SkewMode::TextArea}});
    EffectDescription<UISkew, UIMeshEffect>("Zolten.UISkew")
        .Setting("skewMode", &UISkew::skewMode)
        .Setting("lowerLeftOffset", &UISkew::lowerLeftOffset)
        .Setting("lowerRightOffset", &UISkew::lowerRightOffset)
        .Setting("upperLeftOffset", &UISkew::upperLeftOffset)
        .Setting("upperRightOffset", &UISkew::upperRightOffset);
}

bool UISkew::Modify(std::vector<UIVertex>& verts) {
    const Rectangle area = skewMode == SkewMode::FullRect ? GetRectTransform()->GetRect() : BoundsOf(verts);
    for (UIVertex& vertex : verts) {
        const float up = PartOfWay(vertex.position.y, area.y, area.height);
        const float left = PartOfWay(area.Right(), vertex.position.x, area.width);
        // The four weights add up to 1. A vertex in the middle takes a quarter of each offset; one
        // at the upper left corner has up = 1 and left = 1, so it takes upperLeftOffset alone.
        // Equal offsets move the graphic without distorting it.
        vertex.position += Vector3(upperLeftOffset * up * left + upperRightOffset * up * (1 - left) +
                                       lowerLeftOffset * (1 - up) * left + lowerRightOffset * (1 - up) * (1 - left),
                                   0);
    }
    return true;
}

}    // namespace client
