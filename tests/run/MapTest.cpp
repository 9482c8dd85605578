// Builds tiny maps of one colour each, loads them and checks the picture.

#include <random>
#include <regex>
#include <set>
#include <sstream>

#include "Picture.h"
#include "actors/cutscene/CGCameraFog.h"
#include "actors/screen/CameraSnapshot.h"
#include "actors/screen/UICameraSnapshotV9.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/base/Base64.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Light.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/components/Projector.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/volumes/Volume.h"
#include "engine/object/Scene.h"
#include "engine/physics/Physics.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/timing/WebGLPowerProfile.h"
#include "render/features/environment/BackgroundDome.h"
#include "render/features/environment/SrpMatHeightFog.h"
#include "render/features/water/ProjectorStartup.h"
#include "render/features/water/ReflectionCom.h"
#include "render/features/water/SRPScenePlanarReflections.h"
#include "render/post/VolumeComponents.h"
#include "render/settings/PipelineTypes.h"
#include "render/settings/QevRenderPipelineAsset.h"
#include "render/settings/QualityConfig.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"
#include "scene/RSceneDownloader.h"
#include "scene/RSceneEngine.h"
#include "scene/RSceneLoads.h"
#include "scene/data/RSceneDatas.h"
#include "scene/optimize/ISceneOptimize.h"
#include "script/ScriptModules.h"
#include "support/Rounds.h"
#include "tools/server/ServerProcess.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class MapTest : public GameFixture {
protected:
    static constexpr const char* script = R"(
        local maps = require "map_list"
        function RsceneEngine_GetSceneName(scene) return maps[scene] and maps[scene].name or "" end
        function ExecuteGm(command) assert(loadstring(command))() end)";

    /// The glTF file of a square ground.
    static std::string MakeTile() {
        const float corners[] = {-30, 0, -30, -30, 0, 30, 30, 0, 30, 30, 0, -30, 0, 0, 0, 1, 1, 1, 1, 0};
        const std::uint16_t indices[] = {0, 1, 2, 0, 2, 3};
        std::string bytes(reinterpret_cast<const char*>(corners), sizeof(corners));
        bytes.append(reinterpret_cast<const char*>(indices), sizeof(indices));
        return R"({"asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}],
            "materials": [{"name": "COLOR"}],
            "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "TEXCOORD_0": 1}, "indices": 2, "material": 0}]}],
            "accessors": [{"bufferView": 0, "componentType": 5126, "count": 4, "type": "VEC3"},
                          {"bufferView": 1, "componentType": 5126, "count": 4, "type": "VEC2"},
                          {"bufferView": 2, "componentType": 5123, "count": 6, "type": "SCALAR"}],
            "bufferViews": [{"buffer": 0, "byteLength": 48}, {"buffer": 0, "byteOffset": 48, "byteLength": 32},
                            {"buffer": 0, "byteOffset": 80, "byteLength": 12}],
            "buffers": [{"byteLength": 92, "uri": "data:application/octet-stream;base64,)" +
               ToBase64(bytes) + "\"}]}";
    }
    static std::string MakePicture(std::uint32_t color) {
        builder::Picture picture(4, 4);
        std::fill(picture.pixels.begin(), picture.pixels.end(), color);
        return picture.ToPng();
    }

    /// Starts a game with the maps red, green and blue, numbers 11 to 13. `changes` has other fields for some of
    /// their files.
    void StartWithMaps(const Json& settings = Json::object(), std::map<std::string, std::string> files = {},
                       const std::map<std::string, Json>& changes = {}) {
        const std::pair<const char*, std::uint32_t> colors[] = {{"red", 0xFF0000FF}, {"green", 0xFF00FF00}, {"blue", 0xFFFF0000}};
        int number = 10;
        for (const auto& [color, pixel] : colors) {
            const std::string name = color, textures = "scenes/map/" + name + "/env_textures";
            for (const char* picture : {"surface", "sky", "light"}) {
                const std::uint32_t full = *picture == 'l' ? 0xFFFFFFFF : pixel;
                files["bundles/" + textures + "/" + picture + ".png"] = MakePicture(full);
                files["bundles/" + textures + "_lod1/" + picture + ".png"] = MakePicture(full & 0xFFA0A0A0);
            }
            files["models/" + name + ".gltf"] = Replace(MakeTile(), "COLOR", name);
            files["materials/" + name + ".json"] =
                Json{{"shader", "Scene/Lit"}, {"textures", {{"_MainTex", textures + "/surface.png"}}}}.dump();
            Json map{{"sceneId", ++number},
                     {"air", {{"ambient", "#ffffff"}, {"hasFog", false}}},
                     {"sun", {{"intensity", 0}}},
                     {"skyModel", name},
                     {"skyTexture", textures + "/sky.png"},
                     {"lightmaps", {textures + "/light.png"}},
                     {"objects",
                      {{{"model", name}, {"layer", "Walkable"}, {"hasCollider", true}, {"arrives", "First"}, {"link", "ground"}},
                       {{"model", name}, {"position", {0, -5, 0}}}}}};
            if (const auto change = changes.find(name); change != changes.end()) map.update(change->second);
            files["maps/" + name + "_main.json"] = map.dump();
        }
        Start(script, settings, files);
        ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
        AddCamera();
    }
    static void AddCamera() {
        Scene::Find("GameRoot/UILayer/Loading")->SetActive(false);
        SceneObject& object = SceneObject::Create("Camera");
        object.isKeptAcrossScenes = true;
        object.tag = "MainCamera";
        object.GetTransform().SetPosition({0, 10, 0});
        object.GetTransform().SetEuler({90, 0, 0});
        auto* camera = object.AddComponent<Camera>();
        camera->clearMode = CameraClear::Color;
        camera->background = {0, 0, 0, 1};
    }
    void Restart() {
        const Ref<GameRoot> root = GameRoot::Instance();
        root->Restart();
        EXPECT_EQ(ReadServiceTotals(), ServiceTotals());
        ASSERT_TRUE(RunUntil([&] { return !root && GameRoot::HasStarted(); }));
        DestroyNow(Scene::Find("Camera"));
        AddCamera();
    }

    /// The map in the middle of the picture: "red", or "small red" while it still has its small textures.
    static std::string See() {
        const std::vector<Color32> pixels = Screen::ReadPixels();
        const Color32 pixel = pixels[static_cast<std::size_t>((Screen::GetHeight() / 2 + 0.5f) * Screen::GetWidth())];
        const std::array parts{pixel.r, pixel.g, pixel.b};
        std::string text;
        for (int i = 0; i < 3; ++i)
            if (parts[i] > 50) text += std::string(parts[i] > 200 ? "" : "small ") + std::array{"red", "green", "blue"}[i];
        return text;
    }
    /// Runs until the condition holds. Returns what `See` has given in the meantime and at the end, without repetitions.
    std::vector<std::string> WatchUntil(const std::function<bool()>& condition) {
        std::vector<std::string> seen;
        const auto look = [&] {
            if (std::string now = See(); seen.empty() || seen.back() != now) seen.push_back(std::move(now));
        };
        EXPECT_TRUE(RunUntil([&] {
            look();
            return condition();
        }));
        RunFrames(1);
        look();
        return seen;
    }

    /// Loads a map. The callback adds its name to `shown`, with "no" before it if the load has failed.
    void Load(const std::string& color) {
        RSceneLoads::LoadScene(color + "_main", [this, color](bool ok) { shown.push_back(ok ? color : "no " + color); });
    }
    /// The requested files of maps since the last call, without their versions.
    std::vector<std::string> TakeMapRequests() {
        std::vector<std::string> files;
        for (const std::string& path : TakeRequests())
            if (path.starts_with("/scenes/map/") || path.starts_with("/lzmas/"))
                files.push_back(path.substr(1, path.rfind('_') - 1));
        return files;
    }
    /// Sorts draws that follow each other: the order of meshes with the same material depends on their ids.
    static std::string SortDraws(const std::string& trace) {
        std::istringstream lines(trace);
        std::multiset<std::string> draws;
        std::string sorted;
        for (std::string line; std::getline(lines, line);) {
            if (line.find(" draw ") != std::string::npos) {
                draws.insert(line + "\n");
                continue;
            }
            for (const std::string& draw : std::exchange(draws, {})) sorted += draw;
            sorted += line + "\n";
        }
        return sorted;
    }

    std::vector<std::string> shown;
};

