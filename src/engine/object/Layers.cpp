/*
 * Maps layer numbers to names and back through one shared table, whose index is the layer number.
 */
#include "engine/object/Layers.h"

namespace engine {
namespace {

std::vector<std::string>& LayerNames() {
    static std::vector<std::string> names = {"Default", "TransparentFX", "Ignore Raycast", "", "Water", "UI"};
    return names;
}

}    // namespace

// An empty name gives -1, although unnamed layers, like 3 in the initial table, hold one.
int Layers::NumberOf(std::string_view name) {
    const auto& names = LayerNames();
    for (std::size_t i = 0; i < names.size(); ++i)
        if (!name.empty() && names[i] == name) return static_cast<int>(i);
    return -1;
}

const std::string& Layers::NameOf(int layer) {
    static const std::string none;
    return layer >= 0 && static_cast<std::size_t>(layer) < LayerNames().size() ? LayerNames()[layer] : none;
}

void Layers::SetNames(std::vector<std::string> names) {
    // Shorter lists are filled up with empty names, longer ones are cut.
    names.resize(32);
    LayerNames() = std::move(names);
}

}    // namespace engine
