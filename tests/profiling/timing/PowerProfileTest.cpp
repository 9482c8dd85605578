#include "profiling/timing/WebGLPowerProfile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "engine/base/Clock.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "profiling/ProfilePanel.h"
#include "profiling/ReportServer.h"
#include "profiling/WebGLProfiles.h"
#include "render/optimize/MainCameraCullUI.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/Renderers.h"
#include "render/pipeline/Cameras.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

class PowerProfileTest : public testing::Test {
protected:
    PowerProfileTest() {
        Clock::SetStep(600);
        WebGLProfiles::SetPixelRatioAction([this] { return pixelRatio; }, [this](float ratio) { pixelRatio = ratio; });
        WebGLProfiles::SetSystemBatteryAsyncAction(
            [this](const Callback<void(int)>& callback) { batteryCalls.push_back(callback); });
        WebGLProfiles::SetLuaCollectgarbageAction([this](const std::string& option) {
            collector += option + ' ';
            return 0.0;
        });
        RunFrame();
        panel.Open(Profile());
    }
    ~PowerProfileTest() override {
        WebGLProfiles::SetSystemBatteryAsyncAction({});
        Cameras::SetMainCameraScale(1);
        Renderers::OnGameStop();
        RendererVisibles::OnGameStop();
        WebGLAssetBundleManifest::Clear();
        Clock::SetStep(0);
    }

    static WebGLPowerProfile& Profile() { return WebGLProfiles::GetProfile<WebGLPowerProfile>(); }
    void RunFrame() {
        Clock::BeginFrame();
        server.RunFrame();
        if (Profile().IsOpen()) Profile().Update();
    }
    void AnswerBattery(int level) {
        for (const auto& call : std::exchange(batteryCalls, {})) call(level);
    }

    ReportServer server;
    ProfilePanel panel;
    float pixelRatio = 2;
    std::vector<Callback<void(int)>> batteryCalls;
    std::string collector;
};

TEST_F(PowerProfileTest, EachSwitchTellsWhatItWillDoNext) {
    EXPECT_EQ(panel.Labels(),
              "own|隐藏场景|隐藏特效|隐藏角色|隐藏UI|PixelRatio(2.0)|CameraScale(1.00)|替换Material|开启Overdraw|暂停LuaGC|"
              "开始下载|开始加载|开始Testing|");
    for (const char* name : {"SceneVisibility", "EffectVisibility", "RoleVisibility", "UIVisibility", "PixelRatio", "CameraScale",
                             "LuaGC", "StartDownload", "StartLoad"})
        panel.Click(name);
    EXPECT_EQ(panel.Labels(),
              "own|显示场景|显示特效|显示角色|显示UI|PixelRatio 1.8|CameraScale 0.95|替换Material|开启Overdraw|恢复LuaGC|"
              "停止下载|停止加载|开始Testing|");
    panel.Click("LuaGC");
    EXPECT_EQ(collector, "stop restart ");

    CapturedLog log;
    panel.Click("OverrideMaterial");
    panel.Click("Overdraw");
    EXPECT_EQ(panel.Label("OverrideMaterial") + panel.Label("Overdraw"), "替换Material开启Overdraw")
        << "there are no such materials";
    EXPECT_EQ(log.Count("There is no"), 3);

    Profile().Stop({});
    EXPECT_EQ(panel.Labels(), "own|");
}

TEST_F(PowerProfileTest, EachKindOfThingIsHiddenByItsOwnSwitch) {
    using Tag = Renderers::RendererTag;
    const std::pair<const char*, Tag> switches[] = {
        {"SceneVisibility", Tag::Scene}, {"EffectVisibility", Tag::Effect}, {"RoleVisibility", Tag::Actor}};
    std::map<Tag, Renderer*> renderers;
    for (const auto& [name, tag] : switches)
        Renderers::Add(renderers[tag] = SceneObject::Create(name).AddComponent<MeshRenderer>(), tag);
    SceneObject& screen = SceneObject::Create("Screen");
    screen.AddComponent<CanvasGroup>();
    screen.AddComponent<MainCameraCullUI>();
    const auto hidden = [&] {
        std::string names;
        for (const auto& [name, tag] : switches)
            if (renderers[tag]->isForcedOff) names += name;
        return names;
    };
    for (const auto& [name, tag] : switches) {
        panel.Click(name);
        EXPECT_EQ(hidden(), name);
        panel.Click(name);
        EXPECT_EQ(hidden(), "");
    }
    panel.Click("UIVisibility");
    EXPECT_TRUE(screen.GetComponent<MainCameraCullUI>()->forceRenderingOff);
    panel.Click("UIVisibility");
    EXPECT_FALSE(screen.GetComponent<MainCameraCullUI>()->forceRenderingOff);
}