TEST_F(MapTest, TheOldMapShowsUntilTheNewOneCan) {
    StartWithMaps();
    Load("red");
    ASSERT_TRUE(RunUntil([&] { return !shown.empty(); }));
    EXPECT_TRUE(Physics::Raycast({{3, 5, 3}, {0, -1, 0}})) << "the ground has its collider at once";
    EXPECT_EQ(WatchUntil([] { return See() == "red"; }).back(), "red");
    const std::vector<std::string> requests = TakeMapRequests();
    const auto when = [&](const std::string& file) {
        return std::find(requests.begin(), requests.end(), file) - requests.begin();
    };
    EXPECT_LT(when("scenes/map/red/env_textures_lod1"), when("scenes/map/red/env_textures")) << "the small ones come first";
    EXPECT_LT(when("scenes/map/red/env_textures"), static_cast<int>(requests.size()));

    Load("blue");
    EXPECT_THAT(WatchUntil([] { return See() == "blue"; }), ElementsAre("red", "small blue", "blue"))
        << "there is always a map to see";

    // Several requests at once, two of them for the same map.
    shown.clear();
    Load("red");
    Load("green");
    Load("green");
    const std::vector<std::string> seen = WatchUntil([&] { return shown.size() == 3 && See() == "green"; });
    EXPECT_THAT(shown, ElementsAre("red", "green", "green"));
    EXPECT_THAT(seen, testing::Each(testing::Not(IsEmpty())));

    // A callback asks for the next map.
    TakeRequests();
    shown.clear();
    RSceneLoads::LoadScene("red_main", [&](bool) {
        Load("blue");
        Load("red");
    });
    EXPECT_THAT(WatchUntil([&] { return shown.size() == 2 && See() == "red"; }), testing::Each(testing::Not(IsEmpty())));
    EXPECT_THAT(TakeMapRequests(), IsEmpty()) << "all files were already loaded";
    EXPECT_EQ(RSceneEngine::GetLinkTransform("ground")->GetParent()->name, "Main(red_main)");
    EXPECT_TRUE(RSceneEngine::GetLinkTransform("ground")->GetComponent<MeshRenderer>()->renderingLayers &
                UICameraSnapshotV9::pictureLayer)
        << "so snapshots of the world show it";
}

