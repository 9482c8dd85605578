#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// Flies its object through the scene while a mouse button or finger is held: drag to turn, W, A, S and D to move, Shift for more
/// speed, Space to keep the height. Two fingers fly ahead.
class FlyCamera final : public Component {
public:
    static void Describe();

    float mainSpeed = 100, shiftAdd = 250, maxShift = 1000;    // metres a second; the speed grows while Shift is held
    float camSens = 0.25f;                                     // degrees a pixel

    void OnFrame() override;

private:
    Vector2 lastMouse{255, 255};
    float totalRun = 1;
};

/// Marks an object for tools that look at batches; it does nothing itself.
class BatchProfiler final : public Component {
public:
    static void Describe();
};

/// For tools: nothing in the client fills or draws these lists.
class TerrainDebugDraw final : public Component {
public:
    static void Describe();
    static inline std::vector<Bounds> drawBoundsList;
    static inline std::vector<Vector3> drawNormalList;
    static inline float drawRadius = 0;
};

/// Stands in for an object of a terrain layer, and keeps the path that this object had there.
class TerrainLayerObjectProxy final : public Component {
public:
    static void Describe();
    std::string orignalLayerPath;

    /// The scene's first object with this path, or null.
    static SceneObject* SearchLayerObject(std::string_view layerPath);
};

}    // namespace client
