#include "audio/hosts/WebGLWebAudio.h"

#include <condition_variable>
#include <fstream>
#include <numbers>

#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/tables/StringPool.h"
#include "audio/AudioFixture.h"
#include "core/host/WebGLDevice.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/util/MD5.h"
#include "engine/base/Files.h"
#include "engine/object/Scene.h"
#include "support/Rounds.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using Audio = WebGLWebAudio;

class WebGLWebAudioTest : public AudioFixture {
protected:
    static Ref<AudioSource> FindSource() {
        const SceneObject* root = Scene::Find("WebGLAudio");
        return root ? root->GetChildren().front()->GetComponent<AudioSource>() : nullptr;
    }
    static int CountSources() {
        const SceneObject* root = Scene::Find("WebGLAudio");
        return root ? static_cast<int>(root->GetChildren().size()) : 0;
    }
};

// ---- Sound output

TEST_F(WebGLWebAudioTest, MusicLoopsAndSoundsPlayOnceBesideIt) {
    AddClip("music/isle", {{440, 1}}, {}, SoundFormat::Mp3);
    AddClip("bell", {{1000, 1}, {0, 1}});
    int begun = 0, ended = 0;
    Audio::PlayBgm("music/isle");
    Audio::PlayAudioClipInId(
        StringPool::LuaStringToId("bell"), false, [&] { ++ended; }, [&] { ++begun; });
    EXPECT_EQ(begun, 0);    // the clip must be downloaded first
    Run(2);
    EXPECT_EQ(begun, 1);
    EXPECT_EQ(ended, 0);
    Run(3);
    EXPECT_EQ(ended, 1);
    Audio::StopBgm();
    Run(1);

    const Mix mix = Listen();
    EXPECT_GT(mix.HowLoud(440, 0.5, 4.5), 0.1);
    EXPECT_GT(mix.HowLoud(1000, 0.2, 0.9), 0.1);
    EXPECT_LT(mix.HowLoud(1000, 1.5, 4.5), 0.01);
    EXPECT_NEAR(mix.FindEnd(), 5, 0.1);
}

TEST_F(WebGLWebAudioTest, VolumeSettingsAndMixersSetTheLevel) {
    setting->mixerList = {{"quiet", -0.5f}, {"loud", 0.5f}};
    AddClip("music", {{440, 1}});
    AddClip("bell", {{1000, 1}});
    AddClip("far_bell", {{2000, 1}}, {.mixerGroup = "quiet"});
    Audio::PlayBgm("music");
    for (const char* path : {"bell", "far_bell"}) Audio::PlayAudioClip(path, true);
    Run(1);
    Audio::SetVolume(0.25f, true);
    Run(1);
    Audio::SetVolume(0.75f, false);
    Run(1);
    // A reused source starts with the current volume.
    Audio::StopBgm();
    Audio::SetVolume(0.5f, true);
    Audio::PlayBgm("music");
    Run(1);

    const Mix mix = Listen();
    const auto part = [&](double frequency, int second, double whole) {
        return mix.HowLoud(frequency, second + 0.2, second + 0.9) / whole;
    };
    const double music = mix.HowLoud(440, 0.2, 0.9), bell = mix.HowLoud(1000, 0.2, 0.9);
    ASSERT_GT(music, 0.05);
    EXPECT_NEAR(part(440, 1, music), 0.25, 0.02);
    EXPECT_NEAR(part(440, 2, music), 0.25, 0.02);
    EXPECT_NEAR(part(440, 3, music), 0.5, 0.02);
    EXPECT_NEAR(part(1000, 1, bell), 1, 0.02);
    EXPECT_NEAR(part(1000, 2, bell), 0.75, 0.02);
    EXPECT_NEAR(part(2000, 1, bell), 0.5, 0.02);
    EXPECT_NEAR(part(2000, 2, bell), 0.25, 0.02);
}

