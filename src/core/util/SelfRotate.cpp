#include "core/util/SelfRotate.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace client {

void SelfRotate::Describe() {
    Description<SelfRotate>("SelfRotate")
        .Base<Component>()
        .Field("x", &SelfRotate::x)
        .Field("y", &SelfRotate::y)
        .Field("z", &SelfRotate::z);
}

void SelfRotate::OnFrame() { GetTransform().Rotate(Vector3(x, y, z) * Clock::FrameTime()); }

}    // namespace client