TEST_F(PowerProfileTest, ScalesGoDownAndUpAgain) {
    std::string ratios, scales;
    for (int i = 0; i < 19; ++i) {
        panel.Click("PixelRatio");
        ratios += panel.Label("PixelRatio").substr(10);
    }
    EXPECT_EQ(ratios, " 1.8 1.6 1.4 1.2 1.0 0.8 0.6 0.4 0.2 0.4 0.6 0.8 1.0 1.2 1.4 1.6 1.8 2.0 1.8");
    for (int i = 0; i < 37; ++i) {
        panel.Click("CameraScale");
        if (i % 6 == 5 || i > 34) scales += panel.Label("CameraScale").substr(11);
    }
    EXPECT_EQ(scales, " 0.70 0.40 0.10 0.40 0.70 1.00 0.95");
    EXPECT_NEAR(Cameras::s_MainCameraScale, 0.95f, 1e-6f);
}

TEST_F(PowerProfileTest, ARestartRestoresPixelRatioAndCameraScale) {
    panel.Click("PixelRatio");
    panel.Click("CameraScale");
    EXPECT_NE(pixelRatio, 2);
    EXPECT_TRUE(Cameras::s_isOverride_MainCameraScale);
    Profile().OnGameStop();
    EXPECT_EQ(pixelRatio, 2);
    EXPECT_FALSE(Cameras::s_isOverride_MainCameraScale) << "the quality level decides again";
    EXPECT_EQ(Cameras::s_MainCameraScale, 1);
}

TEST_F(PowerProfileTest, MeasurementsAreSentUntilTheyArrive) {
    const std::string head = "开始时间, 结束时间, 开始电量, 结束电量, 耗时\\(min\\), 耗电, 平均值, 描述,\n",
                      time = "[0-9:]+, [0-9:]+, ";
    panel.Click("Testing");
    EXPECT_EQ(panel.Label("Testing"), "停止并上报");
    RunFrame();
    EXPECT_EQ(panel.Console(), "当前收集时间:600s");
    AnswerBattery(90);
    panel.Click("SceneVisibility");
    panel.Click("UIVisibility");
    panel.Click("Testing");
    EXPECT_EQ(panel.Label("Testing"), "上报中");
    panel.Click("Testing");
    EXPECT_EQ(batteryCalls.size(), 1u) << "a click during the upload does nothing";
    server.refusedUpload = "power";
    AnswerBattery(85);
    RunFrame();
    EXPECT_EQ(panel.Console() + panel.Label("Testing"), "上传失败继续上报");
    server.refusedUpload.clear();
    panel.Click("Testing");
    AnswerBattery(84);
    RunFrame();
    EXPECT_EQ(panel.Console() + panel.Label("Testing"), "上传成功开始Testing");
    const std::string first = time + "90, 84, 20, -6, -0.3, PixelRatio:2; 隐藏场景; 隐藏UI; \n";
    EXPECT_THAT(server.Get("title_power.csv"), testing::MatchesRegex(head + first));

    panel.Click("Testing");    // ends by itself
    AnswerBattery(50);
    for (int i = 0; i < 8; ++i) RunFrame();
    EXPECT_EQ(panel.Label("Testing"), "上报中");
    EXPECT_EQ(batteryCalls.size(), 1u) << "one report, however late the answer is";
    AnswerBattery(50);
    RunFrame();
    EXPECT_THAT(server.Get("title_power.csv"), testing::MatchesRegex(head + first + time + "50, 50, 80, 0, 0, Pix.*\n"));
}

TEST_F(PowerProfileTest, ALateBatteryLevelIsIgnoredAfterARestart) {
    panel.Click("Testing");
    panel.Click("Testing");
    WebGLProfiles::OnGameStop();
    AnswerBattery(50);
    panel.Click("Testing");
    EXPECT_THAT(server.TakeUploads(), testing::IsEmpty());
}

TEST_F(PowerProfileTest, AFrameRequestsOnlyAFewBundles) {
    WebGLAssetBundleManifest::abMd5Dic["big"] = {.size = 2'000'000'000};
    // A bundle from a pack needs no download of its own, so the answer comes at once.
    WebGLAssetBundleManifest::AddLzma(
        std::make_shared<LzmaItem>(LzmaItem{.lzmaName = "pack", .abNameList = {"big"}, .valid = true}));
    panel.Click("StartDownload");
    RunFrame();
    RunFrame();
    EXPECT_EQ(panel.Console(), "下载总个数：12个, 大小：22888M");
    panel.Click("StartDownload");
    RunFrame();
    panel.Click("StartDownload");
    RunFrame();
    EXPECT_EQ(panel.Console(), "下载总个数：6个, 大小：11444M") << "the count starts again";
}

}    // namespace
}    // namespace client
