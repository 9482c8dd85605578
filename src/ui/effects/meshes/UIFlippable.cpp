/*
 * Reflects mesh positions about the centre of the rectangle, on either axis or both, while the
 * effect is active.
 */
#include "ui/effects/meshes/UIFlippable.h"

#include "ui/effects/EffectDescription.h"

namespace client {

void UIFlippable::Describe() {
    EffectDescription<UIFlippable, BaseMeshEffect>("Zolten.UIFlippable")
        .Setting("horizontal", &UIFlippable::horizontal)
        .Named("Vertical", &UIFlippable::veritical)
        .Stored("veritical", &UIFlippable::veritical);
}

void UIFlippable::ModifyMesh(MeshBuilder& mesh) {
    if (!IsActiveAndEnabled()) return;
    const Vector2 middle = GetRectTransform()->GetRect().Center();
    for (Vector3& position : mesh.positions) {
        // With the middle at 50, a point at 20 lands at 2 * 50 - 20 = 80.
        if (horizontal) position.x = 2 * middle.x - position.x;
        if (veritical) position.y = 2 * middle.y - position.y;
    }
}

}    // namespace client