TEST_F(WebGLWebAudioTest, MixersMayMuteAClipAndOnlyOneHostLimitsTheSum) {
    setting->mixerList = {{"quiet", -0.3f}, {"loud", 0.5f}};
    AddClip("quiet", {{440, 1}}, {.mixerGroup = "quiet"});
    AddClip("loud", {{440, 1}}, {.mixerGroup = "loud"});
    AddClip("odd", {{440, 1}}, {.mixerGroup = "missing"});
    EXPECT_FLOAT_EQ(Audio::GetMixVolume("loud", false), 1.5f);
    Audio::SetVolume(0.2f, false);
    EXPECT_EQ(Audio::GetMixVolume("quiet", false), 0);
    EXPECT_FLOAT_EQ(Audio::GetMixVolume("quiet", true), 0.7f);
    EXPECT_FLOAT_EQ(Audio::GetMixVolume("odd", false), 0.2f);
    Audio::SetVolume(0, true);
    EXPECT_EQ(Audio::GetMixVolume("loud", true), 0) << "muted by the player";
    Audio::SetVolume(-1, false);    // returned as it was set
    EXPECT_EQ(Audio::GetMixVolume("odd", false), -1);
    Audio::SetVolume(std::nanf(""), false);
    EXPECT_EQ(Audio::GetMixVolume("odd", false), 0);
    EXPECT_FALSE(Audio::PlayAudioClip("odd", false));
}

TEST_F(WebGLWebAudioTest, MusicRequestedWhileMutedStartsWithTheVolume) {
    AddClip("first", {{440, 1}});
    AddClip("second", {{1000, 1}});
    Audio::PlayBgm("first");
    Run(1);
    Audio::SetVolume(0, true);
    EXPECT_EQ(Audio::PlayAudioClip("nowhere", false), nullptr);
    Audio::PlayBgm("second");
    Run(1);
    Audio::SetVolume(1, true);
    Run(1);
    const Mix mix = Listen();
    EXPECT_GT(mix.HowLoud(440, 0.2, 0.9), 0.1);
    EXPECT_LT(mix.Peak(1.1, 2), Mix::silence);
    EXPECT_GT(mix.HowLoud(1000, 2.2, 2.9), 0.1);

    Audio::SetVolume(0, true);
    Audio::PlayBgm("first");
    Audio::StopBgm();
    Audio::SetVolume(1, true);
    Run(1);
    EXPECT_LT(Listen().Peak(0.1, 1), Mix::silence) << "it has been stopped";
}

// ---- Handles and callbacks

TEST_F(WebGLWebAudioTest, AnOldHandleLeavesTheNextSoundAlone) {
    AddClip("first", {{440, 1}});
    AddClip("second", {{1000, 3}});
    int ended = 0;
    const Ref<AudioSourceItem> old = Audio::PlayAudioClip("first", false, [&] { ++ended; });
    Run(1.5);
    EXPECT_EQ(ended, 1);
    const Ref<AudioSourceItem> next = Audio::PlayAudioClip("second", false);
    EXPECT_EQ(CountSources(), 1);    // the source was reused
    Run(0.5);
    old->Seek(2.9f);
    Audio::StopAudioClip(old);
    Audio::StopAudioClip(nullptr);
    Run(1);
    Audio::StopAudioClip(next);
    Run(0.5);
    EXPECT_EQ(ended, 1);
    const Mix mix = Listen();
    EXPECT_GT(mix.HowLoud(1000, 1.7, 2.9), 0.1);
    EXPECT_NEAR(mix.FindEnd(), 3, 0.1);
}

TEST_F(WebGLWebAudioTest, AHandleMovesItsSound) {
    AddClip("steps", {{300, 1}, {600, 1}, {900, 1}});
    const Ref<AudioSourceItem> item = Audio::PlayAudioClip("steps", false);
    Run(0.5);
    item->Seek(2);
    Run(0.9);
    const Mix mix = Listen();
    EXPECT_GT(mix.HowLoud(300, 0.1, 0.4), 0.1);
    EXPECT_GT(mix.HowLoud(900, 0.6, 1.3), 0.1);
}

