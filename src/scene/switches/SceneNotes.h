#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// What putting the meshes of a scene together has saved, as the one who did it wrote it down.
class StaticBatchStatistics final : public Component {
public:
    static void Describe();

    int triangleCount = 0, oldRendererCount = 0, batchRendererCount = 0;
    int pbrTriangleCount = 0, pbrOldRendererCount = 0, pbrBatchRendererCount = 0;

    void Clear() { triangleCount = oldRendererCount = batchRendererCount = 0; }    // the others stay
};

/// Marks what tools have put into a scene.
class RsceneUtiltiy final : public Component {
public:
    static void Describe();
};

/// Lists the effects of a scene that a weak device can do without.
class LimitSceneEffects final : public Component {
public:
    static void Describe();

    std::vector<Ref<SceneObject>> effects;
};

}    // namespace client
