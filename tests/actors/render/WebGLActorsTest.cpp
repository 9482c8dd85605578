/*
 * Checks how the level of detail of figures is chosen from their size on the screen, and how the
 * work is spread over frames. A minimal figure registers itself, reports its bounds and passes the
 * chosen level to its mesh, where the tests read it. Switching the culling on sets a level at
 * once, whereas later movements are noticed only when an update reaches the figure. The list of
 * actors and the camera values are static, so the fixture sets them up before each test and stops
 * the system after it.
 */
#include "actors/render/WebGLActors.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "render/pipeline/Cameras.h"
#include "script/DescribeAll.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

/// A figure of 2 m; only its size matters.
struct Figure final : IActorRender {
    // The members below are initialised first, so the object and its attachments exist when the
    // figure registers.
    explicit Figure(float distance) {
        object.GetTransform().SetPosition({0, 0, distance});
        mesh.lodEnableMethod = MeshAttach::LodEnableMethod::DynamicEnable;
        WebGLActors::AddActor(*this);
        WebGLActors::OnEnable(*this);
    }
    // Only unregisters the figure. Its scene object stays until the fixture clears the scene.
    ~Figure() override { WebGLActors::OnDestroy(*this); }

    void SetUseMeshLODLevel(int level) override { mesh.TryDynamicEnable(level); }
    void SetUseMaterialLODLevel(int) override {}
    Attaches GetAttach() const override { return {&mesh, object.GetComponent<MaterialAttach>()}; }
    SceneObject& GetSceneObject() const override { return object; }
    std::vector<Ref<SkinnedMeshRenderer>> GetSkinnedMeshRenderers() const override { return {}; }
    // Extents are half sizes, so a scale of 1 stands for 2 m. The calls are counted to show how
    // rarely the bounds are measured.
    Vector3 GetBoundExtents() const override {
        ++measured;
        return object.GetTransform().GetWorldScale();
    }
    int Level() const { return mesh.GetUseLodLevel(); }

    // Must be declared before the two attachments, whose initialisers add components to it.
    SceneObject& object = SceneObject::Create("Figure");
    MeshAttach& mesh = *object.AddComponent<MeshAttach>();
    MaterialAttach& material = *object.AddComponent<MaterialAttach>();
    mutable int measured = 0;
};

class WebGLActorsTest : public testing::Test {
protected:
    WebGLActorsTest() {
        DescribeAll();
        WebGLActors::Initialize();
        Cameras::s_mainCameraPosition = {};
        // At 90 degrees the view is 2 * distance high, and a figure of 2 m fills 2 / (2 *
        // distance) of it.
        Cameras::s_mainCameraFOV = 90;    // the size of a figure on the screen is 1 / distance
    }
    ~WebGLActorsTest() override {
        WebGLActors::OnGameStop();
        Scene::Clear();
    }
};

TEST_F(WebGLActorsTest, TheSizeOnTheScreenChoosesTheLevel) {
    const struct {
        float size;
        int bias, level;
    } cases[] = {{0.5f, 0, 0}, {0.31f, 0, 0}, {0.2f, 0, 1}, {0.1f, 0, 2},          {0.5f, 1, 1},
                 {0.1f, 1, 2}, {0.2f, -5, 0}, {0.5f, 9, 2}, {0.5f, 2147483647, 2}, {0.001f, 0, 2}};
    // The bias is added to the level, and the sum is limited to 0 to 2: size 0.2 alone gives 1,
    // and with -5 it gives 0. Without culling the level is 0 whatever the bias.
    for (const auto& test : cases) {
        Figure figure(1 / test.size);
        WebGLActors::SetIsUseLODCulling(figure, true, test.bias);
        EXPECT_EQ(figure.Level(), test.level) << test.size << " with " << test.bias;
        WebGLActors::SetIsUseLODCulling(figure, false, test.bias);
        EXPECT_EQ(figure.Level(), 0);
    }
}

TEST_F(WebGLActorsTest, FiftyActorsAreCheckedInEachFrame) {
    std::vector<std::unique_ptr<Figure>> figures;
    for (int i = 0; i < 120; ++i) {
        figures.push_back(std::make_unique<Figure>(1.0f));
        WebGLActors::SetIsUseLODCulling(*figures.back(), true, 0);
    }
    // At a distance of 100 the size is 0.01, which means level 2, but the figures keep level 0
    // until an update checks them.
    for (const auto& figure : figures) figure->object.GetTransform().SetPosition({0, 0, 100});
    const auto countFar = [&] {
        return std::count_if(figures.begin(), figures.end(), [](const auto& figure) { return figure && figure->Level() == 2; });
    };
    WebGLActors::Update();
    EXPECT_EQ(countFar(), 50);
    // The second update skips the destroyed and the disabled figure and still checks 50 others, 52
    // to 101. The third reaches the remaining 18, which makes 118.
    figures[50].reset();    // would be checked next
    WebGLActors::OnDisable(*figures[51]);
    WebGLActors::Update();
    EXPECT_EQ(countFar(), 100);
    const int allocations = CountAllocations();
    WebGLActors::Update();
    EXPECT_EQ(CountAllocations(), allocations);
    EXPECT_EQ(countFar(), 118);
    WebGLActors::OnEnable(*figures[51]);
    // Four updates make 200 checks, enough to pass all 119 figures wherever the round stands.
    for (int i = 0; i < 4; ++i) WebGLActors::Update();
    EXPECT_EQ(countFar(), 119);

    const int measured = figures[0]->measured;
    figures[0]->object.GetTransform().SetLocalScale({50, 50, 50});
    // At scale 50 and distance 100 the size is 0.5, hence level 0. Nine updates check each of the
    // 119 figures at least three times, yet the bounds are measured just once.
    for (int i = 0; i < 9; ++i) WebGLActors::Update();
    EXPECT_EQ(figures[0]->Level(), 0) << "it has grown";
    EXPECT_EQ(figures[0]->measured, measured + 1);
}

}    // namespace
}    // namespace client
