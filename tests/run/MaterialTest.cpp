#include "assets/pools/materials/MaterialAttach.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/Scene.h"
#include "run/GameFixture.h"

namespace client {
namespace {

using MaterialTest = GameFixture;

/// Creates many walls, each with its own texture. At first the server answers with an error for the last texture.
TEST_F(MaterialTest, AMaterialWaitsForATextureThatTheServerHoldsBack) {
    const std::string picture = *ReadFile(Path(SOURCE_DIR) / "sample/bundles/scenes/map/isle/env_textures_lod1/light.png");
    constexpr int wallCount = 30;
    std::map<std::string, std::string> files;
    Json walls = Json::array();
    for (int i = 0; i < wallCount; ++i) {
        const std::string wall = "wall" + std::to_string(i);
        files["bundles/walls/" + wall + "/bricks.png"] = picture;
        files["materials/" + wall + ".json"] =
            Json{{"shader", "Scene/Lit"}, {"textures", {{"_MainTex", "walls/" + wall + "/bricks.png"}}}}.dump();
        walls.push_back({{"materialId", "$material:" + wall}});
    }
    const auto house = [](const Json& materials) {
        return Json{{"components", {{{"type", "MaterialAttach"}, {"materials", materials}}}}}.dump();
    };
    files["bundles/houses/street.template.json"] = house(walls);
    files["bundles/houses/corner.template.json"] = house(Json::array({walls.back()}));
    Start(R"(for _, name in ipairs { "street", "corner" } do
                 SceneObjects.Create("houses", name .. ".template", false, function(_, house) house.name = name end, LoadPriority.Low)
             end)",
          Json::object(), files);
    const std::string last = FindDownload("/walls/wall29");
    SetAnswers({{last, ""}});

    ASSERT_TRUE(RunUntil([] { return Scene::Find("street") && Scene::Find("corner"); }));
    MaterialAttach& street = *Scene::Find("street")->GetComponent<MaterialAttach>();
    MaterialAttach& corner = *Scene::Find("corner")->GetComponent<MaterialAttach>();
    corner.SetLoadPriority(LoadPriority::High);
    const auto countReady = [&] {
        return std::count_if(street.materials.begin(), street.materials.end(),
                             [&](const auto& item) { return street.IsMaterialCanRendering(item.material); });
    };
    ASSERT_TRUE(RunUntil([&] { return countReady() == wallCount - 1; }));
    std::vector<std::string> requests = TakeRequests();
    std::erase_if(requests, [](const std::string& path) { return !path.starts_with("/walls/"); });
    EXPECT_LT(std::find(requests.begin(), requests.end(), last) - requests.begin(), wallCount - 5)
        << "it gets a higher priority than the waiting requests";
    RunFrames(100);
    const Ref<Material> wall = corner.materials[0].material;
    EXPECT_FALSE(corner.IsMaterialCanRendering(wall) || wall->GetTexture("_MainTex"));
    SetAnswers({});
    EXPECT_TRUE(RunUntil([&] { return corner.IsAllMaterialCanRendering() && countReady() == wallCount; }));
    EXPECT_EQ(wall->GetTexture("_MainTex")->name, "bricks.png");
}

}    // namespace
}    // namespace client
