#pragma once

#include "core/Client.h"

namespace engine {
class Canvas;
}

namespace client {

class MainCameraCullUI;

/// Gives every canvas that graphics get for an order of their own a `MainCameraCullUI`.
class MainCamerCullUIs {
public:
    static void Initialize();
    static void OnGameStop();

    /// For a tool that wants to know what the UI costs.
    static void SetAllForceRenderingOff(bool forceRenderingOff);

    static void AddCullUI(MainCameraCullUI& cullUI);
    static void RemoveCullUI(MainCameraCullUI& cullUI);

private:
    static void OnCreateOverrideCanvasCallback(Canvas& canvas);
};

}    // namespace client
