#include "engine/physics/Physics.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/base/Clock.h"
#include "engine/object/SceneObject.h"
#include "engine/physics/BulletTypes.h"

namespace engine {
namespace {

struct PhysicsWorld {
    btDbvt tree;
    std::vector<Collider*> colliders;
    std::vector<std::pair<Collider*, btDbvtVolume>> newcomers;    // used within one call; a member to reuse its memory
    int syncedFrame = -1;
};

PhysicsWorld& World() {
    static PhysicsWorld* const world = new PhysicsWorld;    // never destroyed, as colliders may outlive static objects
    return *world;
}

/// Shortens the piece of a ray between the distances `first` and `last` to the part inside a box. False when the ray misses it.
bool ClipToBox(const Ray& ray, const btDbvtVolume& box, float& first, float& last) {
    for (int axis = 0; axis < 3; ++axis) {
        const float low = box.Mins()[axis], high = box.Maxs()[axis], origin = ray.origin[axis], step = ray.direction[axis];
        if (step == 0) {
            if (origin < low || origin > high) return false;
            continue;
        }
        const float a = (low - origin) / step, b = (high - origin) / step;
        first = std::max(first, std::min(a, b));
        last = std::min(last, std::max(a, b));
    }
    return first <= last;
}

}    // namespace

bool Physics::needsSync = false;

void Physics::Add(Collider& collider) {
    collider.index = World().colliders.size();
    World().colliders.push_back(&collider);
    collider.MarkChanged();
}

void Physics::Remove(Collider& collider) {
    PhysicsWorld& world = World();
    world.colliders.back()->index = collider.index;
    std::swap(world.colliders[collider.index], world.colliders.back());
    world.colliders.pop_back();
    if (collider.node) world.tree.remove(std::exchange(collider.node, nullptr));
}

void Physics::SyncTransforms() {
    btDbvt& tree = World().tree;
    for (Collider* collider : World().colliders) {
        const unsigned version = collider->GetTransform().GetVersion();
        if (collider->placedVersion == version) continue;
        collider->placedVersion = version;
        const Bounds bounds = collider->Place();
        btDbvtNode*& node = collider->node;
        // An invalid position would break the tree for all colliders.
        if (!std::isfinite(glm::dot(bounds.center, bounds.extents))) {
            if (node) tree.remove(std::exchange(node, nullptr));
            continue;
        }
        btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(bounds.Min()), ToBullet(bounds.Max()));
        if (node)
            tree.update(node, volume);
        else
            World().newcomers.emplace_back(collider, volume);
    }
    // Inserts the middle one first, then always those halfway between the earlier ones. Neighbours often follow each other in the
    // list, as in a map; inserted in that order they would make the tree deep.
    auto& newcomers = World().newcomers;
    for (std::size_t step = std::bit_ceil(newcomers.size() + 1); step > 0; step /= 2)
        for (std::size_t i = step; i <= newcomers.size(); i += 2 * step) {
            const auto& [collider, volume] = newcomers[i - 1];
            collider->node = tree.insert(volume, collider);
        }
    newcomers.clear();
    tree.optimizeIncremental(1);
    World().syncedFrame = Clock::FrameCount();
    needsSync = false;
}

template <class Visit>
void Physics::Cast(const Ray& wanted, float length, LayerMask layers, Visit visit) {
    if (needsSync || World().syncedFrame != Clock::FrameCount()) SyncTransforms();
    const btDbvtNode* const root = World().tree.m_root;
    const Ray ray{wanted.origin, Normalized(wanted.direction)};
    float first = 0, last = length;
    if (!root || ray.direction == Vector3() || !ClipToBox(ray, root->volume, first, last)) return;

    last = std::min(length, last + 1);    // a little longer at both ends, because flat shapes lie exactly on the border

    struct Policy final : btDbvt::ICollide {
        const Ray& ray;
        float& last;
        LayerMask layers;
        Visit& visit;
        Policy(const Ray& ray, float& last, LayerMask layers, Visit& visit)
            : ray(ray), last(last), layers(layers), visit(visit) {}

        void Process(const btDbvtNode* leaf) override {
            Collider& collider = *static_cast<Collider*>(leaf->data);
            float from = 0, to = last;
            if (!layers.Has(collider.owner.GetLayer()) || !ClipToBox(ray, leaf->volume, from, to)) return;
            // Tests only the piece of the ray near the collider: on a long ray, rounding would make the position of the hit
            // inexact.
            constexpr float margin = 0.1f;
            from = std::max(0.0f, from - margin);
            to = std::min(last, to + margin);
            const Vector3 start = ray.At(from), end = ray.At(to);
            const auto hit = collider.Cast(start, end);
            if (!hit) return;
            const float distance = from + (to - from) * hit->part;
            last = visit(RayHit{Lerp(start, end, hit->part), hit->normal, distance, &collider}) ? distance : last;
        }
    } policy(ray, last, layers, visit);
    btDbvt::rayTest(root, ToBullet(ray.At(std::max(0.0f, first - 1))), ToBullet(ray.At(last)), policy);
}

std::optional<RayHit> Physics::Raycast(const Ray& ray, float length, LayerMask layers) {
    std::optional<RayHit> nearest;
    Cast(ray, length, layers, [&](RayHit hit) {
        nearest = std::move(hit);
        return true;    // shortens the ray, so that only nearer hits follow
    });
    return nearest;
}

int Physics::RaycastAll(const Ray& ray, std::span<RayHit> hits, float length, LayerMask layers) {
    std::size_t count = 0;
    Cast(ray, length, layers, [&](RayHit hit) {
        if (count < hits.size()) hits[count++] = std::move(hit);
        return false;
    });
    return static_cast<int>(count);
}

}    // namespace engine
