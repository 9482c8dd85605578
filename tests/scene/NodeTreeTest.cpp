// The scene objects of a map, and their reuse for the next one.

#include "scene/RSceneNodeTree.h"

#include <gmock/gmock.h>

#include "assets/delivery/tables/StringPool.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/physics/Physics.h"
#include "formats/SceneFile.h"
#include "scene/DescribeScene.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

class NodeTreeTest : public testing::Test {
protected:
    NodeTreeTest() {
        DescribeObjects();
        DescribeGraphics();
        DescribePhysics();
        DescribeScene();
        root = &SceneObject::Create("Main");
    }
    ~NodeTreeTest() override {
        tree.Release();
        Scene::Clear();
    }

    void Build(const builder::SceneFile& map) {
        builder::StringTable strings;
        const Ref<RSceneData> data = MakeAsset<RSceneData>();
        data->ReadDataInBuffer(map.Write(strings));
        StringPool::ReadDataInBuffer(strings.Write());
        tree.Initialize(root, data);
    }
    void Rebuild(const builder::SceneFile& map) {
        tree.Release();
        FinishDestroys();
        Build(map);
    }
    static builder::SceneFile::Camera Minimap(Vector3 position, float size, float yaw, float snap) {
        builder::SceneFile::Camera camera;
        camera.position = position;
        camera.rotation = FromEuler({90, yaw, 0});
        camera.isOrthographic = camera.isMinimap = true;
        camera.orthographicSize = size;
        camera.minimapYaw = snap;
        camera.minimapWidth = 600, camera.minimapHeight = 400;
        return camera;
    }

    Ref<SceneObject> root;
    RSceneNodeTree tree;
    CapturedLog log;
};

TEST_F(NodeTreeTest, AReusedNodeKeepsNothingOfItsLastMap) {
    builder::SceneFile first;
    first.renderers.resize(3);
    first.renderers[1].hasCollider = true;
    first.lights.emplace_back();
    first.effects.emplace_back();
    Build(first);
    const auto& nodes = tree.GetRendererNodes();
    const Ref<SceneObject> house = nodes[0]->sceneObject, rock = nodes[1]->sceneObject, mill = nodes[2]->sceneObject;
    const Ref<SceneObject> sun = &tree.GetHeroLight()->owner;
    // Changes that scripts may make to the objects of a map.
    tree.GetHeroLight()->shadows = ShadowMode::Soft;
    nodes[0]->meshRenderer->castsShadows = false;
    nodes[0]->meshFilter->mesh = MakeAsset<Mesh>();
    nodes[1]->meshCollider->SetEnabled(false);
    SceneObject::Create("Flag", mill.Get());
    tree.Release();
    FinishDestroys();
    EXPECT_TRUE(house && !house->IsActive());
    EXPECT_FALSE(mill) << "the flag went with it";

    builder::SceneFile second;
    second.renderers.resize(2);
    second.renderers[0].hasCollider = true;
    second.renderers[0].position = {4, 5, 6};
    second.renderers[1].lightmap = 3;
    second.lights.emplace_back().intensity = 2;
    second.effects.emplace_back();
    Build(second);
    EXPECT_TRUE(tree.GetEffectNodes()[0]->sceneObject->IsActive());
    EXPECT_EQ(nodes[0]->sceneObject, rock);
    EXPECT_EQ(nodes[1]->sceneObject, house);
    EXPECT_EQ(rock->GetTransform().GetPosition(), Vector3(4, 5, 6));
    EXPECT_EQ(nodes[0]->meshRenderer->lightmap, -1);
    EXPECT_TRUE(nodes[0]->meshCollider->IsEnabled());
    EXPECT_EQ(nodes[1]->meshRenderer->lightmap, 3);
    EXPECT_TRUE(nodes[1]->meshRenderer->castsShadows && house->IsActive());
    EXPECT_FALSE(nodes[1]->meshFilter->mesh);
    EXPECT_EQ(&tree.GetHeroLight()->owner, sun.Get());
    EXPECT_EQ(tree.GetHeroLight()->shadows, ShadowMode::Off);
    EXPECT_EQ(tree.GetHeroLight()->intensity, 2);
}

