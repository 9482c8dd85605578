/*
 * Wraps the mesh by taking each x as a length along the cylinder's surface; y stays.
 */
#include "ui/effects/meshes/UICylinderText.h"

#include "engine/ui/graphics/Text.h"
#include "ui/effects/EffectDescription.h"

namespace client {

void UICylinderText::Describe() {
    EffectDescription<UICylinderText, BaseMeshEffect>("Zolten.UICylinderText")
        .Setting("radius", &UICylinderText::radius)
        .Needs<Text>();
}

void UICylinderText::ModifyMesh(MeshBuilder& mesh) {
    // An infinite radius would give angle 0, and infinity times 0 is NaN.
    if (!IsActiveAndEnabled() || !std::isfinite(radius)) return;
    for (Vector3& position : mesh.positions) {
        const float angle = position.x / radius;
        if (!std::isfinite(angle)) return;    // the radius is 0 or almost 0: the text stays flat
        // With radius 220, x = 110 gives angle 0.5, so x becomes about 105.5 and z about -193.1.
        position.x = radius * std::sin(angle);
        position.z = -radius * std::cos(angle);
    }
}

}    // namespace client
