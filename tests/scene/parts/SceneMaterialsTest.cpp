// The materials of a map: small textures for all of them before the map is shown, full ones for visible objects.

#include "engine/base/Text.h"
#include "scene/parts/PaintedPartsFixture.h"

namespace client {
namespace {

/// Objects with different materials, one behind the other in front of the camera.
class SceneMaterialsTest : public PaintedPartsFixture {
protected:
    static constexpr int unknown = 9999;

    /// Adds an object with a new material, and returns its index. The arguments are the numbers of the full and the small
    /// texture.
    int AddThingWith(int full, int small, Vector3 position = {0, 0, 5}) {
        AddThing(position, 1).materialId = static_cast<std::int16_t>(AddMaterial(full, small));
        return static_cast<int>(data->renderers.size()) - 1;
    }
    void BuildAndLoad() {
        StartMaterials();
        Build();
        for (const auto& node : nodeTree.GetRendererNodes()) node->transform->SetEuler(ahead);
        StartLoad();
    }
};

TEST_F(SceneMaterialsTest, SmallTexturesAreShownFirstAndFullOnesFollowForVisibleObjects) {
    const Color32 small(90, 0, 0), full(0, 90, 0);
    AddThingWith(AddPicture("full", full), AddPicture("env_textures_lod1", small));
    AddThingWith(AddPicture("far", full), AddPicture("far_env_textures_lod1", small), {0, 0, 500});
    BuildAndLoad();
    EXPECT_EQ(completions, "mesh+ ");
    EXPECT_EQ(Middle(), Color32(black)) << "nothing is drawn without its texture";
    for (int frame = 0; frame < 10 && completions == "mesh+ "; ++frame) Step();
    EXPECT_EQ(completions, "mesh+ material+ ");
    Step();
    EXPECT_EQ(Middle(), small);
    EXPECT_TRUE(IsLoaded("far_env_textures_lod1"));
    EXPECT_FALSE(IsLoaded("full"));

    materials.StartLoadMaterial(false, nullptr);
    for (int frame = 0; frame < 10 && Middle() != full; ++frame) {
        EXPECT_EQ(Middle(), small);
        Step();
    }
    EXPECT_EQ(Middle(), full);
    EXPECT_FALSE(IsLoaded("far"));
    culling.SetCenterPosition({0, 0, 500});
    for (int frame = 0; frame < 10; ++frame) Step();
    EXPECT_TRUE(IsLoaded("far"));
}

TEST_F(SceneMaterialsTest, NoTextureDelaysTheMap) {
    const Color32 color(0, 0, 90);
    const int full = AddPicture("full", color), small = AddPicture("env_textures_lod1", color),
              other = AddPicture("small", color), gone = NumberOf("gone_env_textures_lod1", "gone");
    const struct {
        const char* what;
        int full, small;
        const char* completion;
    } cases[] = {
        {"no small one", full, 0, "material+ "},
        {"a small one for other purposes", full, other, "material+ "},
        {"one that the database does not know", unknown, 0, "material- "},
        {"a small one that the database does not know", full, unknown, "material- "},
        {"a small one whose bundle does not exist", full, gone, "material- "},
        {"a small one that is late", full, small, ""},
    };
    for (const auto& test : cases) {
        const int thing = AddThingWith(test.full, test.small);
        completions.clear();
        BuildAndLoad();
        EXPECT_EQ(Replace(completions, "mesh+ ", ""), test.completion) << test.what;
        materials.EndWait();
        EXPECT_EQ(Replace(completions, "mesh+ ", ""), test.completion[0] ? test.completion : "material- ");
        EXPECT_FALSE(RendererOf(thing).isForcedOff) << test.what;
        Release();
        StopMaterials();
        data->renderers.clear();
    }
    EXPECT_EQ(log.Count("[SceneMaterialLoader] 资源需要重新提取"), 2);
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(SceneMaterialsTest, TwoMapsShareAMaterialAndUnknownOnesAreIgnored) {
    const int thing = AddThingWith(AddPicture("full", {0, 90, 0}), 0);
    AddThing({0, 0, 4}, 1).materialId = 777;
    AddThing({0, 0, 4}, 1).materialId = 0;
    BuildAndLoad();
    RSceneNodeTree otherTree;
    RSceneMaterials otherMaterials;
    otherTree.Initialize(root, data);
    otherMaterials.Initialize(data, otherTree);
    const Ref<Material> material = RendererOf(thing).GetMaterial();
    EXPECT_TRUE(material);
    EXPECT_FALSE(RendererOf(1).GetMaterial());
    Release();
    EXPECT_EQ(otherTree.GetRendererNodes()[0]->meshRenderer->GetMaterial(), material);
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 1);
    otherTree.Release();
    otherMaterials.Release();
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0);
}

}    // namespace
}    // namespace client