TEST_F(NodeTreeTest, LinkedNodesAreSwitchedTogetherAndCyclesEnd) {
    builder::SceneFile map;
    map.empties.resize(6);
    const auto link = [&](std::size_t node, int id, int parent) {
        map.empties[node].link = id, map.empties[node].parentLink = parent;
    };
    link(0, 10, 10);    // links to itself
    link(1, 11, 10);
    link(2, 12, 11);
    link(3, 11, 10);    // this id is already used
    link(4, 20, 21);
    link(5, 21, 20);
    Build(map);
    std::vector<SceneObject*> objects(root->GetChildren());
    const auto getActive = [&] {
        std::string text;
        for (const SceneObject* object : objects) text += object->IsActive() ? 'x' : '.';
        return text;
    };
    RSceneNodeTree::SetNodeIsActive(tree.GetLinkNode(10), false);
    EXPECT_EQ(getActive(), "...xxx");
    RSceneNodeTree::SetNodeIsActive(tree.GetLinkNode(11), true);
    EXPECT_EQ(getActive(), ".xxxxx");
    RSceneNodeTree::SetNodeIsActive(tree.GetLinkNode(21), false);
    EXPECT_EQ(getActive(), ".xxx..");
    RSceneNodeTree::SetNodeIsActive(tree.GetLinkNode(99), false);
    EXPECT_EQ(getActive(), ".xxx..");
}

/// Tests different rotations, with and without `snapEulerAnglesY`, also with a reused node.
TEST_F(NodeTreeTest, TheMinimapMatchesTheViewOfItsCamera) {
    struct Case {
        Vector3 position;
        float size, yaw, snap;
    };
    for (const auto& [position, size, yaw, snap] : std::vector<Case>{
             {{0, 100, 0}, 45, 0, 0}, {{10, 50, -20}, 30, 75, 0}, {{-3, 50, 7}, 12, 200, 200}, {{1, 50, 1}, 5, 330, 0}}) {
        builder::SceneFile map;
        map.cameras = {{}, Minimap(position, size, yaw, snap)};
        std::swap(map.cameras[0], map.cameras[static_cast<std::size_t>(size) % 2]);    // use another node each time
        Rebuild(map);
        const Ref<MinimapCamera> minimap = tree.GetMinimapCamera();
        ASSERT_TRUE(minimap && minimap == MinimapCamera::GetInstance());
        Camera& camera = *minimap->owner.GetComponent<Camera>();
        EXPECT_FALSE(camera.IsEnabled());
        EXPECT_THAT(Camera::All(), testing::SizeIs(1)) << "the other one";
        // The picture is as wide as the camera's view.
        const Vector3 place = position + Vector3(size / 3, -40, size / 7);
        const Vector3 inView = TransformPoint(ViewMatrix(position, FromEuler({90, yaw, 0})), place) / (2 * size);
        const Vector2 uv = tree.TransformWorldToMinimapUV(place);
        EXPECT_NEAR(uv.x, inView.x * 400 / 600, 1e-5);
        EXPECT_NEAR(uv.y, inView.y, 1e-5);
        EXPECT_NEAR(glm::distance(uv, minimap->TransformWorldToUV(place)), 0, 1e-5);
        for (const Vector3& back : {tree.TransformMinimapUVToWorld(uv), minimap->TransformUVToWorld(uv)})
            EXPECT_NEAR(glm::distance(back, Vector3(place.x, 0, place.z)), 0, 1e-4);
    }
    Rebuild({});
    EXPECT_EQ(tree.TransformWorldToMinimapUV({1, 2, 3}), Vector2());
    EXPECT_FALSE(MinimapCamera::GetInstance()) << "its map is gone";
}

}    // namespace
}    // namespace client
