#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <random>

#include "engine/base/Log.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/BundleWriter.h"
#include "engine/content/TreeReader.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "support/CapturedLog.h"
#include "support/Rounds.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Look : public Object {
public:
    static void Describe() { Description<Look>("Look").Base<Object>().Field("tint", &Look::tint).Stored("image", &Look::image); }
    void OnLoaded() override { size = image.content.size(); }
    Color tint;
    Bytes image;
    std::size_t size = 0;
};

class Prop : public Component {
public:
    static void Describe() {
        Description<Prop>("Prop")
            .Base<Component>()
            .Field("weight", &Prop::weight)
            .Field("look", &Prop::look)
            .Field("partner", &Prop::partner)
            .Field("parts", &Prop::parts);
    }
    float weight = 1;
    Ref<Look> look;
    Ref<Prop> partner;
    std::vector<Ref<SceneObject>> parts;
};

class AssetBundleTest : public testing::Test {
protected:
    AssetBundleTest() {
        DescribeObjects();
        Look::Describe();
        Prop::Describe();
        AssetBundle::Describe();
    }
    ~AssetBundleTest() override {
        AssetBundle::UnloadAll(true);
        Scene::Clear();
    }

    static std::string WriteProps() {
        BundleWriter writer("props");
        writer.Add("red", "Look", {{"tint", "#ff0000"}, {"image", {{"block", 1}}}}, {"unused", "picture"});
        writer.Add("tree", "SceneObject", Json::parse(R"({
            "name": "Tree", "position": [1, 2, 3], "layer": "Water",
            "components": [{"type": "Prop", "weight": 2.5, "look": "red", "partner": "Crown", "parts": [".", "Crown"]}],
            "children": [{"name": "Crown", "components": [{"type": "Prop"}]}]})"));
        writer.Add("wood.scene", "Scene", Json::parse(R"({"objects": [
            {"name": "Wood", "children": [{"template": "tree", "name": "First"}, {"template": "@props:tree", "position": [9, 0, 0]}]}]})"));
        return writer.Write();
    }

    CapturedLog log;
};

TEST_F(AssetBundleTest, TemplatesComeWithTheirReferencesAndMakeScenes) {
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(WriteProps());
    ASSERT_TRUE(bundle);
    EXPECT_THAT(bundle->GetAssetNames(), ElementsAre("red", "tree", "wood.scene"));
    const Ref<SceneObject> tree = bundle->Load<SceneObject>("tree");
    ASSERT_TRUE(tree);
    EXPECT_EQ(tree, bundle->Load<SceneObject>("tree"));
    EXPECT_FALSE(bundle->Load<Look>("tree"));
    EXPECT_TRUE(tree->IsTemplate());
    const Prop* prop = tree->GetComponent<Prop>();
    EXPECT_EQ(prop->weight, 2.5f);
    EXPECT_EQ(prop->look->tint, (Color{1, 0, 0, 1}));
    EXPECT_EQ(prop->look->size, 7u);
    EXPECT_EQ(prop->partner, tree->Find("Crown")->GetComponent<Prop>());
    EXPECT_EQ(prop->parts[0], tree);

    ASSERT_TRUE(bundle->BuildScene("wood"));
    ASSERT_TRUE(Scene::Find("Wood/First/Crown"));
    EXPECT_TRUE(Scene::Find("Wood/First")->IsActive());
    EXPECT_EQ(Scene::Find("Wood/First")->GetComponent<Prop>()->parts[0], Scene::Find("Wood/First"));
    EXPECT_EQ(Scene::Find("Wood/Tree")->GetTransform().GetPosition(), Vector3(9, 0, 0));
    EXPECT_THAT(log.Lines(), ElementsAre());
}

struct Weather {
    float wind = 1;
    Ref<Prop> vane;
};
Weather& CurrentWeather() {
    static auto* const weather = new Weather;
    return *weather;
}

