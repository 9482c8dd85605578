#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Statistics of a tool that merged the meshes of a scene.
class StaticBatchStatistics final : public Component {
public:
    static void Describe();

    int triangleCount = 0, oldRendererCount = 0, batchRendererCount = 0;
    int pbrTriangleCount = 0, pbrOldRendererCount = 0, pbrBatchRendererCount = 0;

    void Clear() { triangleCount = oldRendererCount = batchRendererCount = 0; }    // does not reset the `pbr` counts
};

/// Marks objects that tools have added to a scene.
class RsceneUtiltiy final : public Component {
public:
    static void Describe();
};

/// Lists the effects that can be left out on weak devices.
class LimitSceneEffects final : public Component {
public:
    static void Describe();

    std::vector<Ref<SceneObject>> effects;
};

}    // namespace client
