#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Curve.h"
#include "engine/object/Transform.h"

namespace client {

/// Runs after another object, maybe in leaps, and stays at it.
class FollowTarget final : public Component {
public:
    static void Describe();

    // Over the seconds since `Follow`; an empty curve is 0 all the time.
    Curve speedCurve, jumpCurve;
    float speed = 1, jumpHeight = 1;    // factors of these

    /// `onArrival` is called in each frame that it is there.
    void Follow(Transform* newTarget, const Callback<void()>& onArrival);

    void OnEnabled() override { time = 0; }
    void OnFrame() override;
    void OnDisabled() override { complete = nullptr; }

private:
    Ref<Transform> target;
    Callback<void()> complete;
    Vector3 normalPosition;    // without the leaps
    float time = 0;
};

}    // namespace client
