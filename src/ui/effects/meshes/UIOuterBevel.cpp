/*
 * Draws five shifted, coloured copies of the graphic behind it: three shadows first, then two
 * highlights. Each pass turns the newest unchanged copy into a layer and leaves another one for
 * the next pass, so the last copy remains as the graphic itself, on top.
 */
#include "ui/effects/meshes/UIOuterBevel.h"

#include "engine/object/SceneObject.h"
#include "ui/effects/EffectDescription.h"
#include "ui/effects/materials/UIMaterialEffect.h"

namespace client {

void UIOuterBevel::Describe() {
    EffectDescription<UIOuterBevel, UIMeshEffect>("Zolten.UIOuterBevel")
        .Setting("highlightColor", &UIOuterBevel::highlightColor)
        .Setting("shadowColor", &UIOuterBevel::shadowColor)
        .Setting("bevelDirectionAndDepth", &UIOuterBevel::bevelDirectionAndDepth)
        .Setting("useGraphicAlpha", &UIOuterBevel::useGraphicAlpha);
}

bool UIOuterBevel::Modify(std::vector<UIVertex>& verts) {
    const Vector2 bevel = bevelDirectionAndDepth;
    const std::pair<const Color&, Vector2> layers[] = {{shadowColor, {0.75f, -0.75f}},
                                                       {shadowColor, {1, 0.5f}},
                                                       {shadowColor, {-0.5f, -1}},
                                                       {highlightColor, {-1, 0.5f}},
                                                       {highlightColor, {-0.5f, 1}}};
    const std::size_t count = verts.size();
    const bool hasMaterialEffect = owner.GetComponent<UIMaterialEffect>() != nullptr;
    // Room for the five layers and the graphic: 6 vertices become 36.
    verts.reserve(count * (1 + std::size(layers)));
    std::size_t start = 0;
    for (const auto& [color, direction] : layers) {
        for (UIVertex& vertex : AddLayer(verts, start, color, useGraphicAlpha)) {
            // A bevel of (2, 2) moves the first layer by (1.5, -1.5), to the lower right.
            vertex.position += Vector3(bevel * direction, 0);
            if (hasMaterialEffect) vertex.uv1 = Vector4(0.0f);
        }
        // Steps over the finished layer to the unchanged copy after it.
        start += count;
    }
    return true;
}

}    // namespace client
