/*
 * Recolours vertices between two colours and leaves their positions alone. Modify picks a colour
 * for each vertex, either from its corner within a quad or from its place in a common area, and
 * PaintWith combines that with the colour the vertex already has. What was painted before
 * therefore still counts in the additive and multiplying modes.
 */
#include "ui/effects/meshes/UIGradient.h"

#include "engine/ui/graphics/Text.h"
#include "ui/effects/EffectDescription.h"

namespace client {

void UIGradient::Describe() {
    DescribeEnum<GradientModeEnum>("UIGradient.GradientModeEnum", {{"GlobalFullRect", GradientModeEnum::GlobalFullRect},
                                                                   {"Local", GradientModeEnum::Local},
                                                                   {"GlobalTextArea", GradientModeEnum::GlobalTextArea}});
    DescribeEnum<GradientDirectionEnum>("UIGradient.GradientDirectionEnum", {{"Vertical", GradientDirectionEnum::Vertical},
                                                                             {"Horizontal", GradientDirectionEnum::Horizontal}});
    DescribeEnum<ColorModeEnum>(
        "UIGradient.ColorModeEnum",
        {{"Override", ColorModeEnum::Override}, {"Additive", ColorModeEnum::Additive}, {"Multiply", ColorModeEnum::Multiply}});
    EffectDescription<UIGradient, UIMeshEffect>("Zolten.UIGradient")
        .Setting("gradientMode", &UIGradient::gradientMode)
        .Setting("gradientDirection", &UIGradient::gradientDirection)
        .Setting("colorMode", &UIGradient::colorMode)
        .Setting("useGraphicAlpha", &UIGradient::useGraphicAlpha)
        .Named("Color1", &UIGradient::vertex1)
        .Named("Color2", &UIGradient::vertex2)
        .Stored("vertex1", &UIGradient::vertex1)
        .Stored("vertex2", &UIGradient::vertex2);
}

bool UIGradient::Modify(std::vector<UIVertex>& verts) {
    const bool isVertical = gradientDirection == GradientDirectionEnum::Vertical;
    if (gradientMode == GradientModeEnum::Local) {
        // Whether each of the six vertices of a quad gets the first colour.
        constexpr bool letterTop[6] = {true, true, false, false, false, true};
        constexpr bool letterLeft[6] = {true, false, false, false, true, true};
        constexpr bool pictureTop[6] = {false, true, true, true, false, false};
        constexpr bool pictureLeft[6] = {true, true, false, false, false, true};
        const bool isText = As<Text>(GetGraphic()) != nullptr;
        // Letters and pictures number their corners differently: corner 1 is the top right of a
        // letter but the top left of a picture, so only the picture table has it on the left.
        const bool(&isFirst)[6] = isText ? (isVertical ? letterTop : letterLeft) : (isVertical ? pictureTop : pictureLeft);
        // The remainder names the corner, which holds while the list consists of whole quads:
        // vertex 8 is corner 2.
        for (std::size_t i = 0; i < verts.size(); ++i) PaintWith(verts[i], isFirst[i % 6] ? vertex1 : vertex2);
        return true;
    }
    const Rectangle area = gradientMode == GradientModeEnum::GlobalFullRect ? GetRectTransform()->GetRect() : BoundsOf(verts);
    for (UIVertex& vertex : verts) {
        // The share is 0 at the top or left and 1 at the opposite edge. With the top at 50 and a
        // height of 100, y = 25 gives (50 - 25) / 100 = 0.25. An area without extent gives 0, and
        // vertices outside the rectangle give shares below 0 or above 1.
        const float part =
            isVertical ? PartOfWay(area.Top(), vertex.position.y, area.height) : PartOfWay(vertex.position.x, area.x, area.width);
        PaintWith(vertex, Color::Mix(vertex1, vertex2, part));
    }
    return true;
}

void UIGradient::PaintWith(UIVertex& vertex, const Color& gradient) const {
    const Color old = vertex.color.ToColor();
    Color color = gradient;
    // Sums aren't limited here: 0.7 + 0.6 goes on to Paint as 1.3.
    if (colorMode == ColorModeEnum::Additive)
        color = {old.r + gradient.r, old.g + gradient.g, old.b + gradient.b, old.a + gradient.a};
    else if (colorMode == ColorModeEnum::Multiply)
        color = old * gradient;
    Paint(vertex, color, useGraphicAlpha);
}

}    // namespace client