TEST_F(MapTest, AMapThatNeverComesLeavesThePlayerWhereHeIs) {
    StartWithMaps();
    RSceneEngine::SetUnloadUnusedAssetsTime(std::numeric_limits<int>::max());
    AllowException("the callback fails");
    RSceneLoads::LoadScene("red_main", [](bool) { throw std::runtime_error("the callback fails"); });
    Load("nowhere");
    ASSERT_TRUE(RunUntil([&] { return !shown.empty(); }));
    EXPECT_THAT(shown, ElementsAre("no nowhere"));
    EXPECT_EQ(WatchUntil([] { return See() == "red"; }).back(), "red");
    Load("blue");
    EXPECT_EQ(WatchUntil([] { return See() == "blue"; }).back(), "blue");
}

/// Messages that follow the server's order to change the scene are held back until the scene's files are loaded.
TEST_F(MapTest, MessagesWaitForTheFilesOfTheSceneTheySpeakOf) {
    ServerProcess server;
    StartWithMaps();
    Load("red");
    ASSERT_TRUE(RunUntil([&] { return !shown.empty(); }));
    const std::string blue = FindDownload("/lzmas/blue_main"), green = FindDownload("/lzmas/green_main");
    SetAnswers({{blue, ""}, {green, ""}});
    AllowException("attempt to index");
    GameRoot::Instance()->ExecuteGm(Format(R"(
        heard = {{}}
        RSceneEngine.SetGetSceneNameAction(function(scene) return require "map_list"[scene].name end)
        client = WebGLSocketNetClient.CreateNetClient()
        WebGLSocketNetClient.ListenMessage(client, function(bytes)
            heard[#heard + 1] = struct.unpack("<H", bytes)
            print_log("heard " .. table.concat(heard, " "))
        end)
        client:Connect("127.0.0.1", {0}, false, function()
            client:StartReceive()
            client:SendMsg(struct.pack("<HHHc0", 1001, 0, 3, "Ann"))
            client:SendMsg(struct.pack("<HHi", 1005, 0, 13))
            client:SendMsg(struct.pack("<HHI", 1003, 0, 5))
            for _, scene in ipairs {99, 12} do
                client:SendMsg(struct.pack("<HHi", 1005, 0, scene))
                client:SendMsg(struct.pack("<HHI", 1003, 0, 5))
            end
        end))",
                                           server.gamePort));
    ASSERT_TRUE(RunUntil([&] { return log.Count("heard 1101") > 0; }));
    TakeRequests();
    ASSERT_TRUE(RunUntil([&] { return !TakeMapRequests().empty(); })) << "the order starts the download";
    RunFrames(10);
    EXPECT_EQ(log.Count("heard 1101 1"), 0);
    SetAnswers({{green, ""}});
    // The scripts throw an error for scene 99, and the file of the last scene can't be downloaded. The messages still arrive.
    ASSERT_TRUE(RunUntil([&] { return log.Count("heard 1101 1100 1103 1100 1103 1100 1103") > 0; }));
    shown.clear();
    Load("blue");
    EXPECT_TRUE(RunUntil([&] { return !shown.empty(); }, 5))
        << "its first files were downloaded before the scripts got the message";
}

/// Changes maps ten times with little free memory, and compares the resources after each round. Then restarts during a change.
TEST_F(MapTest, NothingIsLeftOfMapsThatHaveGone) {
    WebGLMemory::measure = [] { return MemoryUse{.reserved = std::size_t{10000} << 20, .inUse = std::size_t{10000} << 20}; };
    StartWithMaps();
    const auto goRound = [&] {
        for (const char* color : {"red", "green", "blue"}) {
            shown.clear();
            Load(color);
            ASSERT_TRUE(RunUntil([&] { return !shown.empty(); }));
            RunFrames(30);
        }
    };
    std::optional<Holdings> first;
    for (int round = 1; round <= 10; ++round) {
        goRound();
        // Assets that are only kept for some time can now be freed; after the first round, also those of the start.
        Clock::Advance(round == 1 ? 600 : 60);
        RunFrames(50);
        if (!first) first = Holdings::Count();
        ASSERT_EQ(Holdings::Count(), *first) << "after round " << round;
    }
    Load("red");
    Restart();
    EXPECT_FALSE(Scene::FindRoot("Main(blue_main)"));
    goRound();
    RunFrames(1);
    EXPECT_EQ(See(), "blue");
    WebGLMemory::measure = MemoryUse::Read;
}

