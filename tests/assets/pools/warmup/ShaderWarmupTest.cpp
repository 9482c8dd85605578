#include <gtest/gtest.h>

#include "assets/pools/warmup/ShaderWarmupItem.h"
#include "engine/base/Clock.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "render/kernel/SRPEngine.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

/// Two shaders with two variants each.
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
    writer.Add("setting.asset", "ShaderWarmupSetting", {{"shaderVariants", names}});
    return writer.Write();
}

TEST(ShaderWarmup, MakesOneProgramAFrameUntilItIsStopped) {
    DescribeAll();
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    SRPEngine::isAutoUpdate = false;
    Clock::SetStep(0.05);
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(ShaderBundle());
    ShaderWarmupItem warmup(*bundle, "all.variants", "setting.asset", 0.3f);
    const int before = Graphics::CountResources().programs;
    int most = 0;
    // How many there are after so many frames.
    const auto run = [&](int frames) {
        for (; frames > 0; --frames) {
            const int old = Graphics::CountResources().programs;
            Clock::BeginFrame();
            SRPEngine::ExecuteUpdate();
            warmup.Update();
            warmup.Update();    // some frames have several loading passes
            most = std::max(most, Graphics::CountResources().programs - old);
        }
        return Graphics::CountResources().programs - before;
    };
    EXPECT_EQ(run(5), 0);
    warmup.StartWarmup(0.1f, 0.2f);
    EXPECT_EQ(run(1), 0);
    EXPECT_EQ(run(4), 2);
    warmup.StopWarmup();
    EXPECT_EQ(run(10), 2);
    warmup.StartWarmup(0, 0.2f);
    EXPECT_EQ(run(20), 4);
    EXPECT_EQ(most, 1);

    bundle->Unload(true);
    Scene::Clear();
    Clock::SetStep(0);
}

}    // namespace
}    // namespace client
