#pragma once

#include "core/Client.h"
#include "core/util/AssetID.h"
#include "engine/object/Transform.h"

namespace client {

/// Describes an effect of a figure, and where it is attached. Scripts read this and play the effect; the component itself
/// doesn't.
class ActorAttachEffect final : public Component {
public:
    static void Describe();

    AssetID effectAsset;
    Ref<Transform> attachTransform;
    Vector3 scale{1, 1, 1}, position;
    bool playOnAwake = false;
    bool hasEffect = false;
    Ref<SceneObject> effect;
};

/// Marks a figure that has triggers.
class ActorTriggers final : public Component {
public:
    static void Describe();
};

}    // namespace client