/// A script that changes the static properties of all classes, and calls their static functions "Set...".
std::string ChangeAllSettings(int seed) {
    using Kind = ScriptMember::Kind;
    std::string script = Format(R"(
        math.randomseed({0})
        local function Pick(old)
            if type(old) == "number" then return old + math.random(4) end
            if type(old) == "boolean" then return not old end
            if type(old) == "table" and old.r then return Color(1, 0, 1, 1) end
            return old
        end
        local function Change(class, name) class[name] = Pick(class[name]) end
        local function Call(set) if not pcall(set, true) then pcall(set, math.random(4)) end end
    )",
                                seed);
    for (const ScriptModule& module : ScriptModules())
        for (const ScriptEntry& entry : ClassesOf(module)) {
            if (!entry.type) continue;    // an enumeration
            const std::string path = (module.path.empty() ? "" : std::string(module.path) + ".") + std::string(entry.name);
            for (const ScriptMember& member : entry.type->members) {
                if (member.kind == Kind::StaticSetter) script += Format("Change({0}, '{1}')\n", path, member.name);
                if (member.kind == Kind::Static && member.name.starts_with("Set"))
                    script += Format("Call({0}.{1})\n", path, member.name);
            }
        }
    return script;
}

/// The first map must be drawn as in a new process.
TEST_F(MapTest, NoSettingOfTheOldScriptsChangesTheFirstMapAfterARestart) {
    quality = SampleQuality::AsItIs;
    StartWithMaps();
    const auto trace = [&] {
        GameRoot::Instance()->ExecuteGm("QualityConfig.QualityLevel = 0");
        shown.clear();
        Load("red");
        EXPECT_TRUE(RunUntil([&] { return !shown.empty(); }));
        EXPECT_TRUE(Settle());
        std::string text;
        RenderTrace::WriteTo(&text);
        RunFrames(1);
        RenderTrace::Close();
        return SortDraws(std::regex_replace(text, std::regex("frame .*|global _Time .*"), ""));
    };
    const std::string fresh = trace();
    for (int restart = 1; restart <= Rounds(1); ++restart) {
        GameRoot::Instance()->ExecuteGm(ChangeAllSettings(restart));
        RunFrames(3);
        Restart();
        ASSERT_EQ(trace(), fresh) << "restart " << restart;
    }
}

/// Whole scenes: "cove" with a red square, like the map "red", and "sign" with a single empty object.
class WholeSceneRunTest : public MapTest {
protected:
    static std::map<std::string, std::string> WholeScenes() {
        const std::string textures = "$asset:scenes/map/red/env_textures", bundle = "bundles/scenes/map/cove_main/";
        const Json square = {{"name", "Square"},
                             {"components", {{{"type", "MeshFilter"}}, {{"type", "MeshRenderer"}, {"lightmap", 0}}}}};
        const Json main = {
            {"name", "Main"},
            {"components",
             {{{"type", "MaterialAttach"}},
              {{"type", "SceneOptimize"},
               {"cullingDisTypes", {"Cull30", "Cull30"}},
               {"meshSizeTypes", {0}},
               {"meshIds", {1}},
               {"materialIds", {"$material:red"}},
               {"skyboxData",
                {{"backgroundDome", "Sky"},
                 {"meshGuidStrId", "$asset:scenes/map/cove/scenemeshs/base/sky.asset"},
                 {"textureGuidStrId", textures + "/sky.png"},
                 {"textureGuidStrIdLod", textures + "_lod1/sky.png"}}},
               {"lightmapGuidStrIds", {textures + "/light.png"}},
               {"lightmapGuidStrIdsLod", {textures + "_lod1/light.png"}}}}},
            {"children",
             {{{"name", "Models"}, {"children", {square}}},
              {{"name", "Sky"}, {"components", {{{"type", "BackgroundDome"}, {"Shader", "@shaders:dome.shader"}}}}}}}};
        const Json light = {{"ambient", "#ffffff"}, {"reflectionIntensity", 0.9}, {"lightmaps", {nullptr}}};
        return {{bundle + "cove_main.scene.json", Json{{"objects", {main}}, {"renderSettings", light}}.dump()},
                {"bundles/scenes/map/cove/scenemeshs/base/0_1.asset.json", R"({"type": "Mesh", "geometry": "$file:square.bin"})"},
                {"bundles/scenes/map/cove/scenemeshs/base/square.bin", Mesh::Plane()->Encode()},
                {"bundles/scenes/map/cove/scenemeshs/base/sky.asset.json", R"({"type": "Mesh", "geometry": "$file:sky.bin"})"},
                {"bundles/scenes/map/cove/scenemeshs/base/sky.bin", Mesh::Sphere()->Encode()},
                {"bundles/scenes/sign/sign.scene.json", R"({"objects": [{"name": "Sign"}]})"}};
    }
    /// Loads "sign" or "map/cove_main". The log then has "came" with its name.
    static void LoadWhole(const char* name, const char* mode = "Single") {
        GameRoot::Instance()->ExecuteGm(Format(R"(SceneLoads.LoadScene("scenes/{0}", ("{0}"):match("[^/]+$"),
            Engine.Scenes.LoadMode.{1}, function(ok) print_log("came {0}", ok) end))",
                                               name, mode));
    }
    /// Loads the meshes and textures of "cove", and adds the result to `shown`.
    void ShowCove() {
        auto* scene = Scene::Find("Main/Models")->GetComponentInParents<ISceneOptimize>(true);
        scene->SetCenterPoint(&Scene::Find("Camera")->GetTransform());
        scene->StartLoadEngineAssets("scenes/map/cove_main", [this](bool ok) { shown.push_back(ok ? "cove" : "no cove"); });
    }
};

