#include <cmath>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"
#include "core/host/WebGLDevice.h"
#include "core/host/WebGLPlayerPrefs.h"
#include "core/schedule/SRPTime.h"
#include "engine/lua/State.h"
#include "engine/object/FrameCalls.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/Text.h"
#include "net/BaseNetClient.h"
#include "profiling/DescribeProfiling.h"
#include "profiling/tools/FPSSampler.h"
#include "profiling/tools/ShowFPS.h"
#include "profiling/tools/Statistics.h"
#include "render/kernel/DescribeKernel.h"
#include "render/kernel/SRPEngine.h"
#include "render/pipeline/Cameras.h"
#include "ui/DescribeUIFramework.h"
#include "ui/layout/SafeAreaAdpater.h"

namespace client {
namespace {

class OverlayTest : public UIFixture {
protected:
    OverlayTest() {
        DescribeUIFramework();
        DescribeKernel();
        DescribeProfiling();
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        SRPEngine::isAutoUpdate = false;
        SceneObject& object = SceneObject::Create("Figures");
        own = object.AddComponent<Canvas>();
        SceneObject& area = SceneObject::Create("Area", &object);
        area.AddComponent<SafeAreaAdpater>();
        text = area.AddComponent<Text>();
        overlay = object.AddComponent<ShowFPS>();
        overlay->text = text;
    }
    ~OverlayTest() override {
        ShowFPS::isShowfps = false;
        SystemInfos::s_batteryLevel = 0;
        SRPEngine::isAutoUpdate = true;
        WebGLDevice::OnGameStop();
    }
    static void RunFrame() {
        SRPEngine::ExecuteUpdate();
        UIFixture::RunFrame();
    }
    /// The value after a label in the overlay.
    std::string Read(const std::string& label) const {
        const std::string& shown = text->GetText();
        const std::size_t start = shown.find(label);
        if (start == std::string::npos) return "missing";
        return shown.substr(start + label.size(), shown.find_first_of(",\n: ", start + label.size()) - start - label.size());
    }

