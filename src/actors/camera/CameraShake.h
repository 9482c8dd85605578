#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"

namespace client {

/// Shakes what cameras see, a little less with each swing.
///     shake.distance, shake.numberOfShakes = 0.3, 6
///     shake:Shake()
/// The cameras themselves stay where they are, so whoever moves them never notices.
class CameraShake final : public Component {
public:
    static void Describe();

    std::vector<Ref<Camera>> cameras;    // none: the main camera
    int numberOfShakes = 2;              // swings: out and back, each in a direction of its own
    float distance = 0.1f;               // how far the first one goes
    float rotation = 0.5f;               // how far it turns, in degrees
    float speed = 50;                    // a swing takes pi / speed seconds
    float decay = 0.2f;                  // what each swing loses of the one before, from 0 to 1

    /// Begins anew when it shakes already.
    void Shake();
    void Cancel();
    bool IsShaking() const { return !shaken.empty(); }

    void OnLateFrame() override;
    void OnDisabled() override { Cancel(); }

private:
    void ChooseDirection();

    std::vector<Ref<Camera>> shaken;    // while it shakes
    float swings = 0;                   // done so far
    Vector3 way, turn;                  // of this swing
};

}    // namespace client
