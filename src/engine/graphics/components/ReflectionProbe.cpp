#include "engine/graphics/components/ReflectionProbe.h"

#include "engine/object/Describe.h"

namespace engine {

void ReflectionProbe::Describe() {
    Description<ReflectionProbe>("ReflectionProbe")
        .Base<Component>()
        .Field("cubeMap", &ReflectionProbe::cubeMap)
        .Field("importance", &ReflectionProbe::importance)
        .Field("intensity", &ReflectionProbe::intensity)
        .Field("blendDistance", &ReflectionProbe::blendDistance)
        .Field("size", &ReflectionProbe::size)
        .Field("center", &ReflectionProbe::center);
}

}    // namespace engine
