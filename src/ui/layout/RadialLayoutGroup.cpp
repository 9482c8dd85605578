/*
 * Spreads child objects evenly over an arc around the origin of their parent. Layout passes for
 * either axis and calls from scripts all end in `CalculateRadial`, which sets both coordinates at
 * once.
 */
#include "ui/layout/RadialLayoutGroup.h"

#include <cmath>

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void RadialLayoutGroup::Describe() {
    Description<RadialLayoutGroup>("Zolten.RadialLayoutGroup")
        .Base<LayoutGroup>()
        .Stored("distance", &RadialLayoutGroup::distance)
        .Stored("minAngle", &RadialLayoutGroup::minAngle)
        .Stored("maxAngle", &RadialLayoutGroup::maxAngle)
        .Stored("startAngle", &RadialLayoutGroup::startAngle)
        .Method("CalculateRadial", &RadialLayoutGroup::CalculateRadial);
}

void RadialLayoutGroup::CalculateRadial() {
    const std::vector<SceneObject*>& children = owner.GetChildren();
    // Dividing by the number of children keeps a full circle from putting the last child on the
    // first: four children over 360 degrees are 90 apart. The angles only set this step;
    // `startAngle` sets the beginning.
    const float step = (maxAngle - minAngle) / static_cast<float>(std::max<std::size_t>(children.size(), 1));
    float angle = startAngle;
    for (const SceneObject* child : children) {
        // Children without a `RectTransform` skip the anchors but are still placed.
        if (auto* rect = As<RectTransform>(&child->GetTransform())) {
            rect->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
            rect->SetPivot({0.5f, 0.5f});
        }
        const float radians = angle * degreesToRadians;
        child->GetTransform().SetLocalPosition({distance * std::cos(radians), distance * std::sin(radians), 0});
        angle += step;
    }
}

}    // namespace client
