#pragma once

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// A component of a mesh that was merged from several ones, and may be far from its object's position.
class SceneBatchRenderer final : public Component {
public:
    static void Describe();

    int lightmapIndex = -1;    // set on the renderer beside it
    Vector3 centerPosition;    // the position of the mesh, used for culling by distance

    void OnEnabled() override;
};

/// Marks a renderer that tools may merge with others.
class SceneStaticBatchRenderer final : public Component {
public:
    static void Describe();
};

}    // namespace client
