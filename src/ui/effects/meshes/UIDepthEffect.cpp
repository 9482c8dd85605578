/*
 * Builds four coloured, shifted copies of the vertices and leaves the uncoloured ones after them,
 * so that these are drawn on top. `Modify` first picks the vertices to copy and, for a
 * perspective, stores their bounds, which `MoveLayer` then reads. If only the letters get depth,
 * the complete mesh is set aside at the start and put back at the end.
 */
#include "ui/effects/meshes/UIDepthEffect.h"

#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Text.h"
#include "ui/effects/EffectDescription.h"
#include "ui/effects/materials/UIMaterialEffect.h"

namespace client {

void UIDepthEffect::Describe() {
    EffectDescription<UIDepthEffect, UIMeshEffect>("Zolten.UIDepthEffect")
        .Setting("effectColor", &UIDepthEffect::effectColor)
        .Setting("directionAndDepth", &UIDepthEffect::directionAndDepth)
        .Setting("depthPerspectiveStrength", &UIDepthEffect::depthPerspectiveStrength)
        .Setting("onlyInitialCharactersGenerateDepth", &UIDepthEffect::onlyInitialCharactersGenerateDepth)
        .Setting("useGraphicAlpha", &UIDepthEffect::useGraphicAlpha)
        .Stored("overallTextSize", &UIDepthEffect::overallTextSize)
        .Stored("topLeftPos", &UIDepthEffect::topLeftPos)
        .Stored("bottomRightPos", &UIDepthEffect::bottomRightPos);
}

bool UIDepthEffect::Modify(std::vector<UIVertex>& verts) {
    auto whole = UIVertexListPool::Get();
    if (onlyInitialCharactersGenerateDepth) {
        auto* text = owner.GetComponent<Text>();
        const std::size_t letters = text ? 6 * static_cast<std::size_t>(text->GetGenerator().GetVisibleCharacterCount()) : 0;
        // The count doesn't fit this mesh, and the subtraction below would go before its
        // beginning.
        if (letters > verts.size()) return false;
        whole.assign(verts.begin(), verts.end());
        // The letters lie behind their outlines and shadows in the list. With 10 letters and one
        // shadow, the last 60 of 120 vertices stay.
        verts.erase(verts.begin(), verts.end() - static_cast<std::ptrdiff_t>(letters));
    }
    const std::size_t count = verts.size();
    if (count == 0) return false;
    if (depthPerspectiveStrength != Vector2(0.0f)) {
        const Rectangle area = BoundsOf(verts);
        topLeftPos = {area.x, area.Top()};
        bottomRightPos = {area.Right(), area.y};
        overallTextSize = area.Size();
    }

    verts.reserve(5 * count + whole.size());
    for (std::size_t i = 0; i < 4; ++i)
        MoveLayer(AddLayer(verts, i * count, effectColor, useGraphicAlpha), 0.25f * static_cast<float>(i + 1));
    // Zero in `uv1` keeps an earlier overlay or bevel off the layers; the letters after them keep
    // theirs.
    if (owner.GetComponent<UIMaterialEffect>())
        for (std::size_t i = 0; i < 4 * count; ++i) verts[i].uv1 = Vector4(0.0f);
    if (onlyInitialCharactersGenerateDepth) {
        // Drops the plain letters, because `whole` holds them too. In the example above, 240 layer
        // vertices and 120 old ones make 360.
        verts.resize(4 * count);
        verts.insert(verts.end(), whole.begin(), whole.end());
    }
    return true;
}

void UIDepthEffect::MoveLayer(std::span<UIVertex> layer, float depth) const {
    const Vector2 strength = depthPerspectiveStrength * depth;
    for (UIVertex& vertex : layer) {
        Vector3& place = vertex.position;
        place += Vector3(directionAndDepth * depth, 0);
        // Pulls both sides towards the middle: strength 20 at depth 0.5 is 10, so the left edge
        // moves by +5 and the right by -5. A strength of 0 skips this, as the bounds may not have
        // been set.
        if (strength.x != 0) place.x -= strength.x * (PartOfWay(place.x, topLeftPos.x, overallTextSize.x) - 0.5f);
        if (strength.y != 0) place.y += strength.y * (PartOfWay(topLeftPos.y, place.y, overallTextSize.y) - 0.5f);
    }
}

}    // namespace client
