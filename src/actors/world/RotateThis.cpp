#include "actors/world/RotateThis.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace client {

void RotateThis::Describe() {
    Description<RotateThis>("RotateThis")
        .Base<Component>()
        .Stored("rotationSpeedX", &RotateThis::rotationSpeedX)
        .Stored("rotationSpeedY", &RotateThis::rotationSpeedY)
        .Stored("rotationSpeedZ", &RotateThis::rotationSpeedZ);
}

void RotateThis::OnFrame() { GetTransform().Rotate(rotationVec * Clock::FrameTime()); }

}    // namespace client
