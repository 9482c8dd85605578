#pragma once

#include "engine/ui/UIBehaviour.h"

namespace engine {

/// Fades everything at and below its object, and can take it away from the pointers. Groups inside each other multiply.
class CanvasGroup final : public UIBehaviour {
public:
    static void Describe();

    float GetAlpha() const { return alpha; }
    void SetAlpha(float value) { Change(alpha, value); }
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value) { Change(isInteractable, value); }
    bool IsBlockingRaycasts() const { return isBlockingRaycasts; }
    void SetBlockingRaycasts(bool value) { Change(isBlockingRaycasts, value); }
    /// Takes nothing over from the groups above.
    bool IsIgnoringParents() const { return isIgnoringParents; }
    void SetIgnoringParents(bool value) { Change(isIgnoringParents, value); }

    /// Over all groups at and above an object.
    static float FindAlpha(const SceneObject& object);
    static bool IsInteractableAt(const SceneObject& object);
    static bool IsBlockingRaycastsAt(const SceneObject& object);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    template <class T>
    void Change(T& field, T value) {
        if (field == value) return;
        field = value;
        TellBelow();
    }
    void TellBelow();

    float alpha = 1;
    bool isInteractable = true, isBlockingRaycasts = true, isIgnoringParents = false;
};

}    // namespace engine
