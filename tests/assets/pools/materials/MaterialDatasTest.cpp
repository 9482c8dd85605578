#include <random>

#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Scene.h"
#include "support/MaterialsFixture.h"
#include "support/Rounds.h"

namespace client {
namespace {

using MaterialDatasTest = MaterialsFixture;

Ref<Material> Get(int id) { return MaterialDatas::GetSharedMaterial(id); }
void Release(int id) { MaterialDatas::ReleaseSharedMaterial(id); }

constexpr const char* glass =
    "3000 FADE GLOW (1 0 0 0.5) (0 0 0 0) 0 1 none (2 3 0.25 0.5) FlatNormal (1 1 0 0)";    // "none" stands for white
constexpr const char* stone = "2000 (1 1 1 1) (0 0 0 0) 1 0 none (1 1 0 0) FlatNormal (1 1 0 0)";

TEST_F(MaterialDatasTest, AllRequestsForAMaterialShareIt) {
    const Ref<Material> first = Get(Glass);
    EXPECT_EQ(Look(first), glass);
    EXPECT_EQ(Get(Glass), first);
    EXPECT_NE(Get(Stone), first);
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 2);
    for (const int id : {int{None}, -1, int{Count}, 1 << 30}) {
        EXPECT_FALSE(Get(id)) << id;
        EXPECT_TRUE(MaterialDatas::GetSharedMaterialAttachTextures(id)->empty()) << id;
        Release(id);
    }
    Release(Glass);
    EXPECT_EQ(Look(first), glass);
    Release(Glass);
    Release(Stone);
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0);
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
    for (int i = 0; i < 2; ++i) Release(Glass);
    EXPECT_EQ(log.WarningsAndErrors(),
              std::vector<std::string>{"[MaterialData] ReleaseSharedMaterial BigBug!!! 释放的材质球不是通过MaterialData创建: 1"});
}

TEST_F(MaterialDatasTest, AReusedMaterialEqualsANewOne) {
    const Ref<Material> used = Get(Glass), sign = Get(Sign);
    for (const char* texture : {"_MainTex", "_BumpMap"}) used->properties.SetTexture(texture, Texture::Black());
    used->properties.SetVector("_Wind", {1, 2, 3, 4});
    used->properties.SetFloat("_Dissolve", 0.5f);    // read by the shader, but without a default value
    const Ref<Shader> shader = used->GetShader();
    used->SetShader(nullptr);
    used->isInstanced = true;
    Release(Glass);
    Release(Sign);
    EXPECT_NE(Get(Glass), used) << "not before it is reset";
    Release(Glass);
    for (int reset = 1; reset <= 3; ++reset) {
        MaterialDatas::Update();
        EXPECT_EQ(MaterialDatas::GetMaterialPoolCount(), reset) << "one per pass";
    }
    const Ref<Material> materials[] = {Get(Stone), Get(Roof), Get(Lost)};
    EXPECT_EQ(MaterialDatas::GetMaterialPoolCount(), 0);
    const Ref<Material>* again = std::find(std::begin(materials), std::end(materials), used);
    ASSERT_NE(again, std::end(materials));
    EXPECT_FALSE((*again)->properties.Has("_Dissolve") || (*again)->isInstanced);
    EXPECT_EQ((*again)->GetShader(), shader);
    (*again)->SetRenderQueue(2000);
    EXPECT_EQ(Look(*again), stone);
}

TEST_F(MaterialDatasTest, AWallMadeFromAWindowLooksLikeAWall) {
    const auto screen = GraphicsSettings{.width = 32, .height = 32, .isHeadless = true, .cache = Path(BUILD_DIR) / "shaders"};
    ASSERT_TRUE(Graphics::Initialize(screen));
    const Ref<Texture> halves = Texture::Create(2, 1);    // left sand, right grey
    halves->SetPixels(std::array{Color32(200, 100, 50), Color32(128, 128, 128)});
    halves->filter = TextureFilter::Point;
    SceneObject::Create("Camera").AddComponent<Camera>();
    const auto add = [&](const Ref<Material>& material, float distance) {
        SceneObject& quad = SceneObject::Create("Quad");
        quad.AddComponent<MeshFilter>()->mesh = Mesh::Quad();
        quad.AddComponent<MeshRenderer>()->SetMaterial(material);
        quad.GetTransform().SetPosition({0, 0, distance});
        material->properties.SetTexture("_MainTex", halves);
    };
    const auto draw = [] {
        Clock::BeginFrame();
        Graphics::Render();
        return Screen::ReadPixels()[16 * 32 + 9];
    };
    const Ref<Material> green = Material::Create(Get(Sign)->GetShader()), window = Get(Glass);
    green->properties.SetColor("_Color", {0, 1, 0, 1});
    add(green, 2);
    add(window, 1);
    EXPECT_EQ(draw(), Color32(128, 100, 255)) << "half-transparent red with glow over green";
    Release(Glass);
    MaterialDatas::Update();
    const Ref<Material> wall = Get(Stone);
    EXPECT_EQ(wall, window);
    add(wall, 0.9f);
    EXPECT_EQ(draw(), Color32(200, 100, 50));
    Scene::Clear();
    Graphics::ShutDown();
}

TEST_F(MaterialDatasTest, AThousandUsedMaterialsOfAShaderAreEnough) {
    const Ref<Material> shared = Get(Stone);
    std::vector<Ref<Material>> clones;
    for (int i = 0; i < 1010; ++i) clones.push_back(MaterialDatas::GetClonedMaterial(shared));
    for (const Ref<Material>& clone : clones) MaterialDatas::ReleaseClonedMaterial(clone);
    for (int i = 0; i < 1010; ++i) MaterialDatas::Update();
    EXPECT_EQ(MaterialDatas::GetMaterialPoolCount(), 1000);
    EXPECT_EQ(std::count(clones.begin(), clones.end(), nullptr), 10);
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
}