TEST_F(WebGLWebAudioTest, AnEndCallbackMayPlayStopAndThrow) {
    AddClip("first", {{440, 1}});
    AddClip("second", {{1000, 1}});
    AddClip("third", {{2000, 1}});
    std::vector<std::string> ends;
    Ref<AudioSourceItem> first, second;
    first = Audio::PlayAudioClip("first", false, [&] {
        ends.push_back("first");
        Audio::StopAudioClip(first);    // stop it again
        second = Audio::PlayAudioClip("second", false, [&] {
            ends.push_back("second");
            Audio::PlayAudioClip("third", false, [&] { ends.push_back("third"); });
            throw std::runtime_error("on purpose");
        });
    });
    Run(5);
    EXPECT_THAT(ends, ElementsAre("first", "second", "third"));
    EXPECT_THAT(log.WarningsAndErrors(), ElementsAre(HasSubstr("on purpose")));
    EXPECT_EQ(CountSources(), 1);
    const Mix mix = Listen();
    EXPECT_GT(mix.HowLoud(440, 0.2, 0.9), 0.1);
    EXPECT_GT(mix.HowLoud(1000, 1.2, 2), 0.1);
    EXPECT_GT(mix.HowLoud(2000, 2.3, 3), 0.1);
}

TEST_F(WebGLWebAudioTest, ASoundThatIsStoppedBeforeItsClipArrivesStaysSilent) {
    AddClip("bell", {{440, 1}});
    int begun = 0, ended = 0;
    Audio::StopAudioClip(Audio::PlayAudioClip(
        "bell", false, [&] { ++ended; }, [&] { ++begun; }));
    EXPECT_EQ(ended, 1);
    Run(1);
    EXPECT_EQ(begun, 0);
    EXPECT_LT(Listen().Peak(0, 1), Mix::silence);
    // The clip has arrived anyway, so the next play starts during the call.
    Audio::PlayAudioClip("bell", false, {}, [&] { ++begun; });
    EXPECT_EQ(begun, 1);
}

TEST_F(WebGLWebAudioTest, StoppingTheGameEndsAllPlaysWithoutCallbacks) {
    AddClip("music", {{440, 1}});
    AddClip("bell", {{1000, 1}});
    int ended = 0;
    const Ref<AudioSourceItem> bell = Audio::PlayAudioClip("bell", true, [&] { ++ended; });
    Run(0.5);
    StartAnew();
    Audio::StopAudioClip(bell);    // as objects may do while they are destroyed
    EXPECT_EQ(ended, 0);
    Listen();
    Audio::PlayBgm("music");    // the new game does not wait for the old downloads
    Run(1);
    const Mix mix = Listen();
    EXPECT_GT(mix.HowLoud(440, 0.2, 0.9), 0.1);
    EXPECT_LT(mix.HowLoud(1000, 0, 1), 0.01);
}

TEST_F(WebGLWebAudioTest, AThousandSoundsLeaveTheMusicAlone) {
    AddClip("music", {{440, 1}});
    AddClip("rain", {{1000, 1}});
    Audio::PlayBgm("music");
    int ended = 0;
    for (int i = 0; i < 1000; ++i) Audio::PlayAudioClip("rain", false, [&] { ++ended; });
    Run(3);
    EXPECT_EQ(ended, 1000);
    EXPECT_LE(CountSources(), 52);
    EXPECT_LE(log.WarningsAndErrors().size(), 1u) << testing::PrintToString(log.WarningsAndErrors());
    const Mix mix = Listen();
    EXPECT_GT(mix.HowLoud(440, 1.5, 2.9), 0.1);
}

// ---- Clips

TEST_F(WebGLWebAudioTest, AClipIsFetchedOnceForAllAndForTheNextStart) {
    AddClip("sound/bell", {{440, 1}});
    Audio::PlayAudioClip("sound/bell", false);
    Audio::PlayAudioClip("sound/bell", true);
    Run(1);
    EXPECT_THAT(TakeRequests(), ElementsAre("bell_0a1b.wav"));
    EXPECT_EQ(Audio::totalAudioClipCount, 1);
    EXPECT_EQ(Audio::totalAudioClipSize, setting->audioList[0].size);

    StartAnew();
    const Path copy = cache / "sound/bell_0a1b.wav";
    EXPECT_TRUE(std::filesystem::exists(copy));
    EXPECT_EQ(Audio::totalAudioClipCount, 0);
    RunFrame();
    EXPECT_EQ(CountSources(), 0);
    Listen();
    Audio::PlayAudioClip("sound/bell", false);
    Run(1);
    EXPECT_GT(Listen().HowLoud(440, 0.2, 0.9), 0.1);
    EXPECT_THAT(TakeRequests(), IsEmpty());

    // A truncated file is downloaded again.
    StartAnew();
    std::filesystem::resize_file(copy, 1000);
    Audio::PlayAudioClip("sound/bell", false);
    Run(1);
    EXPECT_THAT(TakeRequests(), ElementsAre("bell_0a1b.wav"));
    StartAnew();
    EXPECT_EQ(std::filesystem::file_size(copy), setting->audioList[0].size);
    EXPECT_THAT(log.WarningsAndErrors(), IsEmpty());
}

