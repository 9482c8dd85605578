/*
 * Raises or lowers each vertex by the curve's value at its horizontal place; x stays, so letters
 * are slanted rather than turned.
 */
#include "ui/effects/meshes/UICurvedText.h"

#include "engine/ui/graphics/Text.h"
#include "ui/effects/EffectDescription.h"

namespace client {

void UICurvedText::Describe() {
    DescribeEnum<CurveModeEnum>("UICurvedText.CurveModeEnum",
                                {{"TextArea", CurveModeEnum::TextArea}, {"FullRect", CurveModeEnum::FullRect}});
    EffectDescription<UICurvedText, UIMeshEffect>("Zolten.UICurvedText")
        .Setting("curveMode", &UICurvedText::curveMode)
        .Setting("curve", &UICurvedText::curve)
        .Setting("strength", &UICurvedText::strength)
        .Setting("frequency", &UICurvedText::frequency)
        .Setting("phase", &UICurvedText::phase)
        .Needs<Text>();
}

bool UICurvedText::Modify(std::vector<UIVertex>& verts) {
    const Rectangle area = curveMode == CurveModeEnum::FullRect ? GetRectTransform()->GetRect() : BoundsOf(verts);
    // The phase is a share of the width and is added before the frequency multiplies it. In the
    // middle, with frequency 2 and phase 0.25, the curve is read at 2 * (0.5 + 0.25) = 1.5.
    for (UIVertex& vertex : verts)
        vertex.position.y += curve.At(frequency * (PartOfWay(vertex.position.x, area.x, area.width) + phase)) * strength;
    return true;
}

}    // namespace client
