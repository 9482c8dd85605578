// Figures: a model, a controller and what the builder makes of them.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

#include "BundleCompiler.h"
#include "engine/base/Base64.h"
#include "engine/content/AssetBundle.h"
#include "engine/object/Json.h"
#include "models/ActorContent.h"
#include "models/ModelClips.h"
#include "models/ModelContent.h"
#include "script/DescribeAll.h"

namespace builder {
namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vector3;
using testing::HasSubstr;

/// A triangle on the bones "hips" and "chest". "walk" moves the hips 2 to the left in a second, "wave" turns the chest by 90 degrees.
class ActorTest : public testing::Test {
protected:
    // Lays the buffer out by hand; the byte offsets in the accessors of `model` depend on the
    // order and length of these lists. Positions take 36 bytes, weights 48, times 8, places 24,
    // turns 32 and joints 12, which puts them at 0, 36, 84, 92, 116 and 148 and makes 160 in all.
    ActorTest() {
        client::DescribeAll();
        ActorContent::Source::Describe();
        ModelContent::Setting::Describe();
        std::string data;
        const auto add = [&](std::initializer_list<float> numbers) {
            data.append(reinterpret_cast<const char*>(numbers.begin()), numbers.size() * sizeof(float));
        };
        add({0, 0, 0, 0, 1, 0, 1, 0, 0});                             // positions
        // The second corner hangs on joint 1 and the other two on joint 0, since the joints below
        // list 0, 1, 0, 0 for every corner.
        add({1, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 0});                    // weights
        add({0, 1});                                                  // times
        add({0, 0, 0, 2, 0, 0});                                      // places
        // Quaternions as x, y, z, w: the second is a turn by 90 degrees about y, with the sine and
        // cosine of 45 degrees.
        add({0, 0, 0, 1, 0, std::sqrt(0.5f), 0, std::sqrt(0.5f)});    // turns
        // The length is given because the literal holds zero bytes, at the first of which it would
        // otherwise end.
        data.append("\0\1\0\0\0\1\0\0\0\1\0\0", 12);                  // joints
        // The Json members are already parsed here, since their initializers run before the body
        // of the constructor.
        model["buffers"] = {
            {{"uri", "data:application/octet-stream;base64," + engine::ToBase64(data)}, {"byteLength", data.size()}}};
    }
    ~ActorTest() override {
        engine::AssetBundle::UnloadAll(true);
        std::filesystem::remove_all(folder);
    }

    // Writes the sources anew from the Json members, so a test changes a member first and then
    // calls this. The hat is the same model under another name, which `actor` lists among its
    // parts.
    Content Build() {
        const Path place = folder / "actors" / "hero";
        engine::WriteFile(place / "hero.gltf", model.dump());
        engine::WriteFile(place / "hat.gltf", model.dump());
        engine::WriteFile(place / "hero.controller.json", controller.dump());
        engine::WriteFile(place / "hero.actor.json", actor.dump());
        Content content;
        // The model's material is called skin, and the name is entered before the bundles are
        // read.
        content.sharedMaterials.insert("skin");
        ReadBundles(content, folder, folder);
        return content;
    }
    // Returns the message of the first SourceError from reading or compiling, or an empty string
    // if both succeed. Other exceptions pass through and fail the test.
    std::string FindMistake() {
        try {
            const Content content = Build();
            ConfigurationPack tables;
            References references(content, &tables);
            references.AddMaterial("skin", 1, "lit.mat");
            BundleCompiler(content, references).Compile("actors/hero");
            return "";
        } catch (const SourceError& error) {
            return error.what();
        }
    }

