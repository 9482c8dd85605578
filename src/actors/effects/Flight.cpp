#include "actors/effects/Flight.h"

#include <cmath>

#include "engine/base/Clock.h"

namespace client {

void Flight::StartAt(Vector3 position) {
    startPosition = normalPosition = position;
    shownProgress = 0;
}

float Flight::GetProgress(Vector3 target) const {
    return 1 - glm::distance(target, normalPosition) / glm::distance(target, startPosition);
}

bool Flight::Move(Vector3 target, float speed, Transform* shown) {
    constexpr float nearEnough = 1e-5f;
    const Vector3 way = target - normalPosition;
    const float rest = glm::length(way), step = speed * Clock::FrameTime();
    // Written with positive conditions so that a NaN position or speed ends the flight at once instead of never.
    const bool isFlying = rest > nearEnough && rest > std::abs(step) && std::isfinite(rest);
    if (!isFlying) {
        if (IsFinite(target)) normalPosition = target;
        if (shown) shown->SetPosition(normalPosition);
        return false;
    }
    if (Clock::FrameTime() > 0) shownProgress = GetProgress(target);    // the object must not move during a pause
    const Vector3 direction = way / rest;
    normalPosition += direction * step;
    if (!shown) return true;
    shown->SetPosition(normalPosition + glm::cross(direction, up) * (moveXMultiplier * moveXCurve.At(shownProgress)) +
                       up * (moveYMultiplier * moveYCurve.At(shownProgress)));
    shown->LookAt(target);
    return true;
}

}    // namespace client
