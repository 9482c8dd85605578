/*
 * Splits the bevel between the material and the mesh. `Refresh` writes colours, modes and offset
 * into the key of the object's `UIMaterialEffect`, while `Modify` gives each full quad the
 * directions of its texture axes. Switching the component on or off runs the base class first and
 * then `Refresh`, which reads the new state.
 */
#include "ui/effects/materials/UIInnerBevel.h"

#include <algorithm>

#include "ui/effects/EffectDescription.h"

namespace client {
namespace {

/// The normalized direction; zero if the vector has almost no length.
Vector4 DirectionOf(const Vector4& way) {
    // A quad whose corners share one texture point has length 0, and dividing by it would give
    // NaN.
    const float length = glm::length(way);
    return length > 1e-5f ? way / length : Vector4(0.0f);
}

}    // namespace

void UIInnerBevel::Describe() {
    EffectDescription<UIInnerBevel, UIMeshEffect>("Zolten.UIInnerBevel")
        .Setting("highlightColor", &UIInnerBevel::highlightColor, &UIInnerBevel::Refresh)
        .Setting("highlightColorMode", &UIInnerBevel::highlightColorMode, &UIInnerBevel::Refresh)
        .Setting("shadowColor", &UIInnerBevel::shadowColor, &UIInnerBevel::Refresh)
        .Setting("shadowColorMode", &UIInnerBevel::shadowColorMode, &UIInnerBevel::Refresh)
        .Setting("bevelDirectionAndDepth", &UIInnerBevel::bevelDirectionAndDepth, &UIInnerBevel::Refresh)
        .Stored("materialEffect", &UIInnerBevel::materialEffect)
        .OnePerObject()
        .Needs<UIMaterialEffect>();
}

void UIInnerBevel::Refresh() {
    UIMaterialEffect::ChangeKey(*this, materialEffect, [&](UIEffectMaterialKey& key) {
        // Only this flag follows the component's state; the colours, modes and offset stay in the
        // key while it is off.
        key.EnableInnerBevel = IsActiveAndEnabled();
        key.HighlightColor = highlightColor;
        key.HighlightColorMode = highlightColorMode;
        key.ShadowColor = shadowColor;
        key.ShadowColorMode = shadowColorMode;
        key.HighlightOffset = bevelDirectionAndDepth / 500.0f;
    });
}

void UIInnerBevel::OnEnabled() {
    UIMeshEffect::OnEnabled();
    Refresh();
}

void UIInnerBevel::OnDisabled() {
    UIMeshEffect::OnDisabled();
    Refresh();
}

bool UIInnerBevel::Modify(std::vector<UIVertex>& verts) {
    for (std::size_t first = 0; first + 6 <= verts.size(); first += 6) {
        const std::span<UIVertex> quad(&verts[first], 6);
        // `a` leads from corner 0 to corner 1, `b` from corner 2 to corner 1. For texture corners
        // (0, 1), (1, 1) and (1, 0) they are (1, 0) and (0, 1); a picture turned in its atlas
        // gives turned directions.
        const Vector4 a = DirectionOf(quad[1].uv0 - quad[0].uv0), b = DirectionOf(quad[1].uv0 - quad[2].uv0);
        // "uv1" either switches the bevel on, or holds the coordinates of an overlay, which have to stay. Some of those are 0,
        // too.
        const bool hasNoOverlay =
            std::all_of(quad.begin(), quad.end(), [](const UIVertex& each) { return IsSame(each.uv1, Vector4()); });
        for (UIVertex& vertex : quad) {
            vertex.tangent = {a.x, a.y, b.x, b.y};
            if (hasNoOverlay) vertex.uv1 = {1, 1, 0, 0};
        }
    }
    return true;
}

}    // namespace client