TEST_F(WebGLWebAudioTest, AClipWhoseNameHasSignsOfUrlsPlays) {
    AddClip("piano/c#4?%23", {{262, 1}});
    Audio::PlayAudioClip("piano/c#4?%23", false);
    Run(1);
    EXPECT_THAT(TakeRequests(), ElementsAre("c%234%3F%2523_0a1b.wav"));
    EXPECT_GT(Listen().HowLoud(262, 0.2, 0.9), 0.1);
}

TEST_F(WebGLWebAudioTest, ADamagedClipIsFetchedAgainAndNeverKept) {
    const std::string good = MakeSound({{440, 1}}, SoundFormat::Wav), damaged(good.size(), '?');
    std::string nearlyGood = good;
    nearlyGood.back() ^= 1;
    AddFile("bell", good, {.md5 = MD52::GetMD5(good)});
    const std::string name = "bell_" + MD52::GetMD5(good) + ".wav";
    const Path copy = cache / name;
    const struct {
        const char* what;
        std::string copy, answer;
        std::size_t requests;
        bool isKept;
    } cases[] = {
        {"no copy", "", good, 1, true},
        {"a good copy", good, good, 0, true},
        {"a damaged copy", damaged, good, 1, true},
        {"a wrong bit in the copy", nearlyGood, good, 1, true},
        {"a wrong bit in the download", "", nearlyGood, 1, false},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        StartAnew();    // waits until the files are written
        std::filesystem::remove(copy);
        if (!test.copy.empty()) WriteFile(copy, test.copy);
        SetAnswer(name, test.answer);
        Listen();
        Audio::PlayAudioClip("bell", false);
        Run(1);
        EXPECT_GT(Listen().HowLoud(440, 0.2, 0.9), 0.1);
        EXPECT_EQ(TakeRequests().size(), test.requests);
        StartAnew();
        EXPECT_EQ(ReadFile(copy), test.isKept ? std::optional(good) : std::nullopt);
    }
}

TEST_F(WebGLWebAudioTest, FiveClipsAreFetchedAtATime) {
    std::mutex mutex;
    std::condition_variable changed;
    int open = 0, most = 0;
    onRequest = [&] {    // the first five wait for each other
        std::unique_lock lock(mutex);
        most = std::max(most, ++open);
        changed.notify_all();
        EXPECT_TRUE(changed.wait_for(lock, testTimeout, [&] { return most >= 5; }));
        --open;
    };
    for (int i = 0; i < 12; ++i) {
        AddClip("clip" + std::to_string(i), {{440, 0.1}});
        Audio::PlayAudioClip("clip" + std::to_string(i), false);
    }
    Run(0.5);
    EXPECT_EQ(Audio::totalAudioClipCount, 12);
    EXPECT_EQ(most, 5);
}

TEST_F(WebGLWebAudioTest, AClipThatCantBeHadIsGivenUpAfterNineAttempts) {
    AddFile("missing", "");
    AddFile("noise", "this is no sound");
    AddFile("cut", MakeSound({{440, 1}}), {.size = 100000});
    for (const char* path : {"missing", "noise", "cut"}) {
        SCOPED_TRACE(path);
        int ended = 0;
        Audio::PlayAudioClip(path, true, [&] { ++ended; });
        Run(1);
        EXPECT_EQ(TakeRequests().size(), 9u);
        EXPECT_EQ(ended, 1);
        Audio::PlayAudioClip(path, true, [&] { ++ended; });    // a new play tries again
        RunFrame();
        EXPECT_EQ(TakeRequests().size(), 1u);
        Run(1);
        EXPECT_EQ(ended, 2);
        TakeRequests();
    }
    EXPECT_EQ(log.Count("下载音频失败"), 2 * 3 * 9);
    EXPECT_FALSE(std::filesystem::exists(cache));
}