TEST_F(WholeSceneRunTest, ScenesOfTheirOwnComeFromTheirBundlesWithAllThatTheyShow) {
    StartWithMaps(Json::object(), WholeScenes());
    LoadWhole("sign");
    LoadWhole("map/cove_main");
    LoadWhole("sign", "Additive");
    ASSERT_TRUE(RunUntil([&] { return log.Count("came") == 3; }));
    EXPECT_EQ(log.Count("true"), 3);

    HoldAnswers({"env_textures"});
    ShowCove();
    RunFrames(20);
    EXPECT_EQ(See(), "") << "nothing shows without its textures";
    HoldAnswers({});
    EXPECT_EQ(WatchUntil([] { return See() == "red"; }), (std::vector<std::string>{"", "small red", "red"}));
    EXPECT_THAT(shown, ElementsAre("cove"));

    // Another scene replaces it, and then it is loaded again.
    LoadWhole("sign");
    ASSERT_TRUE(RunUntil([&] { return log.Count("came") == 4; }));
    EXPECT_FALSE(Scene::Find("Main"));
    LoadWhole("map/cove_main");
    ASSERT_TRUE(RunUntil([&] { return log.Count("came") == 5; }));
    ShowCove();
    EXPECT_EQ(WatchUntil([] { return See() == "red"; }).back(), "red");

    // A streamed map replaces the scene, too.
    shown.clear();
    Load("blue");
    EXPECT_EQ(WatchUntil([] { return See() == "blue"; }).back(), "blue");
    EXPECT_THAT(shown, ElementsAre("blue"));
    EXPECT_FALSE(Scene::Find("Main/Models/Square"));

    // A scene that comes while a map waits for its textures ends that load, and the next one works.
    HoldAnswers({"green/env_textures"});
    RSceneEngine::GetOrCreateSceneDownloader("green_main")->DownloadScene("green_main", [](bool) {});
    ASSERT_TRUE(RunUntil([] { return RSceneDatas::TryGetSceneData("green_main") != nullptr; }));
    std::optional<bool> isShown;
    RSceneEngine::InitializeScene("green_main", RSceneDatas::TryGetSceneData("green_main"), [&](bool ok) { isShown = ok; });
    LoadWhole("sign");
    ASSERT_TRUE(RunUntil([&] { return isShown.has_value(); }));
    EXPECT_FALSE(*isShown);
    EXPECT_EQ(See(), "");
    HoldAnswers({});
    Load("green");
    EXPECT_EQ(WatchUntil([] { return See() == "green"; }).back(), "green");

    // Restart during the loads, after some frames.
    for (int frames = 0; frames < 4; ++frames) {
        LoadWhole("map/cove_main");
        LoadWhole("sign");
        LoadWhole("sign", "Additive");
        RunFrames(frames);
        const Ref<GameRoot> root = GameRoot::Instance();
        const int came = log.Count("came");
        MainThread::Post([&] { root->Restart(); });
        RunFrames(1);
        EXPECT_EQ(ReadServiceTotals(), ServiceTotals()) << frames;
        if (frames == 0) {
            EXPECT_FALSE(Scene::Find("Main")) << "it was still being loaded";
        }
        ASSERT_TRUE(RunUntil([&] { return !root && GameRoot::HasStarted(); }));
        EXPECT_EQ(log.Count("came"), came);
    }
}

