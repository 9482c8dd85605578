#pragma once

#include <limits>
#include <optional>
#include <span>

#include "engine/object/Layers.h"
#include "engine/physics/Collider.h"

namespace engine {

/// Where a ray hits a collider.
struct RayHit {
    Vector3 point, normal;
    float distance = 0;
    Ref<Collider> collider;
};

/// Finds the colliders that a ray hits.
///     if (const auto hit = Physics::Raycast({head, down}, 100)) SetHeight(hit->point.y);
/// Rays hit colliders only from outside, and meshes only on their visible side. Colliders are moved to their objects once a
/// frame, before the first ray. Call `SyncTransforms` if a later ray of the same frame must see an object that has moved since.
/// Main thread only.
class Physics {
public:
    static constexpr float unlimited = std::numeric_limits<float>::infinity();
    /// All layers except the one that ignores rays.
    static constexpr LayerMask usualLayers{~(1 << Layers::ignoreRaycast)};

    /// The nearest hit. The direction need not have the length 1.
    static std::optional<RayHit> Raycast(const Ray& ray, float length = unlimited, LayerMask layers = usualLayers);
    /// Writes one hit for each collider, in no particular order, until `hits` is full. Returns the number of hits written.
    static int RaycastAll(const Ray& ray, std::span<RayHit> hits, float length = unlimited, LayerMask layers = usualLayers);
    static void SyncTransforms();

private:
    friend class Collider;
    /// Calls `visit` with each hit. If it returns true, the ray ends there.
    template <class Visit>
    static void Cast(const Ray& ray, float length, LayerMask layers, Visit visit);
    static void Add(Collider& collider);
    static void Remove(Collider& collider);
    static bool needsSync;
};

/// Describes the classes of this folder.
void DescribePhysics();

}    // namespace engine
