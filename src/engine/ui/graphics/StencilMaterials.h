#pragma once

#include "engine/graphics/shading/Material.h"

namespace engine {

/// What a material does with the stencil. The numbers are those of the properties "_StencilComp" and "_StencilOp".
struct StencilUse {
    int reference = 0;
    StencilOperation operation = StencilOperation::Keep;
    CompareFunction compare = CompareFunction::Always;
    int colorMask = 15;
    int readMask = 255, writeMask = 255;
    bool isAlphaClipped = false;    // only visible pixels write, so that a mask has the shape of its image
    friend bool operator==(const StencilUse&, const StencilUse&) = default;
};

/// Copies of materials that only differ in the stencil. Graphics under the same mask share one, and so a draw call.
class StencilMaterials {
public:
    /// Reference counted: return each material with `Release`. Null if `base` is null.
    static Ref<Material> Take(const Ref<Material>& base, const StencilUse& use);
    static void Release(const Ref<Material>& material);
    static std::size_t Count();
};

}    // namespace engine
