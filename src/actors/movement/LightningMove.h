#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

/// Dashes in zigzags from one place to another:
///     bolt:GetComponent("LightningMove"):StartMove(from, to, function() bolt:SetActive(false) end)
/// Meanwhile the object's parent slides along the straight line, so it can carry things that should follow the dash smoothly.
class LightningMove final : public Component {
public:
    static void Describe();

    float Width = 10;           // distance of the corners from the straight line,
    float WidthOffset = 3;      // minus a random part of this
    float Speed = 5;            // metres a second of game time
    float PointDistance = 5;    // distance between the corners along the line,
    float Offset = 2;           // plus or minus up to half of this
    bool Pause = false;         // the dash waits while this is set

    /// Each dash calls its callback at the end, even if another one has started meanwhile. Only `StopMove` prevents that.
    void StartMove(Vector3 startPoint, Vector3 endPoint, const Callback<void()>& callback);
    void StopMove() { StopAllRoutines(); }

private:
    Routine Move(Vector3 start, Vector3 end, Callback<void()> callback);
};

}    // namespace client
