#pragma once

#include "actors/mounts/ActorAttachment.h"
#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Saves an object's local transform and whether it is active, to restore them later.
class Revertable {
public:
    explicit Revertable(SceneObject& go)
        : sceneObject(&go),
          activeSelf(go.IsActiveSelf()),
          localPosition(go.GetTransform().GetLocalPosition()),
          localRotation(go.GetTransform().GetLocalRotation()),
          localScale(go.GetTransform().GetLocalScale()) {
        // The mount carries a rider. If he dismounts in the meantime, he must not stay at the height of the saddle.
        const ActorAttachment* seat = go.GetComponent<ActorAttachment>();
        if (seat && seat->HasMount()) localPosition = {};
    }

    SceneObject* GetObject() const { return sceneObject.Get(); }
    /// Does nothing if the object is destroyed.
    void Revert() const {
        if (sceneObject) sceneObject->SetActive(activeSelf);
        RevertPlace();
    }
    void RevertPlace() const {
        if (!sceneObject) return;
        Transform& transform = sceneObject->GetTransform();
        transform.SetLocalPosition(localPosition);
        transform.SetLocalRotation(localRotation);
        transform.SetLocalScale(localScale);
    }

private:
    Ref<SceneObject> sceneObject;
    bool activeSelf;
    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale;
};

}    // namespace client
