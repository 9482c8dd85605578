#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Curve.h"
#include "engine/object/Transform.h"

namespace client {

/// Runs after another object, with jumps if wanted, and stays with it.
class FollowTarget final : public Component {
public:
    static void Describe();

    // Evaluated over the seconds since `Follow`; an empty curve is always 0.
    Curve speedCurve, jumpCurve;
    float speed = 1, jumpHeight = 1;    // factors of the curves

    /// `onArrival` is called in every frame in which the object is at the target.
    void Follow(Transform* newTarget, const Callback<void()>& onArrival);

    void OnEnabled() override { time = 0; }
    void OnFrame() override;
    void OnDisabled() override { complete = nullptr; }

private:
    Ref<Transform> target;
    Callback<void()> complete;
    Vector3 normalPosition;    // without the jumps
    float time = 0;
};

}    // namespace client
