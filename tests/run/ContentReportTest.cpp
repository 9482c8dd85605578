#include "engine/base/Base64.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "profiling/WebGLProfiles.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"

namespace client {
namespace {

using testing::Contains;
using testing::Pair;

/// The cells of a report, by the name of the row and the column.
using Table = std::map<std::string, std::map<std::string, std::string>>;

/// Runs the sample with an expensive effect, two of whose materials have the same place in the drawing order.
class ContentReportTest : public GameFixture {
protected:
    void Begin() {
        const auto part = [](const char* name) {
            return Json{{"name", name},
                        {"components",
                         {{{"type", "ParticleSystem"}, {"maxParticles", 5}, {"life", {0.1, 0.1}}},
                          {{"type", "ParticleSystemRenderer"}, {"mesh", "@hail_trunk.mesh"}, {"drawsMeshes", true}}}}};
        };
        const Json storm = {{"name", "Storm"},
                            {"components",
                             {{{"type", "SRPEffect"}},
                              {{"type", "MaterialAttach"},
                               {"renderers",
                                {{{"renderer", "Rain"}, {"materialId", "$material:smoke"}},
                                 {{"renderer", "Hail"}, {"materialId", "$material:flame"}}}}}}},
                            {"children", {part("Rain"), part("Hail")}}};
        Start(R"(
            local camera = Engine.SceneObject("Camera"):AddComponent("Camera")
            camera.sceneObject.tag = "MainCamera"
            made, count = {}, 0
            function Make(bundle, name, priority)
                SceneObjects.Create(bundle, name .. ".template", true, function(id, object)
                    count = count + 1
                    made[count] = id
                    object.transform.position = Vector3(0, 0, 12)
                    local figure = object:GetComponent("ActorRender")
                    if figure then figure:SetUseMeshLODLevel(0) end
                end, LoadPriority[priority])
            end
            function ReleaseAll()
                for _, id in ipairs(made) do SceneObjects.Release(id) end
                made, count = {}, 0
            end
            function Collectgarbage(option) return collectgarbage(option) end
            function ExecuteGm(command) assert(loadstring(command))() end)",
              {{"useProfile", true}, {"reportUrl", ServerUrl() + "/profile/report"}},
              // Without further packs, bundles are only downloaded when they are needed.
              {{"game.json", R"({"packs": {"initres": ["misc/bundle", "misc/material", "shaders", "uis/screens"]}})"},
               {"bundles/actors/villager/giant.actor.json", R"({"movesLike": "villager"})"},
               {"bundles/actors/villager/giant.gltf", MakeHeavyModel()},
               {"bundles/effects/storm/storm.template.json", storm.dump()},
               {"bundles/effects/storm/hail.gltf", ReadFile(Path(SOURCE_DIR) / "sample/models/trunk.gltf").value()}});
        ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    }
    /// The villager's model, with each triangle twenty times.
    static std::string MakeHeavyModel() {
        constexpr int unsigned16 = 5123;
        Json model = Json::parse(ReadFile(Path(SOURCE_DIR) / "sample/bundles/actors/villager/villager.gltf").value());
        Json& part = model["meshes"][0]["primitives"][0];
        const int corners = model["accessors"][part["attributes"]["POSITION"].get<int>()]["count"].get<int>();
        std::vector<std::uint16_t> indices;
        for (int i = 0; i < 20 * corners; ++i) indices.push_back(static_cast<std::uint16_t>(i % corners));
        const std::string bytes(reinterpret_cast<const char*>(indices.data()), indices.size() * sizeof(indices[0]));
        part["indices"] = model["accessors"].size();
        model["accessors"].push_back({{"bufferView", model["bufferViews"].size()},
                                      {"componentType", unsigned16},
                                      {"count", indices.size()},
                                      {"type", "SCALAR"}});
        model["bufferViews"].push_back({{"buffer", model["buffers"].size()}, {"byteLength", bytes.size()}});
        model["buffers"].push_back(
            {{"byteLength", bytes.size()}, {"uri", "data:application/octet-stream;base64," + ToBase64(bytes)}});
        return model.dump();
    }
    static void Tell(const std::string& script) { GameRoot::Instance()->ExecuteGm(script); }

