/*
 * Gives graphics that need the same stencil settings on the same base material one shared copy.
 * `Take` looks in a list for that pair and either counts one more user or makes and stores a new
 * copy. `Release` finds the entry by its copy and counts down, so callers have to hand back the
 * material they got, not the base.
 */
#include "engine/ui/graphics/StencilMaterials.h"

#include <algorithm>

namespace engine {
namespace {

struct MaskedMaterial {
    Ref<Material> base;
    StencilUse use;
    Ref<Material> material;
    int users;
};
std::vector<MaskedMaterial> maskedMaterials;

}    // namespace

Ref<Material> StencilMaterials::Take(const Ref<Material>& base, const StencilUse& use) {
    if (!base) return nullptr;
    for (MaskedMaterial& shared : maskedMaterials) {
        if (shared.base != base || shared.use != use) continue;
        ++shared.users;
        return shared.material;
    }
    Ref<Material> material = base->Copy();
    material->name = base->name + " (masked)";
    material->properties.SetInt("_Stencil", use.reference);
    material->properties.SetInt("_StencilOp", static_cast<int>(use.operation));
    material->properties.SetInt("_StencilComp", static_cast<int>(use.compare));
    material->properties.SetInt("_StencilReadMask", use.readMask);
    material->properties.SetInt("_StencilWriteMask", use.writeMask);
    material->properties.SetInt("_ColorMask", use.colorMask);
    material->properties.SetInt("_AlphaClip", use.isAlphaClipped);
    maskedMaterials.push_back({base, use, material, 1});
    return material;
}

void StencilMaterials::Release(const Ref<Material>& material) {
    if (!material) return;
    const auto shared = std::find_if(maskedMaterials.begin(), maskedMaterials.end(),
                                     [&](const MaskedMaterial& each) { return each.material == material; });
    // A material that isn't in the list is ignored. Of two users, the first to release leaves the
    // entry in place and the second erases it; the next `Take` then makes a new copy.
    if (shared != maskedMaterials.end() && --shared->users == 0) maskedMaterials.erase(shared);
}

std::size_t StencilMaterials::Count() { return maskedMaterials.size(); }

}    // namespace engine