TEST_F(WebGLWebAudioTest, MusicBeginsAfterALongOutage) {
    AddFile("music", "");
    Audio::PlayBgm("music");
    Run(0.5);
    EXPECT_EQ(TakeRequests().size(), 9u) << "then there is a pause";
    setting->audioList.clear();
    AddClip("music", {{440, 1}});
    Run(2);
    EXPECT_GT(Listen().HowLoud(440, 2, 2.4), 0.1);
    EXPECT_EQ(log.Count("下载音频失败"), 9);
}

TEST_F(WebGLWebAudioTest, MusicRequestedBeforeTheServerIsKnownFollows) {
    const std::string url = WebGLUpdateUrl::GetUpdateUrl();
    WebGLUpdateUrl::SetCurUpdateUrl("");
    AddClip("music", {{440, 1}});
    Audio::PlayBgm("music");
    Run(1);
    WebGLUpdateUrl::SetCurUpdateUrl(url);
    Run(2);
    EXPECT_GT(Listen().HowLoud(440, 2.2, 2.9), 0.1);
}

TEST_F(WebGLWebAudioTest, UnusedClipsAreUnloadedSoonOrWhenThereAreMany) {
    AddClip("short", {{440, 1}}, {.isUnloadNow = true});
    AddClip("small", {{440, 1}});
    AddClip("large", {{0, 400}});    // larger than the limit for all clips
    const auto play = [&](const char* path) {
        const Ref<AudioSourceItem> item = Audio::PlayAudioClip(path, true);
        Run(0.1);
        const std::weak_ptr<const EncodedSound> sound = FindSource()->GetClip()->GetSound();
        EXPECT_FALSE(sound.expired());
        Audio::StopAudioClip(item);
        return sound;
    };
    const auto brief = play("short"), small = play("small");
    Pass(3);    // the delay is counted in whole seconds
    EXPECT_FALSE(brief.expired());
    Pass(3);
    EXPECT_TRUE(brief.expired());
    Pass(900);
    EXPECT_FALSE(small.expired());

    const auto large = play("large");
    Run(0.1);
    EXPECT_TRUE(small.expired());    // its delay was over long ago
    EXPECT_FALSE(large.expired());
    Pass(902);
    EXPECT_TRUE(large.expired());
    EXPECT_EQ(Audio::totalAudioClipCount, 0);
    EXPECT_EQ(Audio::totalAudioClipSize, 0);
    EXPECT_EQ(Audio::totalDownloadAudioClipCount, 3);
}

TEST_F(WebGLWebAudioTest, DownloadsOfAnEndedGameAreIgnored) {
    for (int i = 0; i < 8; ++i) AddClip("clip" + std::to_string(i), {{440, 0.1}});
    for (int start = 0; start < 3; ++start) {
        for (int i = 0; i < 8; ++i) Audio::PlayAudioClip("clip" + std::to_string(i), false);
        Audio::Update();    // requests all clips; none has arrived yet
        StartAnew();
    }
    EXPECT_EQ(Audio::totalAudioClipCount, 0);
    for (int i = 0; i < 8; ++i) Audio::PlayAudioClip("clip" + std::to_string(i), false);
    Run(1);
    EXPECT_EQ(Audio::totalAudioClipCount, 8);
    EXPECT_THAT(log.WarningsAndErrors(), IsEmpty());
}

