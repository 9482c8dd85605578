#pragma once

#include <limits>
#include <optional>
#include <span>

#include "engine/object/Layers.h"
#include "engine/physics/Collider.h"

namespace engine {

/// Where a ray has met a collider.
struct RayHit {
    Vector3 point, normal;
    float distance = 0;
    Ref<Collider> collider;
};

/// Finds what lies in the way of a ray.
///     if (const auto hit = Physics::Raycast({head, down}, 100)) SetHeight(hit->point.y);
/// Colliders are met from outside only, and meshes from the side that is seen. They follow their objects once a frame, at
/// the first ray; after moving something ask `SyncTransforms` if the same frame has to know. Main thread only.
class Physics {
public:
    static constexpr float unlimited = std::numeric_limits<float>::infinity();
    /// Every layer but the one that ignores rays.
    static constexpr LayerMask usualLayers{~(1 << Layers::ignoreRaycast)};

    /// The nearest hit. The direction need not have the length 1.
    static std::optional<RayHit> Raycast(const Ray& ray, float length = unlimited, LayerMask layers = usualLayers);
    /// One hit for each collider, in no order, as far as there is room; returns their number.
    static int RaycastAll(const Ray& ray, std::span<RayHit> hits, float length = unlimited, LayerMask layers = usualLayers);
    static void SyncTransforms();

private:
    friend class Collider;
    /// Calls back with each hit; when that answers true, the ray ends there.
    template <class Visit>
    static void Cast(const Ray& ray, float length, LayerMask layers, Visit visit);
    static void Add(Collider& collider);
    static void Remove(Collider& collider);
    static bool needsSync;
};

/// Describes the classes of this folder.
void DescribePhysics();

}    // namespace engine
