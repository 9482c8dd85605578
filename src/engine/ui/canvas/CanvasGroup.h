#pragma once

#include "engine/ui/UIBehaviour.h"

namespace engine {

/// Fades everything at and below its object, and can make it ignore pointers. The alpha values of nested groups multiply.
class CanvasGroup final : public UIBehaviour {
public:
    static void Describe();

    float GetAlpha() const { return alpha; }
    void SetAlpha(float value) { Change(alpha, value); }
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value) { Change(isInteractable, value); }
    bool IsBlockingRaycasts() const { return isBlockingRaycasts; }
    void SetBlockingRaycasts(bool value) { Change(isBlockingRaycasts, value); }
    /// Whether the groups above have no effect on it.
    bool IsIgnoringParents() const { return isIgnoringParents; }
    void SetIgnoringParents(bool value) { Change(isIgnoringParents, value); }

    /// The combined values of all groups at and above an object.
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
