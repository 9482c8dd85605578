#pragma once

#include "engine/graphics/volumes/VolumeProfile.h"
#include "engine/object/Component.h"

namespace engine {

/// Changes how cameras see the world, everywhere or in a box around its object. The box stays upright however the object is
/// turned.
class Volume final : public Component {
public:
    static void Describe();

    Ref<VolumeProfile> profile;
    int priority = 0;    // volumes with a higher one are blended last
    float weight = 1;    // 0 to 1
    bool isGlobal = true;
    Vector3 size{10, 10, 10}, center;
    float blendDistance = 0;    // the distance from the box at which it begins to take effect

    /// Its weight at a point, from 0 to 1.
    float GetWeightAt(Vector3 point) const;

    /// The enabled volumes, in the order in which they are blended.
    static const std::vector<Volume*>& AllByPriority();
    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
