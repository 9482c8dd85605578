#pragma once

#include "core/Client.h"

namespace engine {
class Canvas;
}

namespace client {

class MainCameraCullUI;

/// Adds a `MainCameraCullUI` to every canvas that a graphic gets for its own sorting order.
class MainCamerCullUIs {
public:
    static void Initialize();
    static void OnGameStop();

    /// For tools that measure the cost of the UI.
    static void SetAllForceRenderingOff(bool forceRenderingOff);

    static void AddCullUI(MainCameraCullUI& cullUI);
    static void RemoveCullUI(MainCameraCullUI& cullUI);

private:
    static void OnCreateOverrideCanvasCallback(Canvas& canvas);
};

}    // namespace client
