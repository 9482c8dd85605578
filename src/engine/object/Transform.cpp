/*
 * Keeps the place of an object relative to its parent and works out its place in the world on
 * demand. The local setters store a value and call `MarkDirty`, which raises the version and marks
 * the matrix as outdated for the whole subtree. The next `GetLocalToWorld` then rebuilds it from
 * the parent's matrix through `UpdateWorld`. The setters for world values convert into the space
 * of the parent and end in the local setters, so there is one path for changes.
 */
#include "engine/object/Transform.h"

#include <cmath>

#include "engine/base/ItemAt.h"
#include "engine/base/MatrixProduct.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

// `Stored` gets the fields themselves, so no setter runs for them; `OnLoaded` marks the transform
// dirty instead. The properties go through getters and setters, and those without a setter can
// only be read.
void Transform::Describe() {
    Description<Transform>("Transform")
        .Base<Component>()
        .OnePerObject()
        .Stored("position", &Transform::localPosition)
        .Stored("rotation", &Transform::localRotation)
        .Stored("scale", &Transform::localScale)
        .Property("localPosition", &Transform::GetLocalPosition, &Transform::SetLocalPosition)
        .Property("localRotation", &Transform::GetLocalRotation, &Transform::SetLocalRotation)
        .Property("localScale", &Transform::GetLocalScale, &Transform::SetLocalScale)
        .Property("localEulerAngles", &Transform::GetLocalEuler, &Transform::SetLocalEuler)
        .Property("position", &Transform::GetPosition, &Transform::SetPosition)
        .Property("rotation", &Transform::GetRotation, &Transform::SetRotation)
        .Property("eulerAngles", &Transform::GetEuler, &Transform::SetEuler)
        .Property("lossyScale", &Transform::GetWorldScale)
        .Property("forward", &Transform::GetForward, &Transform::SetForward)
        .Property("up", &Transform::GetUp)
        .Property("right", &Transform::GetRight)
        .Method("LookAt", &Transform::LookAt, up)
        .Method("Rotate", &Transform::Rotate)
        .Method("Rotate",
                [](Transform& self, float x, float y, float z) {
                    self.Rotate({x, y, z});
                })
        .Method("Translate", &Transform::Translate, false)
        .Method("TransformPoint", &Transform::TransformPoint)
        .Method("InverseTransformPoint", &Transform::InverseTransformPoint)
        .Property(
            "parent", [](Transform& self) { return self.owner.GetParent() ? &self.owner.GetParent()->GetTransform() : nullptr; },
            [](Transform& self, Transform* parent) { self.owner.SetParent(parent ? &parent->owner : nullptr); })
        .Method(
            "SetParent",
            [](Transform& self, Transform* parent, bool keepsWorldPlace) {
                self.owner.SetParent(parent ? &parent->owner : nullptr, keepsWorldPlace);
            },
            true)
        .Property("childCount", [](Transform& self) { return static_cast<int>(self.owner.GetChildren().size()); })
        .Method("GetChild", [](Transform& self, int index) { return &ItemAt(self.owner.GetChildren(), index)->GetTransform(); })
        .Method("GetSiblingIndex", [](Transform& self) { return self.owner.GetSiblingIndex(); })
        .Method("SetSiblingIndex", [](Transform& self, int index) { self.owner.SetSiblingIndex(index); })
        .Method("Find", [](Transform& self, std::string_view path) {
            SceneObject* found = self.owner.Find(path);
            return found ? &found->GetTransform() : nullptr;
        });
}

void Transform::SetLocalPosition(Vector3 position) {
    localPosition = position;
    // Comes before `MarkDirty`, so that whatever an override changes here is covered by it.
    Settle(true);
    MarkDirty();
}

void Transform::SetLocalRotation(Quaternion rotation) {
    // Other methods use the conjugate as the inverse, which holds only for unit length. This also
    // keeps repeated calls of `Rotate` from drifting away from it.
    localRotation = glm::normalize(rotation);
    MarkDirty();
}

void Transform::SetLocalScale(Vector3 scale) {
    localScale = scale;
    MarkDirty();
}

Quaternion Transform::GetRotation() const {
    Quaternion rotation = localRotation;
    // Each parent is multiplied from the left, giving grandparent * parent * local. Scales play no
    // part, so the result stays usable even if one of them is 0.
    for (const SceneObject* object = owner.GetParent(); object; object = object->GetParent())
        rotation = object->GetTransform().localRotation * rotation;
    return rotation;
}

Vector3 Transform::GetWorldScale() const {
    // The lengths of the axes would have no signs, so undo the rotation and read the scale.
    const glm::mat3 axes = glm::mat3_cast(glm::conjugate(GetRotation())) * glm::mat3(GetLocalToWorld());
    // For a root with scale (-2, 1, 1) the rotation cancels out and the diagonal is (-2, 1, 1).
    // Skew from unevenly scaled parents lies beside the diagonal and is dropped.
    return {axes[0].x, axes[1].y, axes[2].z};
}

Matrix4 Transform::GetWorldToLocal() const {
    const Matrix4& place = GetLocalToWorld();
    // False for 0, but also for subnormal, infinite or NaN determinants, where a division by it
    // would be useless.
    if (std::isnormal(glm::determinant(place))) return glm::inverse(place);
    Matrix4 inverse(1.0f);
    for (int i = 0; i < 3; ++i) {
        // Inverts each axis by itself, which is exact while they are perpendicular. With axis (2,
        // 0, 0) and origin (6, 0, 0) the row is (0.5, 0, 0) and the offset -3, so x = 8 becomes 1.
        const Vector3 axis(place[i]);
        const float square = glm::dot(axis, axis);
        const Vector3 row = square == 0 ? Vector3() : axis / square;
        for (int column = 0; column < 3; ++column) inverse[column][i] = row[column];
        inverse[3][i] = -glm::dot(row, Vector3(place[3]));
    }
    return inverse;
}

void Transform::SetPosition(Vector3 position) {
    const SceneObject* parent = owner.GetParent();
    SetLocalPosition(parent ? parent->GetTransform().InverseTransformPoint(position) : position);
}

void Transform::SetRotation(Quaternion rotation) {
    const SceneObject* parent = owner.GetParent();
    // `GetRotation` multiplies the parent's rotation back on from the left, which leaves exactly
    // `rotation`.
    SetLocalRotation(parent ? glm::conjugate(parent->GetTransform().GetRotation()) * rotation : rotation);
}

void Transform::LookAt(Vector3 point, Vector3 upwards) {
    const Vector3 direction = point - GetPosition();
    if (Normalized(direction) != Vector3()) SetRotation(LookRotation(direction, upwards));
}

// A local way is turned but not scaled, so its length counts in units of the world.
void Transform::Translate(Vector3 way, bool isInWorld) { SetPosition(GetPosition() + (isInWorld ? way : GetRotation() * way)); }

void Transform::MarkDirty() {
    ++version;
    // Below a dirty transform all others are dirty, too, but `version` has to grow everywhere. So this always visits the whole
    // tree.
    isDirty = true;
    for (const SceneObject* child : owner.GetChildren()) child->GetTransform().MarkDirty();
}

void Transform::UpdateWorld() const {
    localToWorld = Pose(localPosition, localRotation, localScale);
    // The parent updates itself first if it is dirty, so this climbs up to the nearest clean
    // ancestor.
    if (const SceneObject* parent = owner.GetParent())
        Multiply(parent->GetTransform().GetLocalToWorld(), localToWorld, localToWorld);
    isDirty = false;
}

}    // namespace engine