TEST_F(MaterialDatasTest, ACloneHasTheTexturesAndALifeOfItsOwn) {
    const Ref<Material> shared = Get(Stone), other = Get(Glass);
    shared->properties.SetTexture("_MainTex", Texture::Black());
    Release(Glass);
    MaterialDatas::Update();
    const Ref<Material> fromPool = MaterialDatas::GetClonedMaterial(shared), copied = MaterialDatas::GetClonedMaterial(shared);
    EXPECT_EQ(fromPool, other);
    for (const Ref<Material>& clone : {fromPool, copied}) EXPECT_EQ(Look(clone), Look(shared));
    EXPECT_EQ(MaterialDatas::GetClonedMaterial(copied), copied);

    copied->properties.SetColor("_Color", {0, 0, 1, 1});
    EXPECT_EQ(Look(fromPool), Look(shared));
    MaterialDatas::ReleaseClonedMaterial(fromPool);
    Release(Stone);
    EXPECT_TRUE(copied) << "a clone outlives its shared material";
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0);
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
    MaterialDatas::ReleaseClonedMaterial(copied);
    EXPECT_FALSE(copied);
    EXPECT_FALSE(MaterialDatas::GetClonedMaterial(Material::Create(shared->GetShader())));
    EXPECT_EQ(log.Count("BigBug"), 2);
}

TEST_F(MaterialDatasTest, TheNextRunStartsAnew) {
    const Ref<Material> shared = Get(Glass), clone = MaterialDatas::GetClonedMaterial(shared);
    Get(Stone);
    Release(Stone);
    const int alive = Object::CountAlive();
    Stop();
    FinishDestroys();
    EXPECT_EQ(Object::CountAlive(), alive - 4) << "two in use, one released, and the one of the bundle";
    EXPECT_FALSE(Get(Glass) || shared || clone);
    Release(Glass);
    MaterialDatas::ReleaseClonedMaterial(clone);
    EXPECT_FALSE(MaterialDatas::GetClonedMaterial(Material::Create(nullptr)));
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
    Start();
    EXPECT_EQ(Look(Get(Glass)), glass);
}

TEST_F(MaterialDatasTest, AnInvalidRecordGivesNoMaterial) {
    tables.headCount = 9;    // one table more than this version knows
    tables.shaders.push_back(packs::Text16("Test/Gone") + packs::Int16(0));
    const int nowhere = static_cast<int>(tables.materials.size());
    const auto material = DatabaseTables::Material;
    for (const std::string& record : {material(2, 0, 0, 0, {}), material(-1, 0, 0, 0, {}), material(0, 9, 0, 0, {}),
                                      material(0, 0, -3, 0, {}), material(0, 0, 0, 0, {0, 77}), material(1, 0, 0, 0, {})})
        tables.materials.push_back(record);
    tables.properties.push_back(DatabaseTables::Set({DatabaseTables::Values(0, 7, 99), DatabaseTables::Float(1, 0)}));
    tables.materials.push_back(material(0, static_cast<int>(tables.properties.size()) - 1, 0, 0, {}));
    Stop();
    Start();
    for (int id = nowhere; id < nowhere + 6; ++id) {
        EXPECT_FALSE(Get(id)) << id;
        EXPECT_TRUE(MaterialDatas::GetSharedMaterialAttachTextures(id)->empty()) << id;
        Release(id);
    }
    EXPECT_EQ(Get(nowhere + 6)->GetFloat("_ZWrite"), 0) << "values of an unknown type are ignored";
    EXPECT_EQ(Look(Get(Glass)), glass);
    EXPECT_EQ(log.WarningsAndErrors(),
              (std::vector<std::string>{"[MaterialDatas] ReadDataInBuffer, Error!, headCount数量不对，9",
                                        "[MaterialDatas] ReadDataInBuffer, 5个材质球数据错误",
                                        "[MaterialDatas] Initialize失败， 找不到对应的材质球，1, test_gone.mat"}));
}

TEST_F(MaterialDatasTest, BrokenTablesAreReadOrRefused) {
    Log::SetEnabled(false);
    std::mt19937 random(1);
    const std::string section = tables.Write();
    int good = 0, made = 0;
    const auto read = [&](const std::string& bytes) {
        Stop();
        const bool isRead = MaterialDatas::ReadDataInBuffer(bytes);
        good += isRead;
        MaterialDatas::Initialize(shaders);
        for (int id = -1; id < 10; ++id) {
            const Ref<Material> material = Get(id);
            made += isRead && material;
            MaterialDatas::GetSharedMaterialAttachTextures(id);
            if (material) MaterialDatas::ReleaseClonedMaterial(MaterialDatas::GetClonedMaterial(material));
            Release(id);
            MaterialDatas::Update();
        }
    };
    for (std::size_t size = 0; size < section.size(); ++size) read(section.substr(0, size));
    EXPECT_EQ(good, 4) << "the last count is never read";
    good = 0;
    const int count = Rounds(2000);
    for (int i = 0; i < count; ++i) {
        read(packs::Mutate(section, random));
        if (i % 100 == 0) FinishDestroys();
    }
    Log::SetEnabled(true);
    EXPECT_GT(good, count / 10);
    EXPECT_LT(good, count);
    EXPECT_GT(made, good);
}

}    // namespace
}    // namespace client