    // The process number keeps test processes that run at the same time apart.
    const Path folder = std::filesystem::temp_directory_path() / ("actors_" + std::to_string(getpid()));
    Json model = engine::ParseJson(R"({
        "asset": {"version": "2.0"}, "scenes": [{"nodes": [0, 2]}],
        "nodes": [{"name": "hips", "children": [1]}, {"name": "chest", "translation": [0, 1, 0]}, {"name": "body", "mesh": 0, "skin": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "WEIGHTS_0": 1, "JOINTS_0": 2}, "material": 0}]}],
        "skins": [{"joints": [0, 1]}], "materials": [{"name": "skin"}],
        "animations": [
            {"name": "Walk", "samplers": [{"input": 3, "output": 4}], "channels": [{"sampler": 0, "target": {"node": 0, "path": "translation"}}]},
            {"name": "Wave", "samplers": [{"input": 3, "output": 5}], "channels": [{"sampler": 0, "target": {"node": 1, "path": "rotation"}}]}],
        "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
                      {"bufferView": 0, "byteOffset": 36, "componentType": 5126, "count": 3, "type": "VEC4"},
                      {"bufferView": 0, "byteOffset": 148, "componentType": 5121, "count": 3, "type": "VEC4"},
                      {"bufferView": 0, "byteOffset": 84, "componentType": 5126, "count": 2, "type": "SCALAR"},
                      {"bufferView": 0, "byteOffset": 92, "componentType": 5126, "count": 2, "type": "VEC3"},
                      {"bufferView": 0, "byteOffset": 116, "componentType": 5126, "count": 2, "type": "VEC4"}],
        "bufferViews": [{"buffer": 0, "byteLength": 160}]})");
    Json controller =
        engine::ParseJson(R"({"type": "AnimatorController", "parameters": [{"name": "speed"}], "layers": [{"states": [
        {"name": "walk", "clip": "@hero_walk.clip", "transitions": [{"to": "wave", "when": [{"parameter": "speed"}]}]},
        {"name": "wave", "clip": "@hero_wave.clip"}]}]})");
    Json actor = engine::ParseJson(R"({"loops": ["Walk"], "late": ["wave"], "keptBones": ["chest"], "parts": ["hat.gltf"],
        "coarser": [0.5], "attachPoints": [{"name": "hand", "bone": "hips/chest"}], "components": [{"type": "FollowConstraint"}]})");
};

TEST_F(ActorTest, ClipsOfAModelMoveItInTheAxesOfTheGame) {
    // Called here for the files it writes; the content is not used.
    Build();
    const ModelFile file(folder / "actors" / "hero" / "hero.gltf");
    const std::vector<ModelClip> clips = ReadClips(file);
    ASSERT_EQ(clips.size(), 2u);
    EXPECT_EQ(clips[0].name, "walk");
    EXPECT_EQ(clips[1].clip->length, 1);
    SceneObject& figure = SceneObject::Create("figure");
    // The objects carry the names of the model's bones in the same nesting, hips and below it
    // chest.
    SceneObject::Create("chest", &SceneObject::Create("hips", &figure));
    const Ref<engine::Avatar> avatar = engine::Avatar::Of(figure);
    std::vector<engine::BonePose> pose = avatar->GetRest();
    // After a quarter of a second the hips have gone 0.25 * 2 = 0.5 and the chest has turned 0.25
    // * 90 = 22.5 degrees. Both come out negative because the game's x axis points the other way
    // than glTF's. Blending the two quaternions in a straight line would give about 21.6 degrees,
    // which the tolerance of 0.1 would not accept.
    for (const ModelClip& clip : clips) clip.clip->Sample(*avatar, 0.25f, pose);
    EXPECT_EQ(pose[0].position, Vector3(-0.5f, 0, 0));
    EXPECT_NEAR(engine::Angle(pose[1].rotation, engine::AngleAxis(-22.5f, engine::up)), 0, 0.1f);
    Destroy(&figure);
    engine::FinishDestroys();
}

