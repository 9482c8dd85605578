/*
 * Tests rays against the triangles of a mesh with a Bullet triangle tree that stays in the mesh's
 * own space; the rays are brought into that space instead. `Place` fetches the tree and stores the
 * inverse matrix, and `Cast` reads both, so `Place` has to run first after the mesh or the
 * transform has changed. `SetMesh` and `OnEnabled` drop the tree, which makes the next `Place` ask
 * `Share` for it. `Share` hands out the same tree for a mesh as long as its positions are
 * unchanged.
 */
#include "engine/physics/MeshCollider.h"

#include <unordered_map>

#include "engine/object/Describe.h"
#include "engine/physics/BulletTypes.h"

namespace engine {

/// The triangles of a mesh, prepared for rays. All colliders with the same mesh share them.
struct MeshCollider::Triangles {
    std::vector<Vector3> positions;
    std::vector<int> indices;
    std::unique_ptr<btTriangleIndexVertexArray> arrays;
    std::unique_ptr<btBvhTriangleMeshShape> shape;    // null when there are no triangles

    explicit Triangles(const Mesh& mesh) : positions(mesh.positions) {
        for (const Mesh::Part& part : mesh.parts) {
            if (part.topology != MeshTopology::Triangles) continue;
            // An incomplete triangle at the end is left out: a part with first 0 and count 7 gives
            // triangles at 0 and 3.
            for (int i = part.first; i + 2 < part.first + part.count && i + 2 < static_cast<int>(mesh.indices.size()); i += 3) {
                const std::uint32_t* corners = &mesh.indices[i];
                // Bullet doesn't check indices, so a corner beyond the positions would make it
                // read outside the array.
                if (std::max({corners[0], corners[1], corners[2]}) < positions.size())
                    indices.insert(indices.end(), corners, corners + 3);
            }
        }
        if (indices.empty()) return;
        // Bullet keeps these pointers instead of copying the data, so both vectors must stay
        // unchanged from here on.
        arrays = std::make_unique<btTriangleIndexVertexArray>(
            static_cast<int>(indices.size() / 3), indices.data(), static_cast<int>(3 * sizeof(int)),
            static_cast<int>(positions.size()), &positions[0].x, static_cast<int>(sizeof(Vector3)));
        shape = std::make_unique<btBvhTriangleMeshShape>(arrays.get(), true);
    }
    bool IsOf(const Mesh& mesh) const { return positions == mesh.positions; }
};

void MeshCollider::Describe() {
    Description<MeshCollider>("MeshCollider").Base<Collider>().Field("mesh", &MeshCollider::mesh, &MeshCollider::SetMesh);
}

MeshCollider::MeshCollider() = default;
MeshCollider::~MeshCollider() = default;

void MeshCollider::SetMesh(const Ref<Mesh>& newMesh) {
    if (newMesh && newMesh == mesh) return;    // a destroyed mesh equals null, so null always counts as a change
    mesh = newMesh;
    triangles = nullptr;
    MarkChanged();
}

void MeshCollider::OnEnabled() {
    triangles = nullptr;
    Collider::OnEnabled();
}

std::shared_ptr<MeshCollider::Triangles> MeshCollider::Share(const Mesh& mesh) {
    // Weak pointers, so that the triangles are freed with the last collider that uses them.
    static std::unordered_map<ObjectId, std::weak_ptr<Triangles>> known;
    static std::size_t roomBeforeSweep = 64;
    if (auto found = known[mesh.GetId()].lock(); found && found->IsOf(mesh)) return found;
    if (known.size() >= roomBeforeSweep) {    // rarely, because it visits all entries
        std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
        // With 10 of 64 entries still in use, the next sweep comes at 2 * 10 + 64 = 84 entries.
        roomBeforeSweep = 2 * known.size() + 64;
    }
    const auto made = std::make_shared<Triangles>(mesh);
    known[mesh.GetId()] = made;
    return made;
}

Bounds MeshCollider::Place() {
    const Matrix4& toWorld = GetTransform().GetLocalToWorld();
    toMesh = glm::inverse(toWorld);
    if (!triangles && mesh) triangles = Share(*mesh);
    if (!triangles || !triangles->shape) return {GetTransform().GetPosition(), {}};
    btVector3 low, high;
    triangles->shape->getAabb(btTransform::getIdentity(), low, high);
    return Bounds::FromMinMax(FromBullet(low), FromBullet(high)).Transformed(toWorld);
}

std::optional<Collider::Hit> MeshCollider::Cast(Vector3 from, Vector3 to) const {
    if (!triangles || !triangles->shape) return std::nullopt;
    struct Nearest final : btTriangleRaycastCallback {
        using btTriangleRaycastCallback::btTriangleRaycastCallback;
        // The returned fraction becomes the new end of the ray, so later calls are for nearer
        // triangles and the last one wins.
        btScalar reportHit(const btVector3& hitNormal, btScalar part, int, int) override {
            normal = FromBullet(hitNormal);
            hasHit = true;
            return part;
        }
        Vector3 normal;
        bool hasHit = false;
    };
    // Both ends are transformed, not the direction, so a fraction of this line is the same
    // fraction of the line in the world.
    const btVector3 start = ToBullet(TransformPoint(toMesh, from)), end = ToBullet(TransformPoint(toMesh, to));
    Nearest nearest(start, end, btTriangleRaycastCallback::kF_FilterBackfaces);
    triangles->shape->performRaycast(&nearest, start, end);
    if (!nearest.hasHit) return std::nullopt;
    // Normals are transformed by the transposed inverse of the matrix that transforms points.
    return Hit{nearest.m_hitFraction, Normalized(Vector3(glm::transpose(toMesh) * Vector4(nearest.normal, 0)))};
}

}    // namespace engine
