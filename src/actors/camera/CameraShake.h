#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"

namespace client {

/// Shakes what cameras see, a little less with each swing.
///     shake.distance, shake.numberOfShakes = 0.3, 6
///     shake:Shake()
/// It shifts only the view, so code that moves the cameras is not disturbed.
class CameraShake final : public Component {
public:
    static void Describe();

    std::vector<Ref<Camera>> cameras;    // empty: the main camera
    int numberOfShakes = 2;              // a swing goes out and back; each has its own direction
    float distance = 0.1f;               // of the first swing
    float rotation = 0.5f;               // of the first swing, in degrees
    float speed = 50;                    // a swing takes pi / speed seconds
    float decay = 0.2f;                  // the part of its strength that each swing loses, from 0 to 1

    /// Starts again if it is already shaking.
    void Shake();
    void Cancel();
    bool IsShaking() const { return !shaken.empty(); }

    void OnLateFrame() override;
    void OnDisabled() override { Cancel(); }

private:
    void ChooseDirection();

    std::vector<Ref<Camera>> shaken;    // the cameras that shake at the moment
    float swings = 0;                   // completed so far
    Vector3 way, turn;                  // directions of the current swing
};

}    // namespace client
