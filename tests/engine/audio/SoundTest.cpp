#include "engine/audio/Sound.h"

#include <gtest/gtest.h>

#include <numbers>

#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/DescribeAudio.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "support/CapturedLog.h"
#include "support/Mix.h"
#include "support/Tones.h"

namespace engine {
namespace {

/// Records the sound into a file, in time that the test sets, and analyses the file.
class SoundTest : public testing::Test {
protected:
    SoundTest() {
        DescribeObjects();
        DescribeAudio();
        Clock::Advance(0);
        EXPECT_TRUE(Sound::OpenFile(file));
    }
    ~SoundTest() override {
        Scene::Clear();
        Sound::Close();
    }

    static AudioSource& Make(const std::vector<Tone>& tones, SoundFormat format = SoundFormat::Wav, int channels = 1) {
        AudioSource& source = *SceneObject::Create("source").AddComponent<AudioSource>();
        source.SetClip(AudioClip::Decode(MakeSound(tones, format, channels)));
        return source;
    }
    /// Runs frames of 0.02 seconds.
    static void Run(double seconds) {
        Sound::Update();    // starts the new sounds
        for (long frames = std::lround(seconds * 50); frames > 0; --frames) {
            Clock::Advance(0.02);
            Sound::Update();
        }
    }
    Mix Listen() {
        Sound::Close();
        return Mix(file);
    }

