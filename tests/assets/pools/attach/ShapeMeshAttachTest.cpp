/*
 * Checks that a particle system's shape gets its pooled mesh while the attach is active, and that
 * no mesh stays held afterwards.
 */
#include "assets/pools/attach/ShapeMeshAttach.h"

#include "assets/pools/typed/TypedPools.h"
#include "engine/object/SceneObject.h"
#include "support/AttachFixture.h"

namespace client {
namespace {

class ShapeMeshAttachTest : public AttachFixture {};

TEST_F(ShapeMeshAttachTest, AShapeHasItsMeshWhileTheAttachIsOn) {
    const int known = NumberOf("meshes", "leaf"), unknown = NumberOf("meshes", "lost");
    Publish("meshes", {{"leaf", "Mesh", Json::object()}});
    SceneObject& tree = SceneObject::Create("Tree");
    tree.SetActive(false);
    const auto grow = [&] {
        auto* system = SceneObject::Create("Leaves", &tree).AddComponent<ParticleSystem>();
        // The cube makes it visible that activation empties the shape before the pooled mesh
        // arrives.
        system->shape = {.kind = EmissionShape::Kind::Mesh, .mesh = Mesh::Cube()};
        return Ref<ParticleSystem>(system);
    };
    const Ref<ParticleSystem> leaves = grow(), lost = grow(), gone = grow();
    auto& attach = *tree.AddComponent<ShapeMeshAttach>();
    // The entries are a mesh that loads, one that the bundle lacks, a system destroyed while its
    // mesh is on the way, and no system at all. The last three must neither disturb the first nor
    // leave a mesh held.
    attach.meshs = {{leaves, known}, {lost, unknown}, {gone, known}, {nullptr, known}};
    tree.SetActive(true);
    EXPECT_FALSE(leaves->shape.mesh || lost->shape.mesh);
    DestroyNow(&gone->owner);
    Pass(10);
    ASSERT_TRUE(leaves->shape.mesh);
    EXPECT_EQ(leaves->shape.mesh->name, "leaf");
    EXPECT_FALSE(lost->shape.mesh);
    EXPECT_TRUE(IsAnyMeshHeld());
    tree.SetActive(false);
    EXPECT_FALSE(IsAnyMeshHeld());
    tree.SetActive(true);    // cancel the request at once
    tree.SetActive(false);
    Pass(10);
    EXPECT_FALSE(IsAnyMeshHeld());
}

}    // namespace
}    // namespace client
