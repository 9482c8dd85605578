#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/pools/SceneObjects.h"
#include "engine/graphics/resources/Mesh.h"
#include "profiling/assets/ReportsFixture.h"
#include "profiling/assets/WebGLEffectProfile.h"
#include "profiling/assets/WebGLMemoryProfile.h"
#include "profiling/assets/WebGLParticleSystemProfile.h"
#include "profiling/assets/WebGLShaderProfile.h"
#include "profiling/assets/WebGLSkinProfile.h"
#include "render/kernel/SRPEngine.h"

namespace client {
namespace {

using testing::ElementsAre;

class MemoryReportsTest : public ReportsFixture {
protected:
    MemoryReportsTest() {
        WebGLProfiles::SetLuaCollectgarbageAction([](const std::string& option) { return option == "count" ? luaMem : 0; });
        UseMemory(100);
        Wait(1);
    }
    ~MemoryReportsTest() override { WebGLProfiles::SetLuaCollectgarbageAction(nullptr); }

    static inline double luaMem = 2048;    // KB
};

TEST_F(MemoryReportsTest, TheGraphShowsTheMemoryAndTheEventsOfEachSecond) {
    auto& profile = Start<WebGLMemoryProfile>();
    Wait(1);
    UseMemory(340);
    luaMem = 5120;
    WebGLMemory::graphicMem = 3 * 1024 * 1024;
    Wait(1);
    profile.AddEventName("the bag, opened");
    profile.AddEventName("one\nmore");
    profile.AddMemoryLog("340 MB for the bag");
    UseMemory(100);
    luaMem = 2048;
    WebGLMemory::graphicMem = 0;
    Wait(1);

    profile.Stop(nullptr);
    Wait(0);
    host.Answer(false);    // the next graph includes these samples
    EXPECT_EQ(Generate(profile), "\n【GLRenderInfo】\n内存峰值：Reserve:340.0, Managed:340.0, Graphic:3.0, Lua:5.0\n");
    const std::string head = "Managed,Reserve,Graphic,Lua,Event\n";
    EXPECT_EQ(host["title_mem_graph.csv"], head +
                                               "100.0,100.0,0.0,2.0,\n340.0,340.0,3.0,5.0,the bag  opened;one more;\n"
                                               "100.0,100.0,0.0,2.0,\n");
    EXPECT_EQ(host["title_memlog.txt"], "340 MB for the bag\n");
    Generate(profile);
    EXPECT_EQ(host["title_mem_graph.csv"], head) << "the next graph begins where the last one ended";
}

TEST_F(MemoryReportsTest, ALongGraphTakesSeveralFramesAndAnswersAllCallers) {
    constexpr int seconds = 1500;
    auto& profile = Start<WebGLMemoryProfile>();
    for (int i = 0; i < seconds; ++i) {
        Clock::Advance(1);
        SRPEngine::ExecuteUpdate();
        profile.Update();
    }
    std::string answers, text;
    profile.Stop([&](bool, const std::string&) { answers += "window "; });
    WebGLProfiles::Update();
    EXPECT_EQ(host.uploads.size(), 1u) << "only the log";
    profile.GenerateReport(text, [&](bool, const std::string&) { answers += "combined "; });
    WebGLProfiles::Update();
    EXPECT_EQ(RowsOf("title_mem_graph.csv").size(), seconds);
    host.Answer();
    EXPECT_EQ(answers, "window combined ");
}

/// Creates copies of effects from the bundle "effects".
class EffectReportsTest : public ReportsFixture {
protected:
    EffectReportsTest() {
        const auto particles = [](const char* name, int most, const Json& mesh, int order) {
            return Json{{"name", name},
                        {"components",
                         {{{"type", "ParticleSystem"}, {"maxParticles", most}},
                          {{"type", "ParticleSystemRenderer"}, {"mesh", mesh}, {"sortingOrder", order}}}}};
        };
        const auto skin = [](const char* name, const char* mesh) {
            return Json{{"name", name}, {"components", {{{"type", "SkinnedMeshRenderer"}, {"mesh", mesh}}}}};
        };
        Json hidden = particles("Hidden", 9, nullptr, 1);
        hidden["active"] = false;
        const auto attach = [](int second) {
            return Json{
                {"type", "MaterialAttach"},
                {"renderers", {{{"renderer", "Rain"}, {"materialId", 1}}, {{"renderer", "Hail"}, {"materialId", second}}}}};
        };
        const auto effect = [&](const char* name, int overdraw, int secondMaterial) {
            return Json{{"name", name},
                        {"scale", {2, 0.5, 2}},
                        {"components", {{{"type", "SRPEffect"}, {"overdraw", overdraw}}, attach(secondMaterial)}},
                        {"children",
                         {particles("Rain", 500, nullptr, 4), particles("Hail", 20, "@cube.mesh", 4), hidden,
                          skin("Cloud", "@cube.mesh"), skin("Far, cloud", "@cube_lod1.mesh")}}};
        };
        Publish("effects", {{"storm.template", "SceneObject", effect("Storm", 9, 2)},
                            {"shower.template", "SceneObject", effect("Shower", 0, 1)},
                            {"cube.mesh", "Mesh", {{"geometry", {{"block", 0}}}}, {Mesh::Cube()->Encode()}},
                            {"cube_lod1.mesh", "Mesh", {{"geometry", {{"block", 0}}}}, {Mesh::Quad()->Encode()}}});
    }
    /// Returns a copy that is active.
    static Ref<SceneObject> Make(const std::string& name, bool useGoPool = true) {
        for (int i = 0; i < 10; ++i) {
            const Ref<SceneObject> made = SceneObjects::TryGetOrCreate("effects", name + ".template", useGoPool);
            Wait(0);
            if (made) return made;
        }
        ADD_FAILURE() << "no " << name;
        return nullptr;
    }
    static void Release(const Ref<SceneObject>& go) {
        SceneObjects::ReleaseInObj(go.Get());
        FinishDestroys();
    }
};

TEST_F(EffectReportsTest, ActiveTimesDoNotDependOnTheNumberOfReports) {
    auto& effects = Start<WebGLEffectProfile>();
    auto& particles = Start<WebGLParticleSystemProfile>();
    auto& skins = Start<WebGLSkinProfile>();
    const auto report = [&] {
        EXPECT_EQ(Generate(effects), "\n【Effect】\n待完善\n");
        EXPECT_EQ(Generate(particles), "\n【WebGLParticleSystemProfile】\n待完善\n");
        EXPECT_EQ(Generate(skins), "\n【WebGLSkinProfile】\n待完善\n");
    };
    const Ref<SceneObject> kept = Make("storm");
    Wait(2);
    const Ref<SceneObject> other = Make("storm", false);
    Wait(1);
    Release(kept);    // after 3 seconds
    Wait(3);
    report();
    const std::string head =
        "abName, assetName, rendererCount, particleSystemCount, overdraw, maxActiveCount, "
        "totalActiveTime, orderError\n";
    EXPECT_EQ(host["title_effect.csv"], head + "effects, storm.template, 4, 2, 4, 2, 0, True\n") << "it is still active";
    EXPECT_THAT(RowsOf("title_particlesystem.csv"), ElementsAre("0.1, Storm, Rain, 7, 500, 0", "0.1, Storm, Hail, 7, 20, 12"));

    Release(other);
    Wait(10);
    EXPECT_EQ(Make("storm").Get(), kept.Get()) << "it is used again";
    Wait(53);
    const Ref<SceneObject> shower = Make("shower");
    Release(kept);
    Release(shower);
    report();
    report();
    EXPECT_EQ(host["title_effect.csv"],
              head + "effects, storm.template, 4, 2, 4, 2, 59, True\neffects, shower.template, 4, 2, 0, 1, 0, False\n");
    EXPECT_EQ(host["title_particlesystem.csv"],
              "power, goName, particleName, totalActiveTime(s), maxParticleCount, triangleCount\n"
              "0.6, Storm, Rain, 60, 500, 0\n0.6, Storm, Hail, 60, 20, 12\n"
              "0.0, Shower, Rain, 0, 500, 0\n0.0, Shower, Hail, 0, 20, 12\n");
    EXPECT_EQ(host["title_skin.csv"],
              "power, abName, assetName, skinName, meshName, totalActiveTime(s), triangleCount, "
              "triangleCountLod1, triangleCountLod2\n"
              "0.8, effects, storm, Cloud, cube, 60, 12, -, -\n0.8, effects, storm, Far  cloud, cube, 60, -, 2, -\n"
              "0.0, effects, shower, Cloud, cube, 0, 12, -, -\n0.0, effects, shower, Far  cloud, cube, 0, -, 2, -\n");
}

TEST_F(EffectReportsTest, NothingCountsWhileAProfileIsStopped) {
    auto& effects = Start<WebGLEffectProfile>();
    auto& particles = Start<WebGLParticleSystemProfile>();
    const auto stop = [&] {
        effects.Stop(nullptr);
        particles.Stop(nullptr);
    };
    const Ref<SceneObject> stays = Make("storm", false), goes = Make("storm", false), rests = Make("storm");
    Wait(2);
    stop();
    Release(goes);
    Release(rests);
    Wait(100);
    Generate(particles);
    EXPECT_EQ(Make("storm").Get(), rests.Get()) << "it is used again";
    effects.Start();
    particles.Start();
    Wait(3);
    Release(stays);
    Release(rests);
    stop();
    EXPECT_THAT(RowsOf("title_effect.csv"), ElementsAre("effects, storm.template, 4, 2, 4, 3, 5, True"));
    EXPECT_THAT(RowsOf("title_particlesystem.csv"), ElementsAre("0.1, Storm, Rain, 12, 500, 0", "0.1, Storm, Hail, 12, 20, 12"));
}

using ShaderReportsTest = ReportsFixture;

TEST_F(ShaderReportsTest, FilesAreNumberedAcrossRestarts) {
    WebGLShaderProfile::shaderReourceList = {{"void main() {\n\t}", "0cc1", 12}, {"", "", 0}};
    Start<WebGLShaderProfile>().Stop(nullptr);
    static int number = 0;    // goes on while the process runs
    EXPECT_EQ(host[Format("title_{0}_shaderresource.txt", number++)], "12|#|0cc1|#|voidmain(){}\n0|#||#|\n");
    WebGLProfiles::OnGameStop();
    WebGLProfiles::OpenProfile();
    Start<WebGLShaderProfile>().Stop(nullptr);
    EXPECT_EQ(host[Format("title_{0}_shaderresource.txt", number++)], "");
}

}    // namespace
}    // namespace client