TEST_F(ActorTest, TheComponentsOfAFigureReferToEachOther) {
    EXPECT_EQ(FindMistake(), "");
    const Content content = Build();
    const Json& root = content.Find("actors/hero", "hero.template")->record;
    std::map<std::string, Json> components;
    // Keyed by type, so the checks below do not depend on the order of the components.
    for (const Json& component : root["components"]) components[component["type"]] = component;
    EXPECT_EQ(components["Animator"]["controller"], "@hero.controller");
    EXPECT_EQ(components["ActorRender"]["renderList"][0]["renderer"], "body");
    EXPECT_EQ(components["MeshAttach"]["meshs"][0]["guidStrIdLod1"], "$asset:actors/hero_meshes/hero_body_lod1.mesh");
    EXPECT_EQ(components["BindBones"]["keptTransformStrIds"], Json({"$text:chest"}));
    EXPECT_TRUE(components.contains("FollowConstraint"));
    EXPECT_EQ(root["children"][0]["children"][0]["children"][0]["name"], "hand");

    // The clip wave is listed under `late`, so the figure's own bundle holds a clip with the
    // length but no blocks, while the keys lie in the bundle actors/hero_wave.
    const Asset* placeholder = content.Find("actors/hero", "hero_wave.clip");
    EXPECT_TRUE(placeholder->blocks.empty());
    EXPECT_EQ(placeholder->record["length"], 1);
    EXPECT_FALSE(content.Find("actors/hero_wave", "hero_wave.clip")->blocks.empty());
    EXPECT_EQ(content.Find("actors/hero", "hero_clips.asset")->record["overrideClipItems"][0]["overrideBundleName"],
              "actors/hero_wave");
    EXPECT_TRUE(content.Find("actors/hero", "hero_walk.clip")->record["isLooping"]);
    EXPECT_TRUE(content.Find("actors/hero_hat", "hat.template"));
}

TEST_F(ActorTest, AMistakeIsToldWithItsFileAndPlace) {
    struct Case {
        Json* source;
        const char *place, *value, *expected;
    };
    // `place` is a JSON pointer into the source and `value` the JSON text put there; a field that
    // does not exist yet, such as /speed, is created. With the byte offset 88 the times are read 4
    // bytes too late: they become 1 and then 0, the first number of the places, which is out of
    // order.
    const Case cases[] = {
        {&actor, "/loops/0", "\"run\"", "hero.actor.json: loops[0]: the model has no clip \"run\""},
        {&actor, "/late/0", "\"run\"", "late[0]"},
        {&actor, "/keptBones/0", "\"tail\"", "keptBones[0]"},
        {&actor, "/attachPoints/0/bone", "\"tail\"", "attachPoints[0].bone"},
        {&actor, "/model", "\"none.glb\"", "none.glb"},
        {&actor, "/coarser/0", "7", "coarser"},
        {&actor, "/speed", "1", "speed"},
        {&controller, "/layers/0/entry", "\"run\"", "hero.controller.json: layers[0]: there is no state \"run\""},
        {&controller, "/layers/0/states/0/behaviours", "7", "layers[0].states[0].behaviours"},
        {&controller, "/layers/0/states/0/clip", "\"@hero_run.clip\"", "layers[0].states[0].clip: there is no AnimationClip"},
        {&controller, "/layers/0/states/0/transitions/0/when/0/parameter", "\"sped\"",
         "layers[0].states[0].transitions[0].when[0]: there is no parameter \"sped\""},
        {&model, "/animations/0/channels/0/target/node", "9", "hero.gltf: animations[0].channels[0]: nodes[9]"},
        {&model, "/animations/0/channels/0/sampler", "9", "samplers[9]"},
        {&model, "/animations/0/samplers/0/output", "3", "animations[0].channels[0]"},
        {&model, "/animations/1/samplers/0/input", "4", "animations[1].channels[0]"},
        {&model, "/accessors/3/byteOffset", "88", "keys are out of order"},
        {&model, "/accessors/3/componentType", "5125",
         "hero.gltf: animations[0].channels[0]: a key at"},    // 1.0f as a whole number
    };
    for (const Case& wrong : cases) {
        // Put back after the case, so that the next one meets a single mistake.
        const Json good = *wrong.source;
        (*wrong.source)[Json::json_pointer(wrong.place)] = engine::ParseJson(wrong.value);
        const std::string line = FindMistake();
        EXPECT_THAT(line, HasSubstr(wrong.expected));
        // The message has to fit on one line.
        EXPECT_EQ(line.find('\n'), line.npos) << line;
        *wrong.source = good;
    }
}

}    // namespace
}    // namespace builder
