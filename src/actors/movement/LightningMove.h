#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

/// Dashes from one place to another in zigzags:
///     bolt:GetComponent("LightningMove"):StartMove(from, to, function() bolt:SetActive(false) end)
/// The parent of its object slides along the straight line meanwhile, so it can carry what follows the dash smoothly.
class LightningMove final : public Component {
public:
    static void Describe();

    float Width = 10;           // how far the corners lie beside the line,
    float WidthOffset = 3;      // less up to this
    float Speed = 5;            // metres a second of the game's time
    float PointDistance = 5;    // from corner to corner along the line,
    float Offset = 2;           // give or take half of this
    bool Pause = false;         // it waits while this is set

    /// Each dash calls back at its end, also when another one has begun meanwhile; only those that `StopMove` ends don't.
    void StartMove(Vector3 startPoint, Vector3 endPoint, const Callback<void()>& callback);
    void StopMove() { StopAllRoutines(); }

private:
    Routine Move(Vector3 start, Vector3 end, Callback<void()> callback);
};

}    // namespace client
