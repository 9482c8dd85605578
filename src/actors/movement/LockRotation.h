#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// Keeps its object upright and facing one way when its parent turns.
class LockRotation final : public Component {
public:
    static void Describe();

    void SetParentTransform(Transform* transform) { parentTransform = transform; }
    void SetOffY(float degrees) { offY = degrees; }

    void OnFrame() override;

private:
    Ref<Transform> parentTransform;    // null: the rotation is not locked
    float offY = 0;
};

}    // namespace client
