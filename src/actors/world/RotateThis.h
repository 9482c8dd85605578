#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// Spins its object around its own axes. The speed is read once, at the start.
class RotateThis final : public Component {
public:
    static void Describe();

    float rotationSpeedX = 90, rotationSpeedY = 0, rotationSpeedZ = 0;    // degrees a second

    void OnStart() override { rotationVec = {rotationSpeedX, rotationSpeedY, rotationSpeedZ}; }
    void OnFrame() override;

private:
    Vector3 rotationVec;
};

}    // namespace client
