/*
 * Keeps a list of the enabled volumes and works out how strongly each acts at a point. Enabling
 * and disabling maintain the list, which does not own its volumes.
 */
#include "engine/graphics/volumes/Volume.h"

#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace engine {
namespace {

std::vector<Volume*>& ActiveVolumes() {
    // Never deleted, so volumes disabled during static destruction still find it.
    static auto* const volumes = new std::vector<Volume*>;
    return *volumes;
}

}    // namespace

void Volume::Describe() {
    Description<Volume>("Volume")
        .Base<Component>()
        .Field("profile", &Volume::profile)
        .Field("priority", &Volume::priority)
        .Field("weight", &Volume::weight)
        .Field("isGlobal", &Volume::isGlobal)
        .Field("size", &Volume::size)
        .Field("center", &Volume::center)
        .Field("blendDistance", &Volume::blendDistance);
}

float Volume::GetWeightAt(Vector3 point) const {
    // Written this way round so that NaN also gives 0.
    if (!(weight > 0)) return 0;
    if (isGlobal) return std::min(weight, 1.0f);
    // Negative on an axis where the point is within the box. With size 10 and blend distance 4, a
    // point 6 from the centre along x is 1 outside and gets 1 - 1/4 = 0.75 of the weight.
    const Vector3 away = glm::abs(point - GetTransform().GetPosition() - center) - size * 0.5f;
    const float distance = glm::length(glm::max(away, Vector3()));
    if (distance == 0) return std::min(weight, 1.0f);
    return distance < blendDistance ? std::min(weight, 1.0f) * (1 - distance / blendDistance) : 0;
}

const std::vector<Volume*>& Volume::AllByPriority() {
    std::vector<Volume*>& volumes = ActiveVolumes();
    // Sorted on every call because priorities can change freely. The id makes the order of equal
    // priorities repeatable.
    std::sort(volumes.begin(), volumes.end(), [](const Volume* a, const Volume* b) {
        return a->priority != b->priority ? a->priority < b->priority : a->GetId() < b->GetId();
    });
    return volumes;
}

void Volume::OnEnabled() { ActiveVolumes().push_back(this); }
void Volume::OnDisabled() { std::erase(ActiveVolumes(), this); }

}    // namespace engine
