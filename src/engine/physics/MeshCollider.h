#pragma once

#include <memory>

#include "engine/graphics/resources/Mesh.h"
#include "engine/physics/Collider.h"

namespace engine {

/// The triangles of a mesh, which has to be readable. A mesh that is filled anew counts once this is switched off and on.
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
    std::shared_ptr<Triangles> triangles;    // none until it is placed
    Matrix4 toMesh{1.0f};
};

}    // namespace engine
