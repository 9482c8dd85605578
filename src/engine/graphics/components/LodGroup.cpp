/*
 * Registers the component as "LODGroup" with no fields of its own.
 */
#include "engine/graphics/components/LodGroup.h"

#include "engine/object/Describe.h"

namespace engine {

void LodGroup::Describe() { Description<LodGroup>("LODGroup").Base<Component>(); }

}    // namespace engine
