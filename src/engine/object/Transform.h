#pragma once

#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace engine {

/// Place, rotation and size of a scene object, below its parent and in the world.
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
    /// Looking at its own place changes nothing.
    void LookAt(Vector3 point, Vector3 upwards = up);
    /// About its own axes.
    void Rotate(Vector3 degrees) { SetLocalRotation(localRotation * FromEuler(degrees)); }
    void Translate(Vector3 way, bool isInWorld = false);

    const Matrix4& GetLocalToWorld() const {
        if (isDirty) UpdateWorld();
        return localToWorld;
    }
    /// Everything lies at 0 along an axis that is scaled to nothing.
    Matrix4 GetWorldToLocal() const;
    Vector3 TransformPoint(Vector3 point) const { return engine::TransformPoint(GetLocalToWorld(), point); }
    Vector3 InverseTransformPoint(Vector3 point) const { return engine::TransformPoint(GetWorldToLocal(), point); }

    /// Grows with every change of the world place; for those who keep something that depends on it.
    unsigned GetVersion() const { return version; }

    void OnLoaded() override { MarkDirty(); }

protected:
    friend class SceneObject;
    friend class Cloner;
    friend class Skeleton;    // moves many at once
    /// Its place, or one above it, has changed.
    void MarkDirty();
    /// For rectangles, whose place hangs on the size of their parent: the parent or the local position is another one.
    /// With `keepsPlace` the position that is set holds, else it follows from the new parent.
    virtual void Settle(bool /*keepsPlace*/) {}

private:
    // First, beside the flags of the component: a tree that moves is marked through and through.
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
