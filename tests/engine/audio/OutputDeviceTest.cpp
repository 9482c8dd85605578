#include "engine/audio/OutputDevice.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "engine/audio/AudioSource.h"
#include "engine/audio/DescribeAudio.h"
#include "engine/audio/QuietLibraries.h"
#include "engine/audio/Sound.h"
#include "engine/audio/SoundDecoder.h"
#include "engine/audio/Voice.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "support/Tones.h"
#include "support/WaitUntil.h"

using testing::ExitedWithCode;

namespace engine {
namespace {

/// The sound library looks for cards only once in a process, so each of these tests starts its own.
class CardTest : public testing::Test {
protected:
    CardTest() { GTEST_FLAG_SET(death_test_style, "threadsafe"); }
};

TEST_F(CardTest, WithoutASoundCardTheLogSaysSoInOneLine) {
    const auto open = [] {
        ::setenv("ALSOFT_DRIVERS", "alsa", 1);
        ::setenv("ALSA_CONFIG_PATH", "/nowhere", 1);    // hides a card that this machine may have
        Sound::OpenCard();
        Sound::Update();
        std::fputs("end", stderr);
        std::_Exit(0);
    };
    EXPECT_EXIT(open(), ExitedWithCode(0),
                testing::MatchesRegex("[0-9.]+ warning: There is no sound card that works[^\n]*\nend"));
}

TEST_F(CardTest, OnACardSoundsEndByThemselves) {
    const auto play = [] {
        ::setenv("ALSOFT_DRIVERS", "null", 1);    // a card without a loudspeaker, in real time
        DescribeObjects();
        DescribeAudio();
        Sound::OpenCard();
        AudioSource& source = *SceneObject::Create("source").AddComponent<AudioSource>();
        source.SetClip(AudioClip::Decode(MakeSound({{440, 4}})));
        source.SetPitch(10);
        source.Play();
        Sound::Update();
        const auto voices = Sound::CountVoices();
        const bool hasEnded = WaitUntil([&] { return !source.IsPlaying() && Sound::CountVoices() == 0; }, Sound::Update);
        Sound::Close();
        std::_Exit(voices == 1 && hasEnded ? 0 : 1);
    };
    EXPECT_EXIT(play(), ExitedWithCode(0), "");
}

TEST(QuietLibraries, HidesWhatThisThreadPrintsMeanwhileAndNothingElse) {
    testing::internal::CaptureStderr();
    std::fputs("before, ", stderr);
    {
        const QuietLibraries quiet;
        std::fputs("hidden, ", stderr);
        std::thread([] { std::fputs("another thread, ", stderr); }).join();
    }
    std::fputs("after", stderr);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "before, another thread, after");
}

TEST(Voice, ReportsAStallWhenItIsNotFedInTime) {
    const auto device = OutputDevice::OpenFile(Path(testing::TempDir()) / "mix.wav");
    Voice voice(1, SoundDecoder::Examine(MakeSound({{440, 5}})), false, 0);
    voice.Set({});
    device->Advance(4.2, [&] { voice.Feed(); });
    EXPECT_FALSE(voice.HasStalled() || voice.IsOver());
    Voice forgotten(1, SoundDecoder::Examine(MakeSound({{440, 5}})), false, 0);
    forgotten.Set({});
    device->Advance(1.5, [] {});
    forgotten.Feed();
    EXPECT_TRUE(forgotten.HasStalled());
    EXPECT_FALSE(forgotten.IsOver());
    EXPECT_TRUE(voice.IsOver());
}

TEST(OutputDevice, AFileThatCannotBeWrittenIsNoDevice) {
    EXPECT_FALSE(OutputDevice::OpenFile("/nowhere/mix.wav"));
    EXPECT_FALSE(Sound::OpenFile(testing::TempDir()));
}

}    // namespace
}    // namespace engine
