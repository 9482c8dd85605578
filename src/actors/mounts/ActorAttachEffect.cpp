/*
 * Registers two plain components under the names that stored data and scripts use; neither has any
 * per-frame work of its own.
 */
#include "actors/mounts/ActorAttachEffect.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void ActorAttachEffect::Describe() {
    // `position` has no stored counterpart: it is registered only as a variable, named
    // "SetPosition" although it is a plain field.
    Description<ActorAttachEffect>("ActorAttachEffect")
        .Base<Component>()
        .Stored("effectAsset", &ActorAttachEffect::effectAsset)
        .Stored("attachTransform", &ActorAttachEffect::attachTransform)
        .Stored("scale", &ActorAttachEffect::scale)
        .Stored("playOnAwake", &ActorAttachEffect::playOnAwake)
        .Variable("EffectAsset", &ActorAttachEffect::effectAsset)
        .Variable("AttachTransform", &ActorAttachEffect::attachTransform)
        .Variable("SetPosition", &ActorAttachEffect::position)
        .Variable("Scale", &ActorAttachEffect::scale);
}

void ActorTriggers::Describe() { Description<ActorTriggers>("ActorTriggers").Base<Component>(); }

}    // namespace client
