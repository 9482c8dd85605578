#pragma once

#include "actors/mounts/Follower.h"

namespace client {

/// Lets its object follow another one without being its child, as a sword follows a hand:
///     sword:GetComponent("AttachObject"):SetAttached(hero:GetComponent("ActorAttachment"):GetAttachPoint(2))
/// Its original local position and rotation are applied relative to the other object, in that object's scale.
class AttachObject final : public Component, public Follower {
public:
    static void Describe();

    /// How figures of one profession wear the object.
    struct PhysiqueConfig {
        static void Describe();
        std::int32_t Prof = 0;
        Vector3 Position, Rotation;    // in degrees
        Vector3 Scale{1, 1, 1};
    };
    std::vector<PhysiqueConfig> physiqueConfig;

    void SetAttached(Transform* transform) { attached = transform; }
    void CleanAttached() { attached = nullptr; }
    /// Applies the configuration for a profession, if there is one.
    void SetTransform(int prof);

    void OnCreated() override;
    void OnLateFrame() override { Follow(); }

private:
    const Transform* GetLeader() const override { return IsActiveAndEnabled() ? attached.Get() : nullptr; }
    void MoveToLeader() override;
    void NotePlace();

    Ref<Transform> attached;
    Vector3 localPosition;
    Quaternion localRotation = noRotation;
};

}    // namespace client
