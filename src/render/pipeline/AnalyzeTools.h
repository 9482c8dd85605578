#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// Flies its object through the scene while a button or finger is held: turn by dragging, move with W, A, S and D, faster
/// with Shift, level with Space. Two fingers fly ahead.
class FlyCamera final : public Component {
public:
    static void Describe();

    float mainSpeed = 100, shiftAdd = 250, maxShift = 1000;    // metres a second; Shift adds up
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

/// Nothing fills or draws these: a place for tools.
class TerrainDebugDraw final : public Component {
public:
    static void Describe();
    static inline std::vector<Bounds> drawBoundsList;
    static inline std::vector<Vector3> drawNormalList;
    static inline float drawRadius = 0;
};

/// Stands in for an object of a terrain's layer, under the path that it had there.
class TerrainLayerObjectProxy final : public Component {
public:
    static void Describe();
    std::string orignalLayerPath;

    /// The first one of the scene with that path, or null.
    static SceneObject* SearchLayerObject(std::string_view layerPath);
};

}    // namespace client
