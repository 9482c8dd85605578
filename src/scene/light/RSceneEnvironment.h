#pragma once

#include "scene/data/RSceneData.h"

namespace client {

/// The light that comes from everywhere in a map, and its air.
class RSceneEnvironment {
public:
    void Initialize(const Ref<RSceneData>& newSceneData);
    void InitializeFog();
    void Release() { sceneData = nullptr; }

private:
    Ref<RSceneData> sceneData;
};

}    // namespace client
