#include <map>

#include "actors/cutscene/CGController.h"
#include "assets/delivery/tables/StringPool.h"
#include "audio/AudioFixture.h"
#include "audio/hosts/HostAudio.h"
#include "audio/hosts/WebGLWXAudio.h"
#include "audio/hosts/WebGLWXAudioSource.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// ---- The audio source component

class AudioSourceOfSceneTest : public AudioFixture {
protected:
    AudioSourceOfSceneTest() {
        CGController::Describe();
        AddClip("steps", {{300, 1}, {600, 1}, {900, 1}, {1200, 1}});
    }
    /// Creates an audio source with its settings, but inactive.
    static WebGLWXAudioSource& Make() {
        SceneObject& object = SceneObject::Create("scene");
        object.SetActive(false);
        WebGLWXAudioSource& source = *object.AddComponent<WebGLWXAudioSource>();
        source.path = "steps";
        return source;
    }
};

TEST_F(AudioSourceOfSceneTest, PlaysOnceInItsWindowOfTimeEachTimeItIsEnabled) {
    WebGLWXAudioSource& source = Make();
    source.startTime = 1;
    source.endTime = 2.5f;
    source.owner.SetActive(true);
    Run(4);
    source.owner.SetActive(false);
    source.owner.SetActive(true);
    Run(1.5);
    source.owner.SetActive(false);    // in the middle of the clip
    Run(1);
    const Mix mix = Listen();
    EXPECT_LT(mix.Peak(0, 0.9), Mix::silence);
    EXPECT_GT(mix.HowLoud(300, 1.1, 1.9), 0.1);
    EXPECT_GT(mix.HowLoud(600, 2.1, 2.4), 0.1);
    EXPECT_LT(mix.Peak(2.7, 4.9), Mix::silence);
    EXPECT_GT(mix.HowLoud(300, 5.1, 5.4), 0.1);
    EXPECT_LT(mix.Peak(5.7, 6.4), Mix::silence);
}

TEST_F(AudioSourceOfSceneTest, GoesToTheTimeOfTheCutsceneWhetherItsClipWasLoadedOrNot) {
    for (const bool isLoaded : {false, true}) {
        SCOPED_TRACE(isLoaded);
        WebGLWXAudioSource& source = Make();
        source.SetEnabled(false);
        source.autoSeek = true;
        auto& director = *SceneObject::Create("director", &source.owner).AddComponent<TimelineDirector>();
        director.playOnAwake = false;
        director.SetTime(2);
        source.owner.AddComponent<CGController>();
        source.owner.SetActive(true);
        source.SetEnabled(true);
        Run(1.5);
        source.SetEnabled(false);
        Run(0.5);
        const Mix mix = Listen();
        EXPECT_LT(mix.HowLoud(300, 0, 1), 0.01);
        EXPECT_GT(mix.HowLoud(900, 0.1, 0.9), 0.1);
        EXPECT_GT(mix.HowLoud(1200, 1.1, 1.4), 0.1);
        EXPECT_THAT(log.Take(), ElementsAre("Seek CG Audio 2"));
    }
}

TEST_F(AudioSourceOfSceneTest, IsSilentWhenItsClipComesTooLate) {
    WebGLWXAudioSource& source = Make();
    source.owner.SetActive(true);
    source.owner.SetActive(false);
    Run(1);
    EXPECT_LT(Listen().Peak(0, 1), Mix::silence);
}

TEST_F(AudioSourceOfSceneTest, OnlyTheWebBackEndIsHeard) {
    WebGLWXAudio::SetAudioSetting(setting.Get());
    WebGLWXAudio::Initialize();
    const std::pair<WebGLPlatType, bool> hosts[] = {{WebGLPlatType::Android, true},
                                                    {WebGLPlatType::Web, true},
                                                    {WebGLPlatType::Weixin, false},
                                                    {WebGLPlatType::HwQuick, false},
                                                    {WebGLPlatType::ByteGame, false}};
    for (const auto& [host, isHeard] : hosts) {
        SCOPED_TRACE(static_cast<int>(host));
        WebGLPlatSetting::Get().platType = host;
        WebGLWXAudioSource& source = Make();
        source.owner.SetActive(true);
        EXPECT_EQ(WebGLWXAudio::playingList.size(), host == WebGLPlatType::Weixin ? 1u : 0u);
        Run(0.5);
        source.owner.SetActive(false);
        EXPECT_THAT(WebGLWXAudio::playingList, IsEmpty());
        Run(0.5);
        EXPECT_EQ(Listen().Peak(0, 1) > 0.1, isHeard);
    }
    WebGLPlatSetting::Get().platType = WebGLPlatType::Android;
    WebGLWXAudio::OnGameStop();
}

// ---- What `WebGLWXAudio` keeps track of

class WeChatAudioTest : public AudioFixture {
protected:
    using Audio = WebGLWXAudio;

