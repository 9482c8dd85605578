// Meshes that are not in an asset pool: poses of figures, and meshes of whole scenes.

#include "assets/pools/meshes/BakeMeshPools.h"
#include "assets/pools/meshes/SceneMeshPools.h"
#include "support/AttachFixture.h"

namespace client {
namespace {

Ref<Mesh> MakeMesh(int vertexCount) {
    Ref<Mesh> mesh = MakeAsset<Mesh>();
    mesh->positions.assign(vertexCount, Vector3(1, 0, 0));
    mesh->tangents.assign(vertexCount, Vector4(1, 0, 0, 1));
    mesh->SetIndices(std::vector<std::uint32_t>{0, 1, 2});
    mesh->boneWeights.assign(vertexCount, {{0}, {1}});
    mesh->bindPoses.assign(1, Matrix4(1.0f));
    mesh->MarkChanged();
    return mesh;
}

class BakeMeshPoolsTest : public AttachFixture {
protected:
    BakeMeshPoolsTest() { pools.Initialize(); }
    ~BakeMeshPoolsTest() override { pools.OnGameStop(); }

    static void Run(int frames, double seconds = 0.01) {
        while (frames-- > 0) {
            Wait(seconds);
            BakeMeshPools::Instance().Update();
        }
    }
    /// Creates a figure with a single bone at this height.
    static SkinnedMeshRenderer& MakeFigure(int vertexCount, float height) {
        SceneObject& object = SceneObject::Create("Figure");
        auto* figure = object.AddComponent<SkinnedMeshRenderer>();
        SceneObject& bone = SceneObject::Create("Bone");
        bone.SetParent(&object, false);
        bone.GetTransform().SetLocalPosition({0, height, 0});
        figure->mesh = MakeMesh(vertexCount);
        figure->bones = {&bone.GetTransform()};
        return *figure;
    }

    BakeMeshPools& pools = BakeMeshPools::Instance();
};

TEST_F(BakeMeshPoolsTest, ABakedMeshKeepsItsPoseAndIsReusedAfterItsRelease) {
    SkinnedMeshRenderer &low = MakeFigure(3, 1), &high = MakeFigure(3, 5), &other = MakeFigure(4, 2);
    Ref<Mesh> first, second, third;
    const int id = pools.GetBakeMesh(&low, first);
    ASSERT_TRUE(first);
    low.bones[0]->SetLocalPosition({0, 9, 0});
    EXPECT_EQ(first->positions[0], Vector3(1, 1, 0)) << "the mesh is independent of the figure";
    EXPECT_TRUE(first->tangents.empty());

    EXPECT_EQ(pools.GetBakeMesh(&high, second), id + 1);
    EXPECT_NE(first, second);
    pools.ReleaseBakeMesh(id);
    pools.GetBakeMesh(&other, third);
    EXPECT_NE(first, third) << "it has more vertices";
    Ref<Mesh> again;
    EXPECT_EQ(pools.GetBakeMesh(&high, again), id + 3);
    EXPECT_EQ(again, first);
    EXPECT_EQ(again->positions[0], Vector3(1, 5, 0));
    EXPECT_TRUE(again->tangents.empty());
    EXPECT_EQ(pools.GetMeshCount(), 3);

    pools.ReleaseBakeMesh(id);
    EXPECT_EQ(log.Count("[BakeMeshPools] ReleaseBakeMesh BigBug!!, 不存在对应的id, " + std::to_string(id)), 1);
    high.mesh = nullptr;
    EXPECT_EQ(pools.GetBakeMesh(&high, again), 0);
    EXPECT_EQ(pools.GetBakeMesh(nullptr, again), 0);
    EXPECT_FALSE(again);
}

TEST_F(BakeMeshPoolsTest, UnusedMeshesAreDestroyedAfterAMinuteOnePerFrame) {
    const std::int64_t before = WebGLMemory::graphicMem;
    std::vector<int> ids;
    Ref<Mesh> mesh;
    SkinnedMeshRenderer& figure = MakeFigure(3, 1);
    for (int i = 0; i < 10; ++i) ids.push_back(pools.GetBakeMesh(&figure, mesh));
    EXPECT_EQ(WebGLMemory::graphicMem, before + pools.GetMeshSize());
    EXPECT_GT(pools.GetMeshSize(), 0);
    for (int i = 1; i < 10; ++i) pools.ReleaseBakeMesh(ids[i]);
    Run(20, 2.9);
    EXPECT_EQ(pools.GetMeshCount(), 10);
    Wait(3);
    for (int frame = 0; frame < 30; ++frame) {
        const int count = pools.GetMeshCount();
        Run(1);
        EXPECT_GE(pools.GetMeshCount(), count - 1);
    }
    EXPECT_EQ(pools.GetMeshCount(), 1);
    EXPECT_FALSE(mesh) << "it was destroyed";
    pools.ReleaseBakeMesh(ids[0]);
    Run(30, 3);
    EXPECT_EQ(WebGLMemory::graphicMem, before);
    EXPECT_EQ(pools.GetMeshSize(), 0);
}

class SceneMeshPoolsTest : public AttachFixture {
protected:
    SceneMeshPoolsTest() { pools.Initialize(); }
    ~SceneMeshPoolsTest() override { pools.OnGameStop(); }

