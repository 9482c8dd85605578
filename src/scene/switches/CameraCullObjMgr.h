#pragma once

#include "core/util/Singleton.h"
#include "engine/object/Component.h"

namespace client {

/// Marks an object that could be hidden when it blocks the camera's view.
class CameraCullObj final : public Component {
public:
    static void Describe();
};

/// Called by the camera every frame to hide objects that block its view. Nothing is hidden at present.
class CameraCullObjMgr final : public Singleton<CameraCullObjMgr> {
public:
    void UpdateCull() {}
};

}    // namespace client