/// Each place must look as after a fresh start, wherever the player comes from.
TEST_F(WholeSceneRunTest, EachPlaceLooksTheSameAfterAnyJourney) {
    const Json mist = {{"color", "#ffff00"}, {"density", 1}, {"heightEnd", 20}, {"depthEnd", 30}};
    const Json post = {
        {"name", "Post"},
        {"components",
         {{{"type", "MeshFilter"}, {"mesh", "@cube.asset"}}, {{"type", "MeshRenderer"}, {"materials", {"$surface:red"}}}}}};
    std::map<std::string, std::string> files = WholeScenes();
    files["bundles/effects/post/cube.asset.json"] = R"({"type": "Mesh", "geometry": "$file:cube.bin"})";
    files["bundles/effects/post/cube.bin"] = Mesh::Cube()->Encode();
    files["bundles/effects/post/post.template.json"] = post.dump();
    const Json sign = {{"name", "Sign"}, {"children", {{{"template", "@effects/post:post.template"}, {"position", {0, 9, 4}}}}}};
    files["bundles/scenes/sign/sign.scene.json"] = Json{{"objects", {sign}}}.dump();
    StartWithMaps(Json::object(), files,
                  {{"red",
                    {{"skyModel", "sky"},
                     {"air", {{"gradient", {"#ff8080", "#80ff80", "#8080ff"}}, {"fog", "#ffff80"}, {"fogStart", 5}}},
                     {"heightFog", {mist}},
                     {"effects", {{{"asset", "effects/post/post.template"}, {"position", {0, 9, 4}}}}}}},
                   {"blue", {{"skyModel", "sky"}}}});

    const std::array places = {"red", "blue", "cove", "sign"};
    const auto look = [&](int place) {
        Camera& camera = *Scene::Find("Camera")->GetComponent<Camera>();
        camera.clearMode = CameraClear::Sky;
        camera.GetTransform().SetEuler({20, 0, 0});
        RSceneEngine::SetFocusTransform(&camera.owner);
        shown.clear();
        log.Clear();
        const std::string name = places[place];
        if (name == "sign" || name == "cove") {
            LoadWhole(name == "sign" ? "sign" : "map/cove_main");
            EXPECT_TRUE(RunUntil([&] { return log.Count("came") == 1; }));
            if (name == "cove") ShowCove();
        } else {
            Load(name);
        }
        EXPECT_TRUE(RunUntil([&] { return name == "sign" || !shown.empty(); }));
        EXPECT_TRUE(Settle());
        return Screen::ReadPixels();
    };
    std::vector<std::vector<Color32>> fresh;
    for (int place = 0; place < std::ssize(places); ++place) {
        if (place > 0) Restart();
        fresh.push_back(look(place));
    }

    std::vector<int> journey = {0, 1, 0, 2, 0, 3, 1, 2, 1, 3, 2, 3, 0};    // from each place to each other one
    if (IsLongRun()) {
        std::mt19937 random(1);
        journey.resize(Rounds(10));
        for (int& place : journey) place = random() % places.size();
    }
    std::string way;
    for (const int place : journey) {
        way += std::string(" ") + places[place];
        ASSERT_TRUE(look(place) == fresh[place]) << "after" << way;

        // A cutscene with its own sky and fog.
        SceneObject& cutscene = SceneObject::Create("Cutscene");
        cutscene.SetActive(false);
        auto& dome = *cutscene.AddComponent<BackgroundDome>();
        dome.shader = Shader::Find("Scene/Dome");
        dome.texture = Texture::White();
        dome.ChangeMesh(Mesh::Sphere());
        cutscene.SetActive(true);
        dome.ChangeSceneAtmosphere({1, 0, 1, 1}, 0, 10, false);
        RunFrames(1);
        EXPECT_FALSE(Screen::ReadPixels() == fresh[place]);
        Destroy(&cutscene);
        RunFrames(2);
        ASSERT_TRUE(Screen::ReadPixels() == fresh[place]) << "after a cutscene in" << way;
    }
}

/// Two maps with a pond and some boxes, and all that can be switched on in them.
class AnyCourseTest : public MapTest {
protected:
    enum Part { Mist, Glow, Reflections, Mirror, Lamp, Pattern, Portrait, Cutscene, Window, partCount };
    static constexpr const char* partNames[] = {"mist",    "glow",     "reflections", "mirror", "lamp",
                                                "pattern", "portrait", "cutscene",    "window"};
    static constexpr const char* maps[] = {"red", "blue"};
    static constexpr int levels = 4;
    static constexpr int cutsceneFogStart = 9;    // also that of the blue map, which must keep it when the cutscene ends

    struct State {
        bool IsOn(Part part) const { return std::ranges::find(parts, part) != parts.end(); }

        int map = 0, level = 0;
        std::vector<Part> parts;    // that are switched on, in this order: it is also the order in which they are drawn
    };
    /// What is drawn on the screen and in the portrait, and each step of it.
    struct Look {
        std::vector<Color32> screen, portrait;
        std::string trace;
    };

    void Begin() {
        quality = SampleQuality::AsItIs;
        const auto describe = [](int fogStart) {
            return Json{{"air", {{"ambient", "#808080"}, {"fog", "#ffff80"}, {"fogStart", fogStart}, {"fogEnd", 60}}},
                        {"skyModel", "sky"}};
        };
        StartWithMaps(Json::object(), {}, {{"red", describe(5)}, {"blue", describe(cutsceneFogStart)}});
    }
    static Ref<Material> Paint(Color color) {
        Ref<Material> material = Material::Create(Shader::Find("Scene/Lit"));
        material->properties.SetColor("_Color", color);
        return material;
    }
    static SceneObject& Add(const std::string& name, const Ref<SceneObject>& parent, Vector3 position = {}, Vector3 angles = {}) {
        SceneObject& object = SceneObject::Create(name, parent.Get());
        object.GetTransform().SetLocalPosition(position);
        object.GetTransform().SetEuler(angles);
        return object;
    }
    static MeshRenderer& AddThing(const Ref<SceneObject>& parent, const Ref<Mesh>& mesh, const Ref<Material>& material,
                                  Vector3 position, Vector3 size = Vector3(1)) {
        SceneObject& thing = Add("Thing", parent, position);
        thing.GetTransform().SetLocalScale(size);
        thing.AddComponent<MeshFilter>()->mesh = mesh;
        MeshRenderer& renderer = *thing.AddComponent<MeshRenderer>();
        renderer.SetMaterial(material);
        return renderer;
    }
    void AddBox(Color color, Vector3 position, Vector3 size) {
        AddThing(stage, Mesh::Cube(), Paint(color), position, size).renderingLayers |=
            static_cast<std::uint32_t>(RenderingLayerMask::Reflection | RenderingLayerMask::ShadowCaster);
    }
    Camera& AddView(Part part, Vector3 angles) {
        SceneObject& object = Add("Eye", parts[part], {0, 6, -14}, angles);
        object.tag = "MainCamera";
        return *object.AddComponent<Camera>();
    }

