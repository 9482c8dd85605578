#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Remembers how an object stands below its parent, and whether it is on, to put it back later.
class Revertable {
public:
    explicit Revertable(SceneObject& go)
        : sceneObject(&go),
          activeSelf(go.IsActiveSelf()),
          localPosition(go.GetTransform().GetLocalPosition()),
          localRotation(go.GetTransform().GetLocalRotation()),
          localScale(go.GetTransform().GetLocalScale()) {}

    SceneObject* GetObject() const { return sceneObject.Get(); }
    /// Does nothing once the object is gone.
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