    /// Gets a mesh from the pool, or loads it, like any loader of scene meshes.
    Ref<Mesh> Take(const std::string& asset) {
        Ref<Mesh> mesh = pools.GetMesh("isle", asset);
        if (mesh) return mesh;
        mesh = MakeMesh(3);
        pools.OnLoadMesh("isle", asset, mesh.Get());
        return mesh;
    }
    static int Size() { return WebGLMemory::GetMemoryTagSize(MemoryTag::SceneMesh); }
    static void Run(int frames, double seconds) {
        while (frames-- > 0) {
            Wait(seconds);
            SceneMeshPools::Instance().Update();
        }
    }

    SceneMeshPools& pools = SceneMeshPools::Instance();
};

TEST_F(SceneMeshPoolsTest, AMeshGoesOnlyWhenMemoryIsShortAndNobodyUsesIt) {
    Ref<Mesh> rock = Take("rock");
    const Ref<Mesh> seen = rock;
    EXPECT_FALSE(pools.GetMesh("isle", "rock")) << "the pool has no mesh before the first release";
    pools.ReleaseMesh("isle", "rock", std::exchange(rock, nullptr));
    Run(20, 10);
    EXPECT_EQ(Take("rock"), seen) << "it is kept for the next scene";
    EXPECT_EQ(Take("rock"), seen) << "it can have two users";
    pools.ReleaseMesh("isle", "rock", seen);

    UseMemory(10000);
    Run(20, 10);
    EXPECT_TRUE(seen) << "it still has a user";
    pools.ReleaseMesh("isle", "rock", seen);
    Run(4, 1);
    EXPECT_TRUE(seen);
    EXPECT_GT(Size(), 0);
    Run(2, 1);
    EXPECT_FALSE(seen);
    EXPECT_EQ(Size(), 0);
}

TEST_F(SceneMeshPoolsTest, ItsMemoryReturnsToNothingHoweverOftenAMeshWasLoaded) {
    constexpr int count = 40;
    std::vector<std::pair<std::string, Ref<Mesh>>> taken;
    for (int i = 0; i < count; ++i) {
        const std::string name = std::to_string(i);
        for (int loader = 0; loader < 3; ++loader) taken.emplace_back(name, Take(name));
    }
    pools.OnLoadMesh("isle", "missing", nullptr);
    EXPECT_EQ(Size(), 3 * count * WebGLMemory::CalcAssetMemSize(MakeMesh(3).Get()));
    for (auto& [name, mesh] : taken) pools.ReleaseMesh("isle", name, mesh);
    UseMemory(10000);
    Wait(10);
    const int before = Size();
    pools.Update();
    EXPECT_EQ(Size(), before - before / count * 4) << "four per frame";
    Run(20, 1);
    EXPECT_EQ(Size(), 0);
}

}    // namespace
}    // namespace client