    /// Builds the scene on the first map, with everything switched off.
    void BuildStage() {
        camera = Scene::Find("Camera")->GetComponent<Camera>();
        camera->clearMode = CameraClear::Sky;
        camera->GetTransform().SetPosition({0, 5, -12});
        camera->GetTransform().SetEuler({20, 0, 0});
        camera->owner.AddComponent<CameraSnapshot>();
        stage = &SceneObject::Create("Stage");
        stage->isKeptAcrossScenes = true;
        AddBox({0.9f, 0.6f, 0.3f, 1}, {-3, 2, 1}, {2, 4, 2});
        AddBox({0.4f, 0.8f, 0.7f, 1}, {2, 3, 4}, {1, 6, 1});
        for (int part = 0; part < partCount; ++part) {
            parts[part] = &Add(partNames[part], stage);
            parts[part]->SetActive(false);
        }
        AddAirAndLight();
        AddReflections();
        AddViews();
        state = {};
        Travel(0);
        SetLevel(0);
    }
    void AddAirAndLight() {
        auto& mist = *parts[Mist]->AddComponent<SrpMatHeightFog>();
        mist.heightStart = 0, mist.heightEnd = 4, mist.depthStart = 5, mist.depthEnd = 20;
        Add("Lamp", parts[Lamp], {-1, 2, 0}).AddComponent<Light>()->type = LightType::Point;
        const auto bloom = std::make_shared<Bloom>();
        glow->components = {bloom};
        for (auto* parameter : {&bloom->threshold, &bloom->intensity}) parameter->overrideState = true;
        bloom->threshold.Set(0.2f), bloom->intensity.Set(2);

        SceneObject& slide = Add("Slide", parts[Pattern], {0, 9, 0}, {90, 0, 0});
        Projector& projector = *slide.AddComponent<Projector>();
        projector.isOrthographic = true;
        projector.material = Material::Create(Shader::Find("Effect/LightPattern"));
        projector.material->properties.SetColor("_Color", {0, 0.2f, 0.3f, 1});
        slide.AddComponent<ProjectorStartup>()->frames = {Texture::White()};
    }
    void AddReflections() {
        MeshRenderer& pond = AddThing(stage, Mesh::Plane(), Material::Create(Shader::Create(pondShader)), {0, 0.3f, 0});
        auto& reflections = *parts[Reflections]->AddComponent<SRPScenePlanarReflections>();
        reflections.planars = {&pond.owner};
        reflections.isRealtimeSkyReflection = true;    // otherwise it keeps the first sky
        const Vector3 place{4, 3, 5};
        AddThing(parts[Mirror], Mesh::Quad(), Material::Create(Shader::Find("Scene/MirrorSurface")), place, {4, 4, 1});
        Add("Face", parts[Mirror], place, {-90, 0, 0}).AddComponent<ReflectionCom>()->m_reflectionLayers = {1};
    }
    void AddViews() {
        AddView(Portrait, {15, 10, 0}).target = picture = RenderTexture::Create({.width = 40, .height = 50, .depthBits = 24});
        SceneObject& cutscene = AddView(Cutscene, {22, 0, 0}).owner;
        auto& fog = *cutscene.AddComponent<CGCameraFog>();
        fog.color = {1, 0, 1, 1}, fog.start = cutsceneFogStart, fog.end = 30;
        auto& dome = *cutscene.AddComponent<BackgroundDome>();
        dome.shader = Shader::Find("Scene/Dome");
        dome.texture = Texture::White();
        dome.ChangeMesh(Mesh::Sphere());
    }

    void Travel(int map) {
        shown.clear();
        Load(maps[state.map = map]);
        EXPECT_TRUE(RunUntil([&] { return !shown.empty(); }));
    }
    void SetLevel(int level) { QualityConfig::SetQualityLevel(state.level = level); }
    void Switch(Part part, bool isOn) {
        if (state.IsOn(part) == isOn) return;
        if (isOn)
            state.parts.push_back(part);
        else
            std::erase(state.parts, part);
        if (part == Glow) {
            camera->owner.GetOrAddComponent<Volume>()->profile = isOn ? glow : nullptr;
        } else if (part == Window) {
            Scene::Find("GameRoot/UILayer/SnapShotBackground")->SetActive(isOn);
            auto& snapshot = *camera->owner.GetComponent<CameraSnapshot>();
            isOn ? snapshot.SnapShot() : snapshot.DelSnapShotImg();
        } else {
            if (part == Cutscene) camera->SetEnabled(!isOn);
            parts[part]->SetActive(isOn);
        }
    }
    /// The cutscene covers the world, and the window shows a picture of it. So they come last, and not together.
    void CloseViews() {
        Switch(Window, false);
        Switch(Cutscene, false);
        RunFrames(2);
    }

