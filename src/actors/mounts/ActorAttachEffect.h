#pragma once

#include "core/Client.h"
#include "core/util/AssetID.h"
#include "engine/object/Transform.h"

namespace client {

/// Which effect belongs to a figure, and where. Nothing plays it: who reads this does.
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

/// A mark on those who have triggers.
class ActorTriggers final : public Component {
public:
    static void Describe();
};

}    // namespace client
