/*
 * Shakes the view of cameras in half sine waves while their transforms stay as they are. `Shake`
 * picks the cameras and the first direction; each late frame then advances the count of swings,
 * works out the strength and hands the cameras a shifted view. `Cancel` gives the usual views
 * back, and runs at the end, on disabling and before a new shake.
 */
#include "actors/camera/CameraShake.h"

#include <cmath>

#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/base/Random.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace client {
namespace {

Vector3 RandomDirection() {
    const auto side = [] { return Random::Between(-1, 1); };
    return Normalized({side(), side(), side()});
}

}    // namespace

void CameraShake::Describe() {
    Description<CameraShake>("CameraShake")
        .Base<Component>()
        .FrameOrder(frameOrder::shake)
        .Field("cameras", &CameraShake::cameras)
        .Field("numberOfShakes", &CameraShake::numberOfShakes)
        .Field("distance", &CameraShake::distance)
        .Field("rotation", &CameraShake::rotation)
        .Field("speed", &CameraShake::speed)
        .Field("decay", &CameraShake::decay)
        .Property("isShaking", &CameraShake::IsShaking)
        .Method("Shake", &CameraShake::Shake)
        .Method("Cancel", &CameraShake::Cancel);
}

void CameraShake::Shake() {
    Cancel();
    if (!IsActiveAndEnabled()) return;
    shaken = cameras;
    if (shaken.empty()) shaken.emplace_back(Camera::Main());
    swings = 0;
    ChooseDirection();
}

void CameraShake::Cancel() {
    for (const Ref<Camera>& camera : shaken)
        if (camera) camera->SetView(std::nullopt);
    shaken.clear();
}

void CameraShake::ChooseDirection() {
    way = RandomDirection();
    turn = RandomDirection();
}

void CameraShake::OnLateFrame() {
    if (shaken.empty()) return;
    const float before = std::floor(swings);
    swings += speed * Clock::FrameTime() / pi;
    // Written with a negation so that a NaN speed ends the shake too.
    if (!(speed > 0 && swings < static_cast<float>(numberOfShakes))) return Cancel();
    const float done = std::floor(swings);
    // The strength is zero between two swings, so the direction can change there without a jump.
    if (done != before) ChooseDirection();

    // With `decay` at 0.2, a count of 1.5 gives sin(pi / 2) * 0.8, the peak of the second swing.
    const float strength = std::sin((swings - done) * pi) * std::pow(1 - Clamp01(decay), done);
    const Vector3 shift = way * (distance * strength), angles = turn * (rotation * strength);
    if (!std::isfinite(glm::dot(shift, shift) + glm::dot(angles, angles))) return Cancel();
    for (const Ref<Camera>& camera : shaken) {
        if (!camera) continue;
        const Transform& transform = camera->GetTransform();
        const Quaternion stands = transform.GetRotation();
        // Built from the unshifted transform, so shifts do not add up over the frames; they lie
        // along the camera's own axes.
        camera->SetView(ViewMatrix(transform.GetPosition() + stands * shift, stands * FromEuler(angles)));
    }
}

}    // namespace client