TEST_F(AssetBundleTest, AWholeSceneIsLoadedAtTheEndOfTheFrameOrNotAtAll) {
    Description<Weather>("Weather").Stored("wind", &Weather::wind).Stored("vane", &Weather::vane);
    DescribeSceneSetting<Weather>("weather", [](const Weather& own) { CurrentWeather() = own; });
    BundleWriter writer("scenes");
    writer.Add("hill.scene", "Scene", Json::parse(R"({
        "objects": [{"name": "Hill"}, {"name": "Hut", "children": [{"name": "Vane", "components": [{"type": "Prop"}]}]}],
        "weather": {"wind": 3, "vane": "Hut/Vane"}})"));
    writer.Add("cloud.scene", "Scene", Json::parse(R"({"objects": [{"name": "Cloud"}], "weather": {"wind": 9}})"));
    writer.Add("lost.scene", "Scene", Json::parse(R"({"objects": [], "weather": {"vane": "Hut/Vane"}})"));
    writer.Add("odd.scene", "Scene", Json::parse(R"({"objects": [], "whether": {}})"));
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(writer.Write());
    SceneObject::Create("Old");

    for (const char* bad : {"lost", "odd", "none", "hill.scene"}) EXPECT_FALSE(bundle->LoadScene(bad)) << bad;
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr(".weather.vane: there is no Prop at \"Hut/Vane\""),
                                         HasSubstr(".whether: a scene has no such field"), HasSubstr("no scene none"),
                                         HasSubstr("no scene hill.scene")));
    Scene::FinishLoad();
    EXPECT_TRUE(Scene::Find("Old"));

    EXPECT_TRUE(bundle->LoadScene("hill"));
    EXPECT_TRUE(bundle->LoadScene("cloud", SceneLoadMode::Additive));
    EXPECT_FALSE(Scene::Find("Hill"));
    bundle->Unload(false);
    Scene::FinishLoad();
    EXPECT_FALSE(Scene::Find("Old"));
    EXPECT_TRUE(Scene::Find("Hill"));
    EXPECT_TRUE(Scene::Find("Cloud"));
    EXPECT_EQ(CurrentWeather().wind, 3) << "the added scene has that of the other";
    EXPECT_EQ(CurrentWeather().vane, Scene::Find("Hut/Vane")->GetComponent<Prop>());
}

TEST_F(AssetBundleTest, AssetsLiveOnOrGoWithTheirBundle) {
    Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(WriteProps());
    const Ref<Look> look = bundle->Load<Look>("red");
    const auto request = bundle->LoadLater("red", TypeOf<Look>());
    EXPECT_FALSE(request->isDone);
    AssetBundle::UpdateRequests(1);
    EXPECT_EQ(request->asset, look);
    bundle->Unload(false);
    bundle = nullptr;
    FinishDestroys();
    EXPECT_TRUE(look) << "it is still in use";

    bundle = AssetBundle::LoadFromMemory(WriteProps());
    const Ref<Look> second = bundle->Load<Look>("red");
    EXPECT_NE(second, look);
    bundle->Unload(true);
    EXPECT_FALSE(second);
    EXPECT_FALSE(bundle);
    EXPECT_TRUE(look);
}

TEST_F(AssetBundleTest, UnusedAssetsCanBeDroppedAndComeBack) {
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(WriteProps());
    const Ref<SceneObject> used = bundle->Load<SceneObject>("tree");    // which uses "red"
    FinishDestroys();
    const int before = Object::CountAlive();
    AssetBundle::DropUnusedAssets();
    FinishDestroys();
    EXPECT_EQ(Object::CountAlive(), before);
    const ObjectId old = bundle->Load<Look>("red")->GetId();
    DestroyNow(used);
    FinishDestroys();
    AssetBundle::DropUnusedAssets();
    FinishDestroys();
    EXPECT_LT(Object::CountAlive(), before);
    EXPECT_NE(bundle->Load<Look>("red")->GetId(), old);

    ASSERT_TRUE(bundle->Load<SceneObject>("tree"));    // and is not used
    const ObjectId red = bundle->Load<Look>("red")->GetId();
    AssetBundle::DropUnusedAssets();
    FinishDestroys();
    AssetBundle::UpdateRequests(0);    // in the next frame
    FinishDestroys();
    EXPECT_NE(bundle->Load<Look>("red")->GetId(), red) << "only the tree used it";
}