    const Path file = Path(testing::TempDir()) / "mix.wav";
};

TEST_F(SoundTest, EachToneBeginsAndEndsAtItsTime) {
    for (const SoundFormat format : {SoundFormat::Wav, SoundFormat::Ogg, SoundFormat::Mp3})
        for (const double seconds : {1.0, 5.0}) {    // short sounds are decoded at once, long ones while they play
            const std::string what = "format " + std::to_string(static_cast<int>(format)) + ", " + std::to_string(seconds) + " s";
            ASSERT_TRUE(Sound::OpenFile(file));
            Make({{440, seconds}}, format).Play();
            Make({{1000, 1}}, format).PlayDelayed(2);
            Run(seconds + 3);
            const Mix mix = Listen();
            EXPECT_NEAR(mix.GetLength(), seconds + 3, 0.001) << what;
            EXPECT_GT(mix.HowLoud(440, 0, 0.1), 0.1) << what;
            EXPECT_GT(mix.HowLoud(440, seconds - 0.1, seconds), 0.1) << what;
            EXPECT_LT(mix.HowLoud(440, seconds + 0.01, seconds + 1), 0.001) << what;
            EXPECT_LT(mix.HowLoud(1000, 0, 1.99), 0.001) << what;
            EXPECT_GT(mix.HowLoud(1000, 2, 2.1), 0.1) << what;
            EXPECT_GT(mix.HowLoud(1000, 2.9, 3), 0.1) << what;
            EXPECT_LT(mix.HowLoud(1000, 3.01, 4), 0.001) << what;
            Scene::Clear();
        }
}

TEST_F(SoundTest, ASoundIsHeardWholeAfterALongFrame) {
    for (const double seconds : {0.2, 1.0, 5.0}) {
        ASSERT_TRUE(Sound::OpenFile(file));
        AudioSource& source = Make({{440, seconds / 2}, {1000, seconds / 2}});
        source.Play();
        Clock::Advance(0.7);
        Sound::Update();
        if (!source.IsPlaying()) source.SetClip(nullptr);    // by the clock it is over, and its source may play another clip
        Run(seconds + 0.5);
        const Mix mix = Listen();
        EXPECT_GT(mix.HowLoud(440, 0.71, 0.69 + seconds / 2), 0.1) << seconds;
        EXPECT_GT(mix.HowLoud(1000, 0.71 + seconds / 2, 0.69 + seconds), 0.1) << seconds;
        // OpenAL may hold the last sample until the frame ends.
        EXPECT_LT(mix.Peak(0.73 + seconds, 1.1 + seconds), Mix::silence) << seconds;
        Scene::Clear();
    }
}

TEST_F(SoundTest, VolumeAndPitchAreHeardFromTheFrameInWhichTheyAreSet) {
    AudioSource& source = Make({{440, 20}});
    source.Play();
    Run(1);
    source.SetVolume(0.25f);
    Run(1);
    source.SetPitch(2);
    Run(1);
    source.SetVolume(0);
    Run(1);
    const Mix mix = Listen();
    const double full = mix.HowLoud(440, 0.05, 0.95);
    EXPECT_LE(mix.LargestStep(0.95, 1.05), mix.LargestStep(0.1, 0.9) * 1.01) << "a click";
    EXPECT_NEAR(mix.HowLoud(440, 1.05, 1.95) / full, 0.25, 0.01);
    EXPECT_NEAR(mix.HowLoud(880, 2.05, 2.95) / full, 0.25, 0.01);
    EXPECT_LT(mix.HowLoud(440, 2.05, 2.95) / full, 0.01);
    EXPECT_LT(mix.Peak(3.05, 4), Mix::silence);
}

TEST_F(SoundTest, ASoundStartsAndGoesOnWhereItIsSet) {
    for (const double part : {0.5, 3.0}) {    // the short one is decoded at once, the long one while it plays
        ASSERT_TRUE(Sound::OpenFile(file));
        AudioSource& source = Make({{400, part}, {600, part}, {900, part}});
        source.SetTime(static_cast<float>(part));
        source.Play();
        Run(0.4);
        source.SetTime(0);
        Run(0.4);
        source.SetTime(static_cast<float>(part * 2));
        Run(0.4);
        const Mix mix = Listen();
        EXPECT_GT(mix.HowLoud(600, 0, 0.4), 0.1) << part;
        EXPECT_GT(mix.HowLoud(400, 0.4, 0.8), 0.1) << part;
        EXPECT_GT(mix.HowLoud(900, 0.8, 1.2), 0.1) << part;
        EXPECT_LT(mix.HowLoud(400, 0, 0.39) + mix.HowLoud(900, 0, 0.39), 0.002) << part;
        Scene::Clear();
    }
}

TEST_F(SoundTest, ALoopHasNeitherGapNorClick) {
    for (const SoundFormat format : {SoundFormat::Wav, SoundFormat::Ogg, SoundFormat::Mp3})
        for (const double seconds : {0.5, 4.0}) {
            const std::string what = "format " + std::to_string(static_cast<int>(format)) + ", " + std::to_string(seconds) + " s";
            ASSERT_TRUE(Sound::OpenFile(file));
            AudioSource& source = Make({{440, seconds}}, format);
            source.SetLooping(true);
            source.Play();
            Run(10);
            const Mix mix = Listen();
            const double full = mix.HowLoud(440, 0.1, 0.4), step = mix.LargestStep(0.1, 0.4);
            for (double time = 0.1; time < 9.9; time += 0.05)
                ASSERT_NEAR(mix.HowLoud(440, time, time + 0.05) / full, 1, 0.1) << what << ", at " << time;
            // The lossy formats bend the tone a little where the file ends.
            EXPECT_LT(mix.LargestStep(0.1, 10), step * (format == SoundFormat::Wav ? 1.05 : 2)) << what;
            Scene::Clear();
        }
}

TEST_F(SoundTest, WhatIsStoppedOrDestroyedInItsMiddleDoesNotClick) {
    for (const double seconds : {2.0, 5.0})
        for (const bool isDestroyed : {false, true}) {
            ASSERT_TRUE(Sound::OpenFile(file));
            AudioSource& source = Make({{440, seconds}});
            source.Play();
            Run(0.52);    // at the top of a wave
            isDestroyed ? DestroyNow(&source.owner) : source.Stop();
            Run(0.5);
            const Mix mix = Listen();
            EXPECT_LT(mix.LargestStep(0.4, 1), 1.05 * mix.LargestStep(0.1, 0.4)) << seconds;
            EXPECT_NEAR(mix.FindEnd(), 0.54, 0.02) << seconds;
            Scene::Clear();
        }
}

TEST_F(SoundTest, AJumpToTheMiddleOfAWaveDoesNotClick) {
    for (const double seconds : {2.0, 5.0}) {
        ASSERT_TRUE(Sound::OpenFile(file));
        AudioSource& source = Make({{440, seconds}});
        source.Play();
        Run(0.5);
        source.SetTime(1.0005682f);    // the top of a wave
        Run(0.5);
        const Mix mix = Listen();
        // Both sounds fade, some OpenAL versions within 64 samples. A click is about 18 times the step.
        EXPECT_LT(mix.LargestStep(0.4, 0.9), 1.5 * mix.LargestStep(0.1, 0.4)) << seconds;
        EXPECT_GT(mix.HowLoud(440, 0.55, 0.9), 0.1) << seconds;
        Scene::Clear();
    }
}

TEST_F(SoundTest, APositionalSoundIsHeardFromItsSideAndFadesWithDistance) {
    SceneObject& head = SceneObject::Create("head");
    head.AddComponent<AudioListener>();
    head.GetTransform().SetPosition({100, 0, 100});
    head.GetTransform().SetEuler({0, 90, 0});    // looks along +x: its right is -z
    double plain[3]{}, positional[3]{};
    for (const int channels : {1, 2}) {
        ASSERT_TRUE(Sound::OpenFile(file));
        AudioSource& source = Make({{440, 30}}, SoundFormat::Wav, channels);
        source.spatialBlend = 1;
        source.Play();
        const auto stand = [&](Vector3 way) {
            source.GetTransform().SetPosition(Vector3{100, 0, 100} + way);
            Run(1);
        };
        stand({0, 0, -1});    // right
        stand({0, 0, 1});     // left
        stand({1, 0, 0});     // ahead
        stand({4, 0, 0});     // farther away
        stand({0, 0, -1e6});
        source.spatialBlend = 0;
        stand({0, 0, -50});
        source.spatialBlend = 0.5f;
        stand({0, 0, -4});
        stand({1, 0, 0});
        stand({4, 0, 0});
        source.spatialBlend = 1;
        stand({2, 0, -1});    // ahead, somewhat to the right
        const Mix mix = Listen();
        const auto isLouder = [&](Mix::Side one, Mix::Side other, double second) {
            return mix.HowLoud(440, second + 0.1, second + 1, one) > 3 * mix.HowLoud(440, second + 0.1, second + 1, other);
        };
        EXPECT_TRUE(isLouder(Mix::Right, Mix::Left, 0)) << channels;
        EXPECT_TRUE(isLouder(Mix::Left, Mix::Right, 1)) << channels;
        EXPECT_GT(mix.HowLoud(440, 9.1, 10, Mix::Left), 0.1 * mix.HowLoud(440, 9.1, 10, Mix::Right)) << channels;
        const double near = mix.HowLoud(440, 2.1, 3);
        EXPECT_NEAR(mix.HowLoud(440, 2.1, 3, Mix::Left) / mix.HowLoud(440, 2.1, 3, Mix::Right), 1, 0.01) << channels;
        EXPECT_NEAR(mix.HowLoud(440, 3.1, 4) / near, 0.25, 0.01) << channels;
        EXPECT_LT(mix.HowLoud(440, 4.1, 5) / near, 0.001) << channels;
        EXPECT_NEAR(mix.HowLoud(440, 5.1, 6, Mix::Left) / mix.HowLoud(440, 5.1, 6, Mix::Right), 1, 0.01) << channels;
        // Half positional: less to the side, and fading half as much.
        const double right = mix.HowLoud(440, 6.1, 7, Mix::Right), left = mix.HowLoud(440, 6.1, 7, Mix::Left);
        EXPECT_GT(right, 1.2 * left) << channels;
        EXPECT_GT(left / right, mix.HowLoud(440, 0.1, 1, Mix::Left) / mix.HowLoud(440, 0.1, 1, Mix::Right) + 0.05) << channels;
        EXPECT_NEAR(mix.HowLoud(440, 8.1, 9) / mix.HowLoud(440, 7.1, 8), 0.625, 0.01) << channels;
        plain[channels] = mix.HowLoud(440, 5.1, 6);
        positional[channels] = near;
        source.Stop();
    }
    EXPECT_NEAR(plain[1] / plain[2], 1, 0.01) << "mono next to stereo";
    EXPECT_NEAR(positional[1] / positional[2], 1, 0.01) << "mono next to stereo";
}

TEST_F(SoundTest, AStereoSoundAboveAHeadKeepsItsSidesWhenTheHeadNods) {
    SceneObject& head = SceneObject::Create("head");
    head.AddComponent<AudioListener>();
    std::string bytes = MakeSound({{440, 4}}, SoundFormat::Wav, 2);
    // Silences the right channel. The samples have two bytes.
    for (std::size_t i = bytes.find("data") + 10; i < bytes.size(); i += 4) bytes[i] = bytes[i + 1] = 0;
    AudioSource& source = *SceneObject::Create("source").AddComponent<AudioSource>();
    source.SetClip(AudioClip::Decode(bytes));
    source.spatialBlend = 1;
    source.Play();
    for (const float height : {1.0f, -1.0f})
        for (const float pitch : {-10.0f, 10.0f}) {
            source.GetTransform().SetPosition({0, height, 0});
            head.GetTransform().SetEuler({pitch, 0, 0});
            Run(1);
        }
    const Mix mix = Listen();
    for (const double begin : {0.1, 2.1}) {
        const auto hear = [&](double from) { return mix.HowLoud(440, from, from + 0.9, Mix::Left); };
        EXPECT_NEAR(hear(begin), hear(begin + 1), 0.3 * mix.HowLoud(440, begin, begin + 0.9)) << begin;
    }
}

TEST_F(SoundTest, AThousandSoundsEndInTimeWhileTheMusicPlaysOn) {
    CapturedLog log;
    std::vector<AudioSource*> sources;
    const Ref<AudioClip> click = AudioClip::Decode(MakeSound({{3000, 1, 0.001f}}));
    for (int i = 0; i < 1000; ++i) {
        sources.push_back(SceneObject::Create("click").AddComponent<AudioSource>());
        sources.back()->SetClip(click);
        sources.back()->Play();
    }
    Run(0.1);
    AudioSource& music = Make({{440, 5, 0.1f}});
    music.SetLooping(true);
    music.SetVolume(0.5f);
    music.Play();
    Run(0.5);
    const auto isPlaying = [](const AudioSource* source) { return source->IsPlaying(); };
    EXPECT_EQ(std::ranges::count_if(sources, isPlaying), 1000);
    EXPECT_EQ(Sound::CountVoices(), Sound::mostVoices);
    Run(0.4);
    EXPECT_EQ(std::ranges::count_if(sources, isPlaying), 0);
    Run(1);
    EXPECT_EQ(Sound::CountVoices(), 1);
    static std::size_t warnings = 1;    // only the first time in the process
    EXPECT_EQ(log.Lines().size(), std::exchange(warnings, 0));
    const Mix mix = Listen();
    EXPECT_NEAR(mix.HowLoud(440, 0.15, 0.9) / mix.HowLoud(440, 1.1, 1.9), 1, 0.02);
}

TEST_F(SoundTest, EndedAndDestroyedSoundsReleaseTheirVoices) {
    const Ref<AudioClip> clips[] = {AudioClip::Decode(MakeSound({{3000, 0.1, 0.001f}})),
                                    AudioClip::Decode(MakeSound({{3000, 4, 0.001f}}))};
    for (int round = 0; round < 10; ++round) {
        for (int i = 0; i < 60; ++i) {
            AudioSource& source = *SceneObject::Create("click").AddComponent<AudioSource>();
            source.SetClip(clips[i % 2]);
            source.Play();
        }
        Run(0.2);
        Scene::Clear();    // the long ones are cut off
    }
    Run(0.1);
    EXPECT_EQ(Sound::CountVoices(), 0);
    Make({{440, 1}}).Play();    // after more voices than the device has
    Run(1);
    const Mix mix = Listen();
    EXPECT_GT(mix.HowLoud(440, mix.GetLength() - 1, mix.GetLength()), 0.1);
}

TEST_F(SoundTest, UnloadingAClipSilencesItAtOnce) {
    for (const double seconds : {1.0, 5.0}) {
        AudioSource& source = Make({{440, seconds}});
        source.Play();
        Run(0.52);    // at the top of a wave
        const std::weak_ptr<const EncodedSound> sound = source.GetClip()->GetSound();
        source.GetClip()->UnloadAudioData();
        Run(0.1);
        EXPECT_EQ(Sound::CountVoices(), 0) << seconds;
        EXPECT_TRUE(sound.expired()) << seconds;
        Run(0.3);
        EXPECT_TRUE(source.IsPlaying()) << seconds;
    }
    const Mix mix = Listen();
    EXPECT_LT(mix.Peak(0.54, 0.92), Mix::silence);
    EXPECT_LT(mix.LargestStep(0.4, 0.9), 1.05 * mix.LargestStep(0.1, 0.4));
}

}    // namespace
}    // namespace engine