TEST_F(WebGLWebAudioTest, NoPathLeadsOutOfTheCache) {
    for (const std::string path : {"../outside", "/tmp/outside", "in/../../../outside"}) {
        AddClip(path, {{440, 0.5}});
        Audio::PlayAudioClip(path, false);
    }
    Run(1);
    EXPECT_EQ(Audio::totalAudioClipCount, 3);    // the clips are played anyway
    EXPECT_FALSE(std::filesystem::exists(cache));
    EXPECT_FALSE(std::filesystem::exists("/tmp/outside_0a1b.wav"));
    EXPECT_FALSE(std::filesystem::exists(folder / "data/outside_0a1b.wav"));
    EXPECT_FALSE(std::filesystem::exists(folder / "outside_0a1b.wav"));
}

TEST_F(WebGLWebAudioTest, AFolderThatCantBeWrittenIsLoggedOnce) {
    std::ofstream(cache) << "in the way";
    for (const char* path : {"first", "second"}) {
        AddClip(path, {{440, 1}});
        Audio::PlayAudioClip(path, false);
    }
    Run(1);
    EXPECT_EQ(Audio::totalAudioClipCount, 2);
    StartAnew();    // waits until the files are written
    Log::DeliverWaiting();
    EXPECT_THAT(log.WarningsAndErrors(), ElementsAre(HasSubstr("音频写入本地失败")));
}

// ---- The setting

TEST_F(WebGLWebAudioTest, ClipsMissingInTheSettingAreRefusedAndLogged) {
    AddClip("bell", {{440, 1}}, {.ext = ".ogg"}, SoundFormat::Ogg);
    EXPECT_EQ(Audio::PlayAudioClip("unknown", false), nullptr);
    EXPECT_EQ(Audio::PlayAudioClip("bell", false), nullptr);
    EXPECT_EQ(Audio::PlayAudioClipInId(-7, false), nullptr);
    EXPECT_THAT(log.Take(),
                ElementsAre(HasSubstr("找不到音频配置 unknown"), HasSubstr("只支持wav和mp3格式"), HasSubstr("找不到音频配置 ")));
    setting->audioList.push_back(setting->audioList.front());
    EXPECT_THROW(UseSetting(), std::invalid_argument);

    // If the setting is replaced meanwhile, waiting plays end.
    setting->audioList.clear();
    AddClip("late", {{440, 1}});
    int ended = 0;
    Audio::PlayAudioClip("late", true, [&] { ++ended; });
    Audio::SetAudioSetting(nullptr);
    Run(0.1);
    EXPECT_EQ(ended, 1);
}

TEST_F(WebGLWebAudioTest, ClipsAreNextToTheContent) {
    const std::pair<const char*, const char*> cases[] = {
        {"http://a/cdn/Android", "http://a/cdn/Assets"},
        {"http://a/PackagedFiles/Web/Mobile", "http://a/Assets"},
        {"http://a/game", "http://a/game/Assets"},
    };
    for (const auto& [url, expected] : cases) {
        WebGLUpdateUrl::SetCurUpdateUrl(url);    // also while the game runs, if a server fails
        EXPECT_EQ(Audio::GetAudioRootUrl(), expected);
    }
}

// ---- Long runs

TEST_F(WebGLWebAudioTest, SoundsThatComeAndGoLeaveNothingBehind) {
    for (int i = 0; i < 10; ++i)
        AddClip("clip" + std::to_string(i), {{400.0 + 100 * i, 0.3 * i + 0.1}}, {.isUnloadNow = i % 2 == 0});
    int playing = 0;
    std::map<std::string, int> objects;
    for (int second = 0, seconds = 60 * Rounds(1); second < seconds; ++second) {
        for (int i = 0; i < 10; ++i) {
            ++playing;
            ASSERT_TRUE(Audio::PlayAudioClip("clip" + std::to_string(i), false, [&] { --playing; }));
            Run(0.1);
        }
        if (second == 20) objects = Object::CountByType();
        ASSERT_LE(CountSources(), 40) << second;
    }
    Run(10);
    EXPECT_EQ(playing, 0);
    EXPECT_EQ(Audio::totalAudioClipCount, 5);
    EXPECT_LE(Object::CountByType()["AudioSource"], objects["AudioSource"]);
    EXPECT_EQ(Object::CountByType()["AudioSourceItem"], 0);
    EXPECT_THAT(log.WarningsAndErrors(), IsEmpty());
}

}    // namespace
}    // namespace client
