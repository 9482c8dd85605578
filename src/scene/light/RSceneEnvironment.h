#pragma once

#include "scene/data/RSceneData.h"

namespace client {

/// The ambient light and the fog of a map.
class RSceneEnvironment {
public:
    void Initialize(const Ref<RSceneData>& newSceneData);
    void InitializeFog();
    void Release() { sceneData = nullptr; }

private:
    Ref<RSceneData> sceneData;
};

}    // namespace client
