#pragma once

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// Stands on a mesh that was made of several, far from its object's own place.
class SceneBatchRenderer final : public Component {
public:
    static void Describe();

    int lightmapIndex = -1;    // for the renderer beside it
    Vector3 centerPosition;    // where it is, for who asks how near

    void OnEnabled() override;
};

/// Marks the renderers that a tool may put together.
class SceneStaticBatchRenderer final : public Component {
public:
    static void Describe();
};

}    // namespace client
