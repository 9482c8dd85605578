#pragma once

#include "core/Client.h"
#include "engine/ui/layout/LayoutGroup.h"

namespace client {

/// Places its children on a circle, or on a part of one, counter-clockwise from `startAngle`.
class RadialLayoutGroup final : public LayoutGroup {
public:
    static void Describe();

    void ApplyLayout(RectAxis) override { CalculateRadial(); }
    void CalculateRadial();

private:
    float distance = 0;                                  // from the middle
    float minAngle = 0, maxAngle = 0, startAngle = 0;    // degrees; 0 is right, 90 up
};

}    // namespace client