    WeChatAudioTest() {
        setting->audioList = {{.path = "bell", .size = 300, .length = 4, .lowQualityPath = "bell_low"},
                              {.path = "bell_low", .size = 100, .length = 9},
                              {.path = "tick", .size = 10, .length = 1},
                              {.path = "quiet", .size = 10, .length = 1, .mixerGroup = "quiet"}};
        setting->mixerList = {{"quiet", -0.5f}};
        Audio::OnGameStop();
        WebGLLogs::OnGameStop();    // some lines are logged only once
        Audio::SetAudioSetting(setting.Get());
        Audio::Initialize();
    }
    ~WeChatAudioTest() override {
        Audio::OnGameStop();
        for (const bool isBgm : {true, false}) Audio::SetVolume(1, isBgm);
    }
    static std::vector<std::string> Playing() {
        std::vector<std::string> paths;
        for (const Ref<Audio::ClipItem>& item : Audio::playingList) paths.push_back(item->path);
        return paths;
    }
    /// Returns an ended clip to the pool, as the host would.
    void GiveBack(const Ref<Audio::ClipItem>& item, int seconds) {
        item->unloadTime = static_cast<int>(Clock::Seconds()) + seconds;
        Audio::audioClipPool[item->path].push_back(item);
    }
    void RunHost(double seconds) {
        for (long frames = std::lround(seconds / frame); frames > 0; --frames) {
            RunFrame();
            Audio::Update();
        }
    }
};

TEST_F(WeChatAudioTest, PlaysTheSmallerClipWithTheLengthOfTheRequestedOne) {
    const Ref<Audio::ClipItem> bell = Audio::PlayAudioClipInId(StringPool::LuaStringToId("bell"), false);
    EXPECT_EQ(bell->path, "bell_low");
    EXPECT_EQ(bell->length, 4);
    EXPECT_EQ(bell->audioClipSize, 100);
    EXPECT_FLOAT_EQ(Audio::PlayAudioClip("quiet", true)->volume, 0.5f);
    Audio::SetVolume(0.75f, false);
    EXPECT_FLOAT_EQ(Audio::playingList.back()->volume, 0.25f);
    EXPECT_THAT(Playing(), ElementsAre("bell_low", "quiet"));
    EXPECT_EQ(Audio::waitCreateClipQueue.size(), 2u);
    Audio::StopAudioClip(bell);
    Audio::StopAudioClip(bell);
    EXPECT_THAT(Playing(), ElementsAre("quiet"));

    for (int i = 0; i < 3; ++i) EXPECT_EQ(Audio::PlayAudioClip("unknown for the test", false), nullptr);
    EXPECT_EQ(log.Count("找不到音频配置 unknown for the test"), 1);
}

TEST_F(WeChatAudioTest, MusicRequestedWhileMutedOutlivesARestart) {
    Audio::SetVolume(0, true);
    Audio::PlayBgm("bell");
    EXPECT_THAT(Playing(), IsEmpty());
    Audio::OnGameStop();
    Audio::SetAudioSetting(setting.Get());
    Audio::SetVolume(1, true);
    EXPECT_THAT(Playing(), ElementsAre("bell_low"));
    Audio::PlayBgm("tick");
    EXPECT_THAT(Playing(), ElementsAre("tick"));
    Audio::StopBgm();
    EXPECT_THAT(Playing(), IsEmpty());

    Audio::SetVolume(0, true);
    Audio::PlayBgm("tick");
    Audio::StopBgm();
    Audio::SetVolume(1, true);
    EXPECT_THAT(Playing(), IsEmpty()) << "it has been stopped";
}

TEST_F(WeChatAudioTest, AClipWhoseEndIsNotReportedEndsAfterTwiceItsLength) {
    for (const char* path : {"tick", "bell"}) {
        const Ref<Audio::ClipItem> item = Audio::PlayAudioClip(path, false);
        item->Stop();
        RunHost(frame);
        GiveBack(item, 1000);
    }
    EXPECT_THAT(Playing(), IsEmpty());
    const Ref<Audio::ClipItem> tick = Audio::PlayAudioClip("tick", false), bell = Audio::PlayAudioClip("bell", false);
    EXPECT_TRUE(tick->isPlaying);    // taken from the pool, so the host need not create it
    RunHost(2.9);
    EXPECT_THAT(Playing(), ElementsAre("tick", "bell_low"));
    RunHost(0.2);
    EXPECT_TRUE(tick->isPlayEndTimeOut);
    EXPECT_THAT(Playing(), ElementsAre("bell_low"));
    RunHost(4.7);
    EXPECT_THAT(Playing(), ElementsAre("bell_low"));
    RunHost(0.3);
    EXPECT_THAT(Playing(), IsEmpty());
}

TEST_F(WeChatAudioTest, FinishedClipsAreForgottenInTimeAndACountBelowZeroIsReported) {
    Audio::totalAudioClipCount = 2;
    Audio::totalAudioClipSize = 110;
    for (const char* path : {"tick", "bell"}) GiveBack(Audio::PlayAudioClip(path, true), path[0] == 't' ? 2 : 5);
    RunHost(3);
    EXPECT_EQ(Audio::totalAudioClipCount, 1);
    EXPECT_EQ(Audio::totalAudioClipSize, 100);
    RunHost(3);
    EXPECT_EQ(Audio::totalAudioClipCount, 0);
    EXPECT_THAT(Audio::audioClipPool, IsEmpty());
    EXPECT_THAT(log.Take(), IsEmpty());

    Ref<Audio::ClipItem> ticks[3];
    for (Ref<Audio::ClipItem>& tick : ticks) tick = Audio::PlayAudioClip("tick", true);
    for (const Ref<Audio::ClipItem>& tick : ticks) GiveBack(tick, 0);
    RunHost(frame);
    EXPECT_EQ(Audio::totalAudioClipCount, -3);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("音频数量异常，小于0，可能微信又出Bug！-1")));    // the next line comes at -101
}

}    // namespace
}    // namespace client