    Ref<Canvas> own;
    Ref<Text> text;
    Ref<ShowFPS> overlay;
};

TEST_F(OverlayTest, ShowsOnlyWhileItIsSwitchedOnAndTheHostIsKnown) {
    ShowFPS::SetSwich("true");
    RunFrame();
    EXPECT_FALSE(own->IsEnabled());
    WebGLDevice::Initialize();
    RunFrame();
    EXPECT_TRUE(own->IsEnabled());
    overlay->owner.SetActive(false);
    overlay->owner.SetActive(true);
    RunFrame();
    EXPECT_TRUE(own->IsEnabled()) << "after its object was off for a while";
    ShowFPS::SetSwich("True");
    RunFrame();
    EXPECT_FALSE(own->IsEnabled());
}

TEST_F(OverlayTest, TheFrameRateIsMeasuredOverASecond) {
    WebGLDevice::Initialize();
    ShowFPS::SetSwich("true");
    for (int measures = 0; measures < 2; ++measures) {
        for (int i = 0; i < 18; ++i) RunFrame();    // of 0.1 seconds
        EXPECT_THAT(text->GetText(), testing::MatchesRegex("\\[[0-9]+\\.[0-9]+\\] (9|10), bl:0/0/0s/0s/0s, dc:, all:.*"));
        overlay->owner.SetActive(false);    // in the middle of the next measurement
        overlay->owner.SetActive(true);
    }
}

TEST_F(OverlayTest, TheBatteryShowsTheSecondsForEachPercent) {
    WebGLDevice::Initialize();
    ShowFPS::SetSwich("true");
    const auto wait = [](float seconds) {
        Clock::Advance(seconds);
        RunFrame();
    };
    const auto fallTo = [&](int level) {
        SystemInfos::s_batteryLevel = level;
        RunFrame();
        return Read("bl:");
    };
    Clock::SetStep(0.001);    // the overlay counts whole seconds, so these frames must not add up to one
    RunFrame();
    wait(10.1f - std::fmod(Clock::RealTime(), 1.0f));
    EXPECT_EQ(fallTo(90), "90/90/0s/0s/0s");
    wait(40);
    EXPECT_EQ(fallTo(89), "89/90/0s/0s/0s") << "the first percent was not whole";
    wait(60);
    EXPECT_EQ(fallTo(88), "88/90/60s/60s/60s");
    wait(200);
    EXPECT_EQ(fallTo(86), "86/90/100s/60s/86s");
}

/// Values that a visit to the sample game does not change. `run/SampleTest` checks the others.
TEST_F(OverlayTest, ValuesComeFromTheirServices) {
    WebGLMemory::managedMem = 0;    // keeps the last measurement of other tests
    WebGLDevice::Initialize();
    ShowFPS::SetSwich("true");
    RunFrame();
    const auto expect = [&](auto& source, std::int64_t value, const std::string& label, const std::string& figure) {
        const auto old = std::exchange(source, static_cast<std::decay_t<decltype(source)>>(value));
        RunFrame();
        EXPECT_EQ(Read(label), figure) << label;
        source = old;
    };
    constexpr std::int64_t mebibyte = 1024 * 1024;
    expect(WebGLMemory::managedMem, 7 * mebibyte, "heap:", "7/7");
    expect(BaseNetClient::totalTransportSize, mebibyte / 2, "net:", "0.500m");
    expect(AnimationClipPools::Instance().pools.assetCount, 5, "anim:", "5/5");
    expect(SkeletonDataAssetPools::Instance().pools.assetCount, 3, "skeleton:", "3/3");
    expect(WebGLLoadUtility::downloadingCount, 2, "wait:", "2/0/0/0");
    expect(Cameras::s_mainCameraWidth, 640, "screen:", "1334/768/640/768/1/1/0");
    RunFrame();
    EXPECT_EQ(Read("anim:"), "0/5") << "the largest figure stays";

    const Ref<WebGLBaseResSetting> setting = MakeAsset<WebGLBaseResSetting>();
    setting->cacheAbNames = {"kept"};
    WebGLBaseRes::Initialize(setting.Get());
    WebGLBundleCache::Initialize();
    WebGLBundleCache::CacheAssetBundle("kept", nullptr, 9 * mebibyte);
    RunFrame();
    EXPECT_EQ(Read("policy:"), "9m/0/0");
    WebGLBundleCache::OnGameStop();
    WebGLBaseRes::Dispose();
}

TEST_F(OverlayTest, TheSamplerLimitsTheLengthOfAFrame) {
    RunFrame();    // the sampler measures the frame before its own
    SceneObject& object = SceneObject::Create("Root");
    FPSSampler& sampler = *object.AddComponent<FPSSampler>();
    sampler.samplePeriod = 1;
    std::vector<int> rates;
    sampler.FPSEvent.AddListener([&](int rate) { rates.push_back(rate); });
    RunFrame();
    EXPECT_THAT(rates, testing::ElementsAre(10)) << "of the first frame alone";
    Clock::Advance(30);
    for (int i = 0; i < 11; ++i) RunFrame();
    EXPECT_THAT(rates, testing::ElementsAre(10, 10));
    Clock::SetStep(0.05);
    for (int i = 0; i < 50; ++i) RunFrame();
    EXPECT_EQ(rates.back(), 20);
    Clock::SetStep(0.1);
    FrameCalls::SendPause(true);    // the window is minimised
    rates.clear();
    FPSSampler& late = *SceneObject::Create("Late").AddComponent<FPSSampler>();
    late.FPSEvent.AddListener([&](int rate) { rates.push_back(rate); });
    for (int i = 0; i < 50; ++i) RunFrame();
    FrameCalls::SendPause(false);
    Clock::SetStep(0.05);
    RunFrame();    // its frame time is that of the last one
    EXPECT_THAT(rates, testing::IsEmpty());
    RunFrame();
    EXPECT_THAT(rates, testing::ElementsAre(20));

    FPSSampler& frozen = *SceneObject::Create("Frozen").AddComponent<FPSSampler>();
    frozen.thresholdDeltaTime = 0;    // no time passes at all
    int rate = -1;
    frozen.FPSEvent.AddListener([&](int value) { rate = value; });
    RunFrame();
    EXPECT_EQ(rate, 0);
}

TEST_F(OverlayTest, TheButtonFreesTheMemoryOfTheScripts) {
    lua::ScriptReader scripts;
    auto state = std::make_unique<lua::State>(scripts);
    Statistics& statistics = *SceneObject::Create("Statistics").AddComponent<Statistics>();
    RunFrame();
    EXPECT_FALSE(Scene::Find("ImmediateUI")) << "nothing to watch";
    statistics.SetLuaState(state.get());
    state->Run("local waste = ('x'):rep(4 * 1024 * 1024)", "waste");
    const std::size_t before = state->UsedBytes();
    for (int i = 0; i < 3; ++i) RunFrame();
    EXPECT_TRUE(Scene::Find("ImmediateUI/Lua GC"));
    Click(EventSystem::FindPlaceToTap("ImmediateUI/Lua GC").value());
    RunFrame();
    EXPECT_LT(state->UsedBytes() + 4 * 1024 * 1024, before);
    state.reset();
    RunFrame();
    RunFrame();
    EXPECT_FALSE(Scene::Find("ImmediateUI")) << "the scripts are gone";
}

}    // namespace
}    // namespace client