    /// Stops the profile and returns the table that it sends to the server. Keeps the other requests in `others`.
    Table Report(WebGLProfileType type, const std::string& file, const std::string& nameColumn) {
        bool isAnswered = false;
        WebGLProfiles::GetProfile(type).Stop([&](bool isSucc, const std::string&) { isAnswered = isSucc; });
        EXPECT_TRUE(RunUntil([&] { return isAnswered; }));
        std::string text;
        for (const std::string& request : TakeRequests()) {
            if (request.find("_" + file + "\"") != std::string::npos)
                text = request;
            else
                others.push_back(request);
        }
        const std::size_t start = text.find("\r\n\r\n") + 4;
        std::vector<std::string> lines = Split(text.substr(start, text.find("\r\n--", start) - start), '\n');
        const std::vector<std::string> columns = Fields(lines[0]);
        const auto name = std::find(columns.begin(), columns.end(), nameColumn) - columns.begin();
        Table table;
        for (std::size_t i = 1; i + 1 < lines.size(); ++i) {
            const std::vector<std::string> fields = Fields(lines[i]);
            EXPECT_EQ(fields.size(), columns.size()) << lines[i];
            if (fields.size() != columns.size() || fields[name].empty()) continue;
            auto& row = table[fields[name]];
            EXPECT_TRUE(row.empty()) << "twice: " << lines[i];
            for (std::size_t column = 0; column < columns.size(); ++column) row[columns[column]] = fields[column];
        }
        return table;
    }
    static std::vector<std::string> Fields(const std::string& line) { return Split(Replace(line, ", ", ","), ','); }

    /// The bundles that were downloaded one by one, with their sizes in KB.
    std::map<std::string, std::string> CountDownloads() {
        std::map<std::string, std::string> sizes;
        for (const std::string& path : others) {
            const std::size_t md5 = path.rfind('_');
            const auto file = ReadFile(folder / "game/server" / path.substr(1));
            if (!file || path.starts_with("/lzmas/") || md5 == std::string::npos || path.size() - md5 != 33) continue;
            sizes[path.substr(1, md5 - 1)] = Format("{0:0.0}", static_cast<double>(file->size()) / 1024);
        }
        return sizes;
    }
    /// The number of triangles in the model file.
    static std::string CountTriangles(const char* file) {
        const Json model = Json::parse(ReadFile(Path(SOURCE_DIR) / "sample" / file).value());
        const Json& part = model["meshes"][0]["primitives"][0];
        const Json& corners = part.contains("indices") ? part["indices"] : part["attributes"]["POSITION"];
        return ToText(model["accessors"][corners.get<int>()]["count"].get<int>() / 3);
    }