    Look TakeLook() {
        EXPECT_TRUE(Settle());
        auto* const pipeline = As<QevRenderPipelineAsset>(RenderPipelineAsset::GetActive().Get());
        pipeline->enableLimitFrameRate = false;    // draws the glow in each frame
        Look look;
        RenderTrace::WriteTo(&look.trace);
        RunFrames(1);
        RenderTrace::Close();
        look.trace = SortDraws(std::regex_replace(look.trace, std::regex("frame .*|global _Time .*"), ""));
        look.screen = Screen::ReadPixels();
        if (state.IsOn(Portrait)) look.portrait = Device::Get().ReadPixels(picture->GetGpu());
        return look;
    }

    /// Shows nothing but what the textures of the water contain.
    static constexpr const char* pondShader = R"({"name": "Pond", "queue": 2600}
---
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
uniform sampler2D _WaterRefelctionTexture, _SkyReflectionTexture, _GrabTexture;
void main() {
    vec2 at = (gl_FragCoord.xy - _PictureCorner.xy) / _ScreenParams.xy;
    fragmentColor = vec4(0.4 * texture(_WaterRefelctionTexture, at).rgb + 0.3 * texture(_SkyReflectionTexture, at).rgb +
                         0.3 * texture(_GrabTexture, at).rgb, 1.0);
}
#endif
)";

    State state;
    Ref<Camera> camera;
    Ref<SceneObject> stage;
    std::array<Ref<SceneObject>, partCount> parts;
    Ref<RenderTexture> picture;
    const Ref<VolumeProfile> glow = MakeAsset<VolumeProfile>();
};

/// After any changes, the picture and the way in which it is drawn must be those of a fresh start.
TEST_F(AnyCourseTest, GivesThePictureOfAFreshStart) {
    Begin();
    BuildStage();
    const int courses = Rounds(3);
    for (int course = 1; course <= courses; ++course) {
        std::mt19937 random(3 * course);    // of the first courses, these have found the most faults
        const auto below = [&](int end) { return static_cast<int>(random() % static_cast<unsigned>(end)); };
        std::string way = Format("Course {0}:", course);
        for (int step = 0; step < 12; ++step) {
            const int change = below(partCount + 4);
            if (change < partCount) {
                const auto part = static_cast<Part>(change);
                if (part == Window && state.IsOn(Cutscene)) Switch(Cutscene, false);
                if (part == Cutscene && state.IsOn(Window)) Switch(Window, false);
                Switch(part, !state.IsOn(part));
                way += Format(" {0}{1},", state.IsOn(part) ? "" : "no ", partNames[part]);
            } else if (change < partCount + 2) {
                Travel(below(2));
                way += Format(" {0},", maps[state.map]);
            } else {
                SetLevel(below(levels));
                way += Format(" level {0},", state.level);
            }
            RunFrames(below(4));
        }
        const State last = state;
        way += Format("\nnow {0}, level {1}", maps[last.map], last.level);
        for (const Part part : last.parts) way += Format(", {0}", partNames[part]);
        SCOPED_TRACE(way);
        const auto finish = [&] {
            for (const Part part : {Cutscene, Window}) Switch(part, last.IsOn(part));
            RunFrames(3);
            return TakeLook();
        };
        CloseViews();
        const Look after = finish();

        DestroyNow(stage);
        Restart();
        BuildStage();
        if (last.map != 0) Travel(last.map);
        SetLevel(last.level);
        for (const Part part : last.parts)
            if (part != Cutscene && part != Window) Switch(part, true);
        RunFrames(2);
        const Look fresh = finish();
        EXPECT_TRUE(after.screen == fresh.screen);
        EXPECT_TRUE(after.portrait == fresh.portrait);
        ASSERT_EQ(after.trace, fresh.trace);
    }
}

TEST_F(MapTest, TheSwitchesOfThePowerProfileHideAndShowTheMap) {
    StartWithMaps();
    Load("red");
    EXPECT_TRUE(RunUntil([] { return See() == "red"; }));
    WebGLPowerProfile& power = WebGLProfiles::GetProfile<WebGLPowerProfile>();
    const std::pair<void (WebGLPowerProfile::*)(), const char*> switches[] = {
        {&WebGLPowerProfile::OnClickSceneVisibilityBtn, ""},
        {&WebGLPowerProfile::OnClickOverrideMaterialBtn, "small redsmall greensmall blue"}};
    for (const auto& [click, changed] : switches) {
        (power.*click)();
        RunFrames(1);
        EXPECT_EQ(See(), changed);
        (power.*click)();
        RunFrames(1);
        EXPECT_EQ(See(), "red");
    }
    EXPECT_EQ(log.Count("There is no"), 0);
}

}    // namespace
}    // namespace client
