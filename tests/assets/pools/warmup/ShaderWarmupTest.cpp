#include <gtest/gtest.h>

#include <optional>

#include "assets/pools/warmup/ShaderWarmupItem.h"
#include "engine/base/Clock.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "render/kernel/SRPEngine.h"
#include "script/DescribeAll.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

/// Two shaders with two variants each. The first one is for effects.
std::string ShaderBundle() {
    BundleWriter writer("shaders");
    Json variants = Json::array(), names = Json::array();
    for (const std::string name : {"one", "two"}) {
        writer.Add(name + ".shader", "Shader", {{"source", {{"block", 0}}}},
                   {R"({"name": ")" + name + R"(", "passes": [{"name": "Forward", "keywords": ["RED"]}]})" + "\n---\n"});
        writer.Add("w_" + name + ".mat", "Material", {{"shader", name + ".shader"}});
        names.push_back({{"shaderName", name}});
        for (const Json& keywords : {Json::array(), Json::array({"RED"})})
            variants.push_back({{"shader", name + ".shader"}, {"pass", "Forward"}, {"keywords", keywords}});
    }
    writer.Add("all.variants", "ShaderVariants", {{"variants", variants}});
    writer.Add("setting.asset", "ShaderWarmupSetting",
               {{"materialGroups", {{{"group", "Effect"}, {"name", "w_one"}}}}, {"shaderVariants", names}});
    return writer.Write();
}

class ShaderWarmupTest : public testing::Test {
protected:
    ShaderWarmupTest() {
        DescribeAll();
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        SRPEngine::isAutoUpdate = false;
        Clock::SetStep(0.05);
        bundle = AssetBundle::LoadFromMemory(ShaderBundle());
        warmup.emplace(*bundle, "all.variants", "setting.asset", 0.3f);
        before = Graphics::CountResources().programs;
    }
    ~ShaderWarmupTest() override {
        bundle->Unload(true);
        Scene::Clear();
        Clock::SetStep(0);
    }

    /// Runs frames, and returns the number of shader programs compiled so far.
    int Run(int frames) {
        for (; frames > 0; --frames) {
            const int old = Graphics::CountResources().programs;
            Clock::BeginFrame();
            SRPEngine::ExecuteUpdate();
            warmup->Update();
            warmup->Update();    // some frames have several loading passes
            most = std::max(most, Graphics::CountResources().programs - old);
        }
        return Graphics::CountResources().programs - before;
    }

    Ref<AssetBundle> bundle;
    std::optional<ShaderWarmupItem> warmup;
    int before = 0;
    int most = 0;    // highest number of programs compiled in a frame
};

TEST_F(ShaderWarmupTest, MakesOneProgramAFrameUntilItIsStopped) {
    int ends = 0;
    warmup->warmupAllCallback = [&] { ++ends; };
    EXPECT_EQ(Run(5), 0);
    warmup->StartWarmup(0.1f, 0.2f);
    EXPECT_EQ(Run(1), 0);
    EXPECT_EQ(Run(4), 2);
    warmup->StopWarmup();
    EXPECT_EQ(Run(10), 2);
    EXPECT_EQ(ends, 0);
    warmup->StartWarmup(0, 0.2f);
    EXPECT_EQ(Run(20), 4);
    EXPECT_EQ(most, 1);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(warmup->IsAllWamupComplete());
}

TEST_F(ShaderWarmupTest, CompilesSeveralProgramsInAFrameIfTheyAreQuick) {
    Clock::SetStep(0);    // real time; without a graphics driver, a program takes almost none
    Run(1);
    warmup->StartWarmup(0, 0);
    ASSERT_TRUE(WaitUntil([&] { return Run(1) == 4; }));
    EXPECT_GT(most, 1);
}

TEST_F(ShaderWarmupTest, ProgramsForEffectsAreCompiledLast) {
    warmup->StartWarmup(0, 0.2f);
    while (Run(1) < 1) {
    }
    bundle->Load<Shader>("two.shader")->GetProgram(0, 0);
    EXPECT_EQ(Run(0), 1) << "it was already compiled";
    bundle->Load<Shader>("one.shader")->GetProgram(0, 0);
    EXPECT_EQ(Run(0), 2);
}

}    // namespace
}    // namespace client
