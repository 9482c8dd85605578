#include "engine/physics/Physics.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Polygon2D.h"
#include "engine/physics/SphereCollider.h"

namespace engine {
namespace {

const Vector3 down = -up;

class PhysicsTest : public testing::Test {
protected:
    PhysicsTest() {
        DescribeObjects();
        Mesh::Describe();
        DescribePhysics();
    }
    ~PhysicsTest() override { Scene::Clear(); }

    template <class T>
    T& Make(Vector3 position, int layer = 0) {
        SceneObject& object = SceneObject::Create("thing");
        object.GetTransform().SetPosition(position);
        object.SetLayer(layer);
        return *object.AddComponent<T>();
    }
    /// The height at which a ray from above hits something, or -1000.
    static float HeightAt(float x, float z, float from = 100) {
        const auto hit = Physics::Raycast({{x, from, z}, down});
        return hit ? hit->point.y : -1000;
    }
};

TEST_F(PhysicsTest, EveryShapeIsHitWhereItStands) {
    Make<BoxCollider>({0, 0, 0}).GetTransform().SetLocalScale({2, 4, 2});
    Make<SphereCollider>({10, 1, 0}).center = {0, 1, 0};
    CapsuleCollider& lying = Make<CapsuleCollider>({20, 0, 0});
    lying.direction = 0;
    lying.GetTransform().SetEuler({0, 90, 0});
    MeshCollider& plane = Make<MeshCollider>({30, 5, 0});
    plane.SetMesh(Mesh::Plane());
    plane.GetTransform().SetLocalScale({0.1f, 1, -0.2f});

    struct Case {
        float x, z, height;
    };
    const Case cases[] = {{0.9f, 0.9f, 2},   {1.1f, 0, -1000}, {10, 0, 2.5f},     {10.3f, 0, 2.4f}, {20, 0.9f, std::sqrt(0.09f)},
                          {20.9f, 0, -1000}, {30.4f, 0.9f, 5}, {30.6f, 0, -1000}, {30, -0.9f, 5}};
    for (const float from : {100.0f, 5000.0f})
        for (const Case& expected : cases)
            EXPECT_NEAR(HeightAt(expected.x, expected.z, from), expected.height, 0.001f) << expected.x << " " << expected.z;

    const auto side = Physics::Raycast({{-5, 1, 0}, {3, 0, 0}}, 4.1f);
    ASSERT_TRUE(side);
    EXPECT_NEAR(side->distance, 4, 1e-4f);
    EXPECT_NEAR(side->normal.x, -1, 1e-4f);
    EXPECT_FALSE(Physics::Raycast({{-5, 1, 0}, {1, 0, 0}}, 3.9f));
    EXPECT_FALSE(Physics::Raycast({{-5, 1, 0}, {0, 0, 0}}));
}

TEST_F(PhysicsTest, AFlatGroundIsHitAlsoWhenThereIsNothingElse) {
    Make<MeshCollider>({0, -2, 0}).SetMesh(Mesh::Plane());
    EXPECT_EQ(HeightAt(0.3f, 0.2f, 5), -2);
}

TEST_F(PhysicsTest, ARayHitsNoColliderFromInsideOrBehind) {
    Make<BoxCollider>({0, 0, 0});
    Make<SphereCollider>({0, 0, 0});
    Make<CapsuleCollider>({0, 0, 0});
    Make<MeshCollider>({0, 0, 0}).SetMesh(Mesh::Cube());
    MeshCollider& floor = Make<MeshCollider>({0, 3, 0});
    floor.SetMesh(Mesh::Plane());
    for (const Vector3& direction : {up, down, right, -forward}) EXPECT_FALSE(Physics::Raycast({{0.1f, 0.1f, 0.1f}, direction}));
    EXPECT_EQ(HeightAt(0, 0), 3);
    floor.GetTransform().SetLocalScale({-1, 1, 1});    // a mirrored floor is still seen from above
    Physics::SyncTransforms();
    EXPECT_EQ(HeightAt(0, 0), 3);
    EXPECT_FALSE(Physics::Raycast({{0, 2, 0}, up}));
}

TEST_F(PhysicsTest, LayersAndSwitchesDecideWhatIsHit) {
    BoxCollider& ground = Make<BoxCollider>({0, 0, 0}, 8);
    Make<BoxCollider>({0, 2, 0}, 9);
    Make<BoxCollider>({0, 4, 0}, Layers::ignoreRaycast);
    EXPECT_NEAR(HeightAt(0, 0), 2.5f, 1e-3f);
    const Ray ray{{0, 100, 0}, down};
    EXPECT_EQ(Physics::Raycast(ray, 200, {1 << 8})->collider, &ground);

    std::array<RayHit, 3> hits;
    EXPECT_EQ(Physics::RaycastAll(ray, hits), 2);
    EXPECT_EQ(Physics::RaycastAll(ray, hits, 200, {-1}), 3);
    EXPECT_EQ(Physics::RaycastAll(ray, std::span(hits).first(1), 200, {-1}), 1);

    ground.SetEnabled(false);
    EXPECT_EQ(Physics::RaycastAll(ray, hits), 1);
    ground.SetEnabled(true);
    ground.owner.SetActive(false);
    EXPECT_EQ(Physics::RaycastAll(ray, hits), 1);
    DestroyNow(&hits[0].collider->owner);
    EXPECT_EQ(Physics::RaycastAll(ray, hits), 0);
    EXPECT_FALSE(hits[0].collider);
}

TEST_F(PhysicsTest, CollidersFollowTheirObjects) {
    SceneObject& cart = SceneObject::Create("cart");
    BoxCollider& box = Make<BoxCollider>({0, 0, 0});
    box.owner.SetParent(&cart);
    EXPECT_NEAR(HeightAt(0, 0), 0.5f, 1e-4f);
    cart.GetTransform().SetPosition({7, 1, 0});
    Physics::SyncTransforms();
    EXPECT_NEAR(HeightAt(7, 0), 1.5f, 1e-4f);
    cart.GetTransform().SetPosition({0, 2, 0});
    Clock::BeginFrame();
    EXPECT_NEAR(HeightAt(0, 0), 2.5f, 1e-4f);
    cart.GetTransform().SetPosition({0, NAN, 0});
    Clock::BeginFrame();
    EXPECT_EQ(HeightAt(0, 0), -1000);
    cart.GetTransform().SetPosition({0, 0, 0});
    Clock::BeginFrame();
    EXPECT_NEAR(HeightAt(0, 0), 0.5f, 1e-4f);

    // A mesh that has been filled again is used once the collider has been disabled and enabled.
    const Ref<Mesh> mesh = MakeAsset<Mesh>();
    MeshCollider& collider = Make<MeshCollider>({50, 0, 0});
    collider.SetMesh(mesh);
    EXPECT_EQ(HeightAt(50, 0), -1000);
    mesh->positions = {{-1, 1, -1}, {0, 1, 1}, {1, 1, -1}};
    mesh->SetIndices(std::array{0u, 1u, 2u});
    EXPECT_EQ(HeightAt(50, 0), -1000);
    collider.SetEnabled(false);
    collider.SetEnabled(true);
    EXPECT_EQ(HeightAt(50, 0), 1);

    DestroyNow(mesh);
    collider.SetMesh(nullptr);
    EXPECT_EQ(HeightAt(50, 0), -1000) << "it has no mesh, whatever became of the last one";
}

TEST_F(PhysicsTest, AreasOverlapInTheirFrontView) {
    const std::vector<Vector2> square = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    const std::vector<Vector2> hook = {{0, 0}, {4, 0}, {4, 4}, {3, 4}, {3, 1}, {0, 1}};
    struct Case {
        const char* what;
        std::vector<Vector2> points;
        Vector3 position;
        float scale, turn;
        bool doOverlap;
    };
    const Case cases[] = {
        {"the same place", square, {0, 0, 9}, 1, 0, true},    {"a corner", square, {1.9f, 1.9f, 0}, 1, 0, true},
        {"beside it", square, {2.1f, 0, 0}, 1, 0, false},     {"turned towards it", square, {2.3f, 0, 0}, 1, 45, true},
        {"inside", square, {0.2f, 0, 0}, 0.1f, 0, true},      {"around it", square, {3, 0, 0}, 50, 0, true},
        {"in its bay", hook, {-1.9f, -2.1f, 0}, 1, 0, false}, {"no number", square, {NAN, 0, 0}, 1, 0, false},
        {"no corners", {}, {0, 0, 0}, 1, 0, false},           {"in a row with it", square, {0.5f, 0, 0}, 1, 0, true},
    };
    Polygon2D& area = Make<Polygon2D>({0, 0, 0});
    area.points = square;
    for (const Case& test : cases) {
        Polygon2D& other = Make<Polygon2D>(test.position);
        other.points = test.points;
        other.GetTransform().SetLocalScale(Vector3(test.scale));
        other.GetTransform().SetEuler({0, 0, test.turn});
        // The direction in which their corners run makes no difference.
        for (int i = 0; i < 4; ++i) {
            EXPECT_EQ(area.Overlaps(other), test.doOverlap) << test.what << " " << i;
            EXPECT_EQ(other.Overlaps(area), test.doOverlap) << test.what << " " << i;
            std::vector<Vector2>& turned = i % 2 ? area.points : other.points;
            std::reverse(turned.begin(), turned.end());
        }
    }
}

}    // namespace
}    // namespace engine
