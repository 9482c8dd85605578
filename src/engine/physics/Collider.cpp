/*
 * Connects colliders with the physics world and describes the classes of this folder to scripts
 * and content. A collider is registered with Physics while it is enabled. Changes to its shape are
 * only marked here, and the collider is placed again later.
 */
#include "engine/physics/Collider.h"

#include "engine/object/Describe.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Polygon2D.h"
#include "engine/physics/SphereCollider.h"
#include "engine/physics/Trigger2D.h"

namespace engine {

void Collider::Describe() { Description<Collider>("Collider").Base<Component>(); }

void Collider::OnEnabled() { Physics::Add(*this); }
void Collider::OnDisabled() { Physics::Remove(*this); }

void Collider::MarkChanged() {
    // Without the reset, the shape would still count as placed, because changing its fields
    // doesn't change the transform's version.
    placedVersion = 0;
    Physics::needsSync = true;
}

void DescribePhysics() {
    // Collider and ConvexCollider come before the shapes that name them as their base.
    Collider::Describe();
    ConvexCollider::Describe();
    BoxCollider::Describe();
    CapsuleCollider::Describe();
    MeshCollider::Describe();
    Polygon2D::Describe();
    SphereCollider::Describe();
    Trigger2D::Describe();
    Description<RayHit>("RayHit")
        .Variable("point", &RayHit::point)
        .Variable("normal", &RayHit::normal)
        .Variable("distance", &RayHit::distance)
        .Variable("collider", &RayHit::collider);
    Description<Physics>("Physics")
        .StaticOnly()
        .Static(
            "Raycast",
            [](const Vector3& origin, const Vector3& direction, float length, int layers) {
                return Physics::Raycast({origin, direction}, length, {layers});
            },
            Physics::unlimited, Physics::usualLayers.value)
        .Static("SyncTransforms", &Physics::SyncTransforms);
}

}    // namespace engine
