#pragma once

#include "core/util/Singleton.h"
#include "engine/object/Component.h"

namespace client {

/// Marks what the camera could hide when it stands in the way.
class CameraCullObj final : public Component {
public:
    static void Describe();
};

/// Told by the camera in every frame, so that things in its way could be hidden. Nothing is hidden at present.
class CameraCullObjMgr final : public Singleton<CameraCullObjMgr> {
public:
    void UpdateCull() {}
};

}    // namespace client