    std::vector<std::string> others;
};

TEST_F(ContentReportTest, TheTablesTellWhatTheServerSentAndTheScriptsMade) {
    Begin();
    Tell("held = string.rep('drop', 30 * 2^18)");    // 30 MB
    RunFrames(55);                                   // more than a second, as memory is recorded once a second
    Tell(R"(WebGLGameEngineEvent.OnOtherEvent("rain begins")
            Make("effects/storm", "storm", "High") Make("effects/storm", "storm", "High")
            Make("effects/star", "star", "Normal") Make("actors/villager", "villager", "Normal")
            Make("actors/villager", "giant", "Normal"))");
    ASSERT_TRUE(RunUntil([] { return Scene::Find("Storm(Clone)") != nullptr; }));
    const float start = Clock::RealTime();
    ASSERT_TRUE(RunUntil([] { return Scene::Find("giant(Clone)") != nullptr; }));
    RunFrames(310);    // a little more than six seconds
    const float seconds = Clock::RealTime() - start;
    Tell("ReleaseAll()");
    RunFrames(2);

    const Table downloads = Report(WebGLProfileType::WebGLDownloadProfile, "download.csv", "Name");
    std::map<std::string, std::string> sizes;
    for (const auto& [name, row] : downloads) {
        const std::string& count = row.at("Count");
        if (count == "-" || count == "0") continue;    // not downloaded, or not yet
        sizes[name] = row.at("Size(kb)");
        EXPECT_EQ(count, "1") << name;
    }
    EXPECT_EQ(sizes, CountDownloads());
    EXPECT_THAT(sizes, Contains(Pair("effects/storm", testing::_)));
    const Table bundles = Report(WebGLProfileType::WebGLABProfile, "ab.csv", "Name");
    for (const auto& [name, size] : sizes) EXPECT_EQ(bundles.at(name).at("Mem(kb)"), size);

    const auto assets = Report(WebGLProfileType::WebGLAssetProfile, "asset.csv", "Name");
    const std::string body = CountTriangles("bundles/actors/villager/villager.gltf");
    EXPECT_EQ(assets.at("villager_body.mesh").at("Triangle"), body);
    EXPECT_EQ(assets.at("surface.png").at("Format"), "Rgba8");

    // The reports have exactly what the scripts have loaded.
    const auto loads = Report(WebGLProfileType::WebGLLoadProfile, "load.csv", "Name");
    const auto copies = Report(WebGLProfileType::WebGLGoProfile, "go.csv", "Name");
    EXPECT_EQ(copies.size(), 4u);
    for (const auto& [name, priority, count] : std::initializer_list<std::tuple<const char*, const char*, const char*>>{
             {"storm.template", "High", "2"}, {"star.template", "Normal", "1"}, {"villager.template", "Normal", "1"}}) {
        EXPECT_EQ(loads.at(name).at("Priority"), priority);
        EXPECT_EQ(loads.at(name).at("Count"), "1");
        EXPECT_EQ(copies.at(name).at("Priority"), priority);
        EXPECT_EQ(copies.at(name).at("InstantCount"), count);
    }
    EXPECT_TRUE(loads.contains("【Event】rain begins"));

    const auto particles = Report(WebGLProfileType::WebGLParticleSystemProfile, "particlesystem.csv", "particleName");
    EXPECT_EQ(particles.at("Hail").at("triangleCount"), CountTriangles("models/trunk.gltf"));
    EXPECT_NEAR(std::stof(particles.at("Hail").at("totalActiveTime(s)")), 2 * seconds, 0.6) << "there are two instances";
    for (const auto& [name, row] : particles)
        EXPECT_EQ(row.at("power") == particles.at("Hail").at("power"), row.at("goName") == "Storm") << name;
    const auto skins = Report(WebGLProfileType::WebGLSkinProfile, "skin.csv", "assetName");
    const auto &villager = skins.at("villager"), &giant = skins.at("giant");
    EXPECT_EQ(villager.at("abName"), "actors/villager");
    EXPECT_EQ(villager.at("totalActiveTime(s)"), "6");
    EXPECT_EQ(villager.at("triangleCount"), body);
    EXPECT_GT(std::stof(giant.at("power")), 5 * std::stof(villager.at("power")));
    const auto effects = Report(WebGLProfileType::WebGLEffectProfile, "effect.csv", "assetName");
    for (const auto& [name, count, error] : std::initializer_list<std::tuple<const char*, const char*, const char*>>{
             {"storm.template", "2", "True"}, {"star.template", "1", "False"}}) {
        EXPECT_EQ(effects.at(name).at("maxActiveCount"), count);
        EXPECT_EQ(effects.at(name).at("totalActiveTime"), "6");
        EXPECT_EQ(effects.at(name).at("orderError"), error);
    }

    const auto memory = Report(WebGLProfileType::WebGLMemoryProfile, "mem_graph.csv", "Event");
    EXPECT_GE(std::stof(memory.at("rain begins;").at("Lua")), 30);
}

}    // namespace
}    // namespace client
