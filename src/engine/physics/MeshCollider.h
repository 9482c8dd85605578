#pragma once

#include <memory>

#include "engine/graphics/resources/Mesh.h"
#include "engine/physics/Collider.h"

namespace engine {

/// Collides with the triangles of a mesh, which must be readable. After changing the mesh itself, disable and enable the
/// collider.
class MeshCollider final : public Collider {
public:
    static void Describe();
    MeshCollider();
    ~MeshCollider() override;

    const Ref<Mesh>& GetMesh() const { return mesh; }
    void SetMesh(const Ref<Mesh>& newMesh);

    void OnEnabled() override;

private:
    struct Triangles;
    static std::shared_ptr<Triangles> Share(const Mesh& mesh);

    Bounds Place() override;
    std::optional<Hit> Cast(Vector3 from, Vector3 to) const override;

    Ref<Mesh> mesh;
    std::shared_ptr<Triangles> triangles;    // null until the first `Place`
    Matrix4 toMesh{1.0f};
};

}    // namespace engine
