#pragma once

#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace engine {

/// Position, rotation and scale of a scene object, relative to its parent and in the world.
class Transform : public Component {
public:
    static void Describe();

    Vector3 GetLocalPosition() const { return localPosition; }
    Quaternion GetLocalRotation() const { return localRotation; }
    Vector3 GetLocalScale() const { return localScale; }
    Vector3 GetLocalEuler() const { return ToEuler(localRotation); }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);
    void SetLocalEuler(Vector3 degrees) { SetLocalRotation(FromEuler(degrees)); }

    Vector3 GetPosition() const { return Vector3(GetLocalToWorld()[3]); }
    Quaternion GetRotation() const;
    /// Lengths of the axes; exact unless a parent is turned and scaled unevenly.
    Vector3 GetWorldScale() const;
    Vector3 GetEuler() const { return ToEuler(GetRotation()); }
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetEuler(Vector3 degrees) { SetRotation(FromEuler(degrees)); }

    Vector3 GetForward() const { return GetRotation() * forward; }
    Vector3 GetUp() const { return GetRotation() * up; }
    Vector3 GetRight() const { return GetRotation() * right; }
    void SetForward(Vector3 direction) { SetRotation(LookRotation(direction)); }
    /// Does nothing if the point is the object's own position.
    void LookAt(Vector3 point, Vector3 upwards = up);
    /// Rotates about its own axes.
    void Rotate(Vector3 degrees) { SetLocalRotation(localRotation * FromEuler(degrees)); }
    void Translate(Vector3 way, bool isInWorld = false);

    const Matrix4& GetLocalToWorld() const {
        if (isDirty) UpdateWorld();
        return localToWorld;
    }
    /// Along an axis that is scaled to 0, every point is at 0.
    Matrix4 GetWorldToLocal() const;
    Vector3 TransformPoint(Vector3 point) const { return engine::TransformPoint(GetLocalToWorld(), point); }
    Vector3 InverseTransformPoint(Vector3 point) const { return engine::TransformPoint(GetWorldToLocal(), point); }

    /// Grows with every change of the place in the world, so that others know when to update what depends on it.
    unsigned GetVersion() const { return version; }

    void OnLoaded() override { MarkDirty(); }

protected:
    friend class SceneObject;
    friend class Cloner;
    friend class Skeleton;    // moves many at once
    /// To be called when the local position, rotation or scale, or the transform of a parent, has changed.
    void MarkDirty();
    /// Called when the parent or the local position has changed. For rectangles, whose place depends on the size of their
    /// parent. With `keepsPlace` the local position stays, otherwise it is calculated from the new parent.
    virtual void Settle(bool /*keepsPlace*/) {}

private:
    // These come first, next to the flags of `Component`, because moving a tree writes them in every object below.
    mutable bool isDirty = true;
    unsigned version = 1;

protected:
    Vector3 localPosition;
    Quaternion localRotation = noRotation;
    Vector3 localScale{1, 1, 1};

private:
    void UpdateWorld() const;

    mutable Matrix4 localToWorld{1.0f};
};

}    // namespace engine
