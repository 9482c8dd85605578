/*
 * Finds the reflection probe that applies to a point. Enabled probes share a list in the order in
 * which they were enabled, and `FindAt` passes through it once, keeping the best match so far. It
 * returns null if no box with a cube map contains the point.
 */
#include "engine/graphics/components/ReflectionProbe.h"

#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace engine {
namespace {

std::vector<ReflectionProbe*>& ActiveProbes() {
    static auto* const probes = new std::vector<ReflectionProbe*>;
    return *probes;
}

}    // namespace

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

const ReflectionProbe* ReflectionProbe::FindAt(Vector3 point) {
    const ReflectionProbe* found = nullptr;
    for (const ReflectionProbe* probe : ActiveProbes()) {
        // With equal importance the probe found first stays, so the one enabled earlier wins.
        if (!probe->cubeMap || (found && found->importance >= probe->importance)) continue;
        // Twice the distance is compared with the full size: at a size of 10, a point 5 from the
        // center gives 10 and is still inside. The box ignores the object's rotation and scale.
        const Vector3 away = glm::abs(point - probe->GetTransform().GetPosition() - probe->center) * 2.0f;
        if (away.x <= probe->size.x && away.y <= probe->size.y && away.z <= probe->size.z) found = probe;
    }
    return found;
}

void ReflectionProbe::OnEnabled() { ActiveProbes().push_back(this); }
void ReflectionProbe::OnDisabled() { std::erase(ActiveProbes(), this); }

}    // namespace engine
