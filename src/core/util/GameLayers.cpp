#include "core/util/GameLayers.h"

#include "engine/object/Describe.h"
#include "engine/object/Layers.h"

namespace client {

NamedLayer::operator int() const {
    if (!isKnown) number = Layers::NumberOf(name);
    isKnown = true;
    return number;
}

LayerMask GameLayers::MaskOf(std::initializer_list<int> layers) {
    std::uint32_t bits = 0;
    for (const int layer : layers)
        if (layer >= 0 && layer < 32) bits |= 1u << layer;
    return {static_cast<std::int32_t>(bits)};
}

void GameLayers::Describe() {
    // Maps that players have already downloaded contain these numbers: add new layers at the end.
    Layers::SetNames({"Default",
                      "TransparentFX",
                      "Ignore Raycast",
                      "",
                      "Water",
                      "UI",
                      "",
                      "",
                      "Walkable",
                      "Clickable",
                      "MainRole",
                      "Role",
                      "BigBuilding",
                      "UI3D",
                      "UI3DEffect",
                      "UIEffect1",
                      "UI3DTerrain",
                      "UIScene",
                      "ImportantCullingDec1",
                      "ImportantCullingDec2",
                      "ImportantCullingInc1",
                      "ImportantCullingInc2",
                      "ImportantCullingMax",
                      "CastShadow",
                      "Invisible",
                      "Effects"});
    const auto numberOf = [](const NamedLayer& layer) { return [&layer]() -> int { return layer; }; };
    Description<GameLayers>("GameLayers")
        .StaticOnly()
        .StaticProperty("Default", [] { return Default; })
        .StaticProperty("Clickable", numberOf(Clickable))
        .StaticProperty("MainRole", numberOf(MainRole))
        .StaticProperty("Role", numberOf(Role))
        .StaticProperty("UI3D", numberOf(UI3D))
        .StaticProperty("UI3DEffect", numberOf(UI3DEffect))
        .StaticProperty("UIEffect1", numberOf(UIEffect1))
        .StaticProperty("UI3DTerrain", numberOf(UI3DTerrain))
        .StaticProperty("UIScene", numberOf(UIScene))
        .StaticProperty("Effects", numberOf(Effects));
}

}    // namespace client
