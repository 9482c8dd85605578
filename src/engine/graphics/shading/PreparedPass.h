#pragma once

#include "engine/graphics/device/Device.h"

namespace engine {

class Material;
class PropertySheet;
class ShaderProgram;

/// A pass of a material, ready to be drawn: the program for its keywords, and its state.
struct PreparedPass {
    ShaderProgram* program = nullptr;    // null: it can't be drawn
    DrawState state{};

    // The versions that it was made from. If one of them differs, the pass is out of date.
    std::uint64_t propertyVersion = 0;
    unsigned keywordVersion = 0, globalKeywordVersion = 0, mipBiasVersion = 0;
    int shader = 0, pass = 0, device = 0;
    std::uint32_t extraBits = 0;
};

/// The state of a pass, with properties taken from the first sheet that has them. Sheets may be null.
DrawState ResolveState(const RenderState& state, std::span<const PropertySheet* const> sheets);

}    // namespace engine
