// Reads map files: valid data arrives, and broken data does no harm.

#include "scene/data/RSceneData.h"

#include <gmock/gmock.h>

#include "assets/delivery/tables/StringPool.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/Light.h"
#include "formats/SceneFile.h"
#include "scene/DescribeScene.h"
#include "scene/MapFile.h"
#include "support/CapturedLog.h"
#include "support/PackWriter.h"

namespace client {
namespace {

using testing::ElementsAre;

class SceneDataTest : public testing::Test {
protected:
    SceneDataTest() {
        DescribeGraphics();
        DescribeScene();
    }

    Ref<RSceneData> Read(const std::string& file) {
        const Ref<RSceneData> data = MakeAsset<RSceneData>();
        data->ReadDataInBuffer(file);
        return data;
    }

    CapturedLog log;
};

TEST_F(SceneDataTest, ReadsAllThatTheBuilderWrote) {
    builder::SceneFile map;
    map.name = "isle_main";
    map.shadowRotation = {50, -30, 0};
    map.skyMeshId = 7, map.skyTextureId = 8, map.lowSkyTextureId = 9;
    map.skyTexturePlace = {2, 3, 0.5f, 0};
    map.lightmaps = {{10, 11}, {12, 13}};
    map.environment.fog = {0.1f, 0.2f, 0.3f, 1};
    map.environment.fogStart = 5, map.environment.fogEnd = 90, map.environment.hasFog = true;
    builder::SceneFile::Renderer& house = map.renderers.emplace_back();
    house.position = {1, 2, 3};
    house.rotation = AngleAxis(90, up);
    house.scale = {2, 2, 2};
    house.tag = "home", house.layer = 5, house.link = 40, house.parentLink = 41;
    house.cullingDistance = 3, house.meshSize = 2, house.mesh = 77, house.material = 6;
    house.lightmap = 1, house.lightmapPlace = {0.5f, 0.5f, 0.25f, 0};
    house.renderingLayers = 1u << 15 | 1, house.hasCollider = true;
    builder::SceneFile::Effect& fire = map.effects.emplace_back();
    fire.cullingDistance = 1, fire.bundleId = 20, fire.assetId = 21;
    builder::SceneFile::Camera& camera = map.cameras.emplace_back();
    camera.isOrthographic = true, camera.orthographicSize = 45, camera.isMinimap = true;
    camera.minimapWidth = 300, camera.minimapHeight = 200, camera.minimapYaw = 30;
    map.lights.emplace_back().intensity = 0.75f;
    map.reflectionProbes.emplace_back().cubemapId = 30;
    map.heightFog = {.isOn = true, .color = {1, 0, 0, 1}, .density = 0.25f, .depthRate = 4};
    map.empties.emplace_back().position = {0, 9, 0};
    map.links = {{"door", 40}};
    builder::StringTable strings;
    const std::string file = map.Write(strings);
    StringPool::ReadDataInBuffer(strings.Write());

    const Ref<RSceneData> data = Read(file);
    EXPECT_THAT(log.Take(), ElementsAre());
    EXPECT_EQ(data->sceneName, "isle_main");
    EXPECT_EQ(data->GetVector(data->shadowLightRotationId), Vector3(50, -30, 0));
    EXPECT_EQ(data->GetScaleOffset(data->skyboxMainTextureSTId), Vector4(2, 3, 0.5f, 0));
    EXPECT_THAT(data->lightmapGuidStrIds, ElementsAre(10, 12));
    EXPECT_THAT(data->lightmapGuidStrIdsLod, ElementsAre(11, 13));
    EXPECT_EQ(data->skyboxTextureGuidStrIdLod, 9);
    EXPECT_EQ(data->GetColor(data->environment.fogColorId), Color(0.1f, 0.2f, 0.3f, 1));
    EXPECT_EQ(data->environment.fogEndDistance, 90);
    EXPECT_EQ(data->environment.isEnableFog, 1);
    ASSERT_EQ(data->renderers.size(), 1u);
    const RSceneData::RendererItem& renderer = data->renderers[0];
    EXPECT_EQ(StringPool::GetString(renderer.transform.tagStrId), "home");
    EXPECT_EQ(renderer.transform.layer, 5);
    EXPECT_EQ(data->GetVector(renderer.transform.positionId), Vector3(1, 2, 3));
    EXPECT_EQ(data->GetRotation(renderer.transform.rotationId), AngleAxis(90, up));
    EXPECT_EQ(data->GetScale(renderer.transform.scaleId), Vector3(2));
    EXPECT_EQ(renderer.transform.parentLinkId, 41);
    EXPECT_EQ(renderer.meshId, 77);
    EXPECT_EQ(renderer.materialId, 6);
    EXPECT_EQ(renderer.lightmapIndex, 1);
    EXPECT_TRUE(renderer.IsHighPriority());
    EXPECT_EQ(renderer.useCollider, 1);
    EXPECT_EQ(data->effects.at(0).assetNameStrId, 21);
    EXPECT_EQ(data->cameras.at(0).minimapSnapEulerAnglesY, 30);
    EXPECT_EQ(data->cameras.at(0).minimapTextureHeight, 200);
    EXPECT_EQ(data->lights.at(0).intensity, 0.75f);
    EXPECT_EQ(data->reflectionProbes.at(0).guidStrId, 30);
    EXPECT_EQ(data->heightFog.depthRate, 4);
    EXPECT_EQ(data->GetVector(data->emptys.at(0).positionId), Vector3(0, 9, 0));
    EXPECT_EQ(data->links.at(0).linkId, 40);
}

TEST_F(SceneDataTest, UnknownFieldsOfNewerFilesAreSkipped) {
    MapSections sections;
    // Two records of 40 bytes; only the first 31 bytes are known.
    const std::string record = std::string(17, '\1') + packs::Int16(5) + std::string(12, '\1');
    sections[3] = packs::Int16(2) + packs::Int16(40) + record + std::string(9, 'x') + record;
    sections.push_back("a twelfth section");
    const Ref<RSceneData> data = Read(packs::ConfigurationBody(sections));
    ASSERT_EQ(data->renderers.size(), 2u);
    EXPECT_EQ(data->renderers[1].meshId, 5);
    EXPECT_THAT(log.Take(), ElementsAre("[RGUIDatas] ReadDataInBuffer, Error!, headCount数量不对，12"));
}

TEST_F(SceneDataTest, BrokenPartsAreLoggedAndTheRestIsRead) {
    const std::string point(12, '\0'), node(15, '\0');
    struct Case {
        std::size_t section;
        std::string bytes, complaint;
    };
    for (const auto& [section, bytes, complaint] :
         std::vector<Case>{{0, packs::Int16(-1), "UnSerializeVectorPool"},
                           {0, packs::Int16(30000) + point, "UnSerializeVectorPool"},
                           {1, std::string(30, '\0'), "UnSerializeEnvironmentData"},
                           {2, std::string(22, '\0') + '\2' + std::string(16, '\1') + '!', "UnSerializeEnvData"},
                           {3, packs::Int16(-3) + packs::Int16(31), "UnSerializeTransforms"},
                           {5, packs::Int16(2) + packs::Int16(0) + std::string(57, '\0'), "UnSerializeCameras"},
                           {8, std::string(34, '\0'), "UnSerializeHeightFog"},
                           {9, packs::Int16(1) + node + "!", "UnSerializeEmptys"},
                           {10, packs::Int16(700), "UnSerializeLinks"}}) {
        MapSections sections;
        sections[4] = packs::Int16(1) + packs::Int16(24) + std::string(24, '\3');
        sections[section] = bytes;
        EXPECT_EQ(Read(packs::ConfigurationBody(sections))->effects.size(), 1u);
        EXPECT_THAT(log.Take(), ElementsAre(testing::StartsWith("[RSceneData] " + complaint + "，反序列化失败! ")));
    }
}

TEST_F(SceneDataTest, InvalidNumbersReadAsNeutralValues) {
    const Ref<RSceneData> data = MakeAsset<RSceneData>();
    data->float3Pool = {{1, 2, 3}, {1, std::numeric_limits<float>::quiet_NaN(), 3}};
    for (const int id : {-1, 1, 2, 32767}) {
        EXPECT_EQ(data->GetVector(id), Vector3());
        EXPECT_EQ(data->GetScale(id), Vector3(1));
        EXPECT_EQ(data->GetRotation(id), noRotation);
    }
    EXPECT_EQ(RSceneData::Known(2, LightType::Directional), LightType::Point);
    EXPECT_EQ(RSceneData::Known(200, LightType::Directional), LightType::Directional);
}

}    // namespace
}    // namespace client
