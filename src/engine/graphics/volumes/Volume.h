#pragma once

#include "engine/graphics/volumes/VolumeProfile.h"
#include "engine/object/Component.h"

namespace engine {

/// Changes how cameras see the world, everywhere or in a box around it. The box stands upright however its object is turned.
class Volume final : public Component {
public:
    static void Describe();

    Ref<VolumeProfile> profile;
    int priority = 0;    // higher ones have the last word
    float weight = 1;    // 0 to 1
    bool isGlobal = true;
    Vector3 size{10, 10, 10}, center;
    float blendDistance = 0;    // how far outside the box it begins to count

    /// How much it counts at a point, from 0 to 1.
    float GetWeightAt(Vector3 point) const;

    /// Those that are on, in the order in which they are blended.
    static const std::vector<Volume*>& AllByPriority();
    void OnEnabled() override;
    void OnDisabled() override;
};

}    // namespace engine