TEST_F(AssetBundleTest, AWrongRecordEndsInOneLineThatNamesTheField) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"components": [{"type": "Prop", "weight": "heavy"}]})", ".components[0].weight: number expected, found \"heavy\""},
        {R"({"components": [{"type": "Prop", "wieght": 1}]})", ".components[0].wieght: Prop has no such field"},
        {R"({"children": [{}, {"components": [{"type": "Nothing"}]}]})",
         ".children[1].components[0].type: there is no component Nothing"},
        {R"({"components": [{"type": "Prop", "partner": "Nowhere"}]})", ".components[0]: there is no Prop at \"Nowhere\""},
        {R"({"position": [1, 2]})", ".position: [x, y, z] expected, found [1,2]"},
        {R"({"colour": 1})", ".colour: a scene object has no such field"},
        {R"({"layer": "Nirvana"})", ".layer: name of a layer expected"},
        {R"({"template": "x"})", ".template"},
    };
    for (const auto& [record, expected] : cases) {
        BundleWriter writer("broken");
        writer.Add("x", "SceneObject", Json::parse(record));
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(writer.Write());
        log.Clear();
        FinishDestroys();
        const int before = Object::CountAlive();
        EXPECT_FALSE(bundle->Load<SceneObject>("x")) << record;
        ASSERT_FALSE(log.Lines().empty()) << record;
        EXPECT_THAT(log.Last(), HasSubstr(expected));
        EXPECT_THAT(log.Last(), HasSubstr("broken: x"));
        FinishDestroys();
        EXPECT_EQ(Object::CountAlive(), before) << "nothing half-built may be left over: " << record;
        bundle->Unload(true);
    }
}

TEST(ReadInteger, RefusesNumbersOutsideOfTheRange) {
    for (const Json& good : {Json(0), Json(31), Json(31u)}) EXPECT_EQ(ReadInteger(good, 0, 31), good.get<int>());
    for (const Json& wrong : {Json(-1), Json(32), Json(32u), Json(3.5)}) EXPECT_THROW(ReadInteger(wrong, 0, 31), ContentError);
}

TEST_F(AssetBundleTest, TemplatesInsideTemplatesCannotExhaustTheStack) {
    constexpr int count = 50000;
    BundleWriter writer("endless");
    for (int i = 0; i < count; ++i)
        writer.Add(std::to_string(i), "SceneObject", {{"children", {{{"template", std::to_string(i + 1)}}}}});
    writer.Add(std::to_string(count), "SceneObject", {{"name", "Last"}});
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(writer.Write());
    EXPECT_FALSE(bundle->Load<SceneObject>("0"));
    // Loaded from the last to the first, no template waits for another, but the trees become deeper.
    int made = 0;
    for (int i = count; i >= 0 && bundle->Load<SceneObject>(std::to_string(i)); --i) ++made;
    EXPECT_GT(made, 50);
    EXPECT_LT(made, 500);
    EXPECT_THAT(log.Last(), HasSubstr("too deep"));
}

TEST_F(AssetBundleTest, MutatedBundlesAreRefusedOrRead) {
    const int rounds = Rounds(3000);
    Log::SetEnabled(false);
    const std::string good = WriteProps();
    std::mt19937 random(7);
    for (int round = 0; round < rounds; ++round) {
        std::string bytes = good;
        for (int change = random() % 4; change >= 0; --change) bytes[random() % bytes.size()] = static_cast<char>(random());
        if (random() % 4 == 0) bytes.resize(random() % bytes.size());
        if (bytes.size() > BundleWriter::checkedFrom) {
            EXPECT_FALSE(bytes != good && AssetBundle::LoadFromMemory(bytes)) << "players must not keep a damaged file";
            // A forged file has the right checksum.
            const std::uint64_t checksum = BundleWriter::FindChecksum(bytes);
            std::memcpy(&bytes[BundleWriter::checkedFrom - sizeof(checksum)], &checksum, sizeof(checksum));
        }
        if (const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(bytes)) {
            for (const std::string& name : bundle->GetAssetNames()) bundle->Load(name, TypeOf<Object>());
            bundle->BuildScene("wood");
            bundle->Unload(true);
        }
        Scene::Clear();
    }
    Log::SetEnabled(true);
    FinishDestroys();
    EXPECT_EQ(Object::CountAlive(), 0);
}

}    // namespace
}    // namespace engine
