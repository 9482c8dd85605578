#include "engine/audio/AudioSource.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "engine/audio/DescribeAudio.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "support/Tones.h"

namespace engine {
namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();
const float notANumber = std::nanf("");

/// The test sets the time, and there is no output device.
class AudioSourceTest : public testing::Test {
protected:
    AudioSourceTest() {
        DescribeObjects();
        DescribeAudio();
        Clock::Advance(0);
    }
    ~AudioSourceTest() override { Scene::Clear(); }

    AudioSource& Make(double seconds) {
        AudioSource& source = *SceneObject::Create("source").AddComponent<AudioSource>();
        source.SetClip(AudioClip::Decode(MakeSound({{440, seconds}})));
        return source;
    }
};

TEST_F(AudioSourceTest, PlaysAsLongAsItsClipAndThenIsBackAtTheBeginning) {
    AudioSource& source = Make(2);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    Clock::Advance(1.5);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_FLOAT_EQ(source.GetTime(), 1.5f);
    Clock::Advance(0.5);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(source.GetTime(), 0);

    // Changing a source that has ended does not start it again.
    source.SetLooping(true);
    source.SetPitch(0.5f);
    source.SetTime(1);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, ADelayedSoundCountsAsPlayingFromTheCallOn) {
    AudioSource& source = Make(1);
    source.SetTime(0.25f);
    source.PlayDelayed(3);
    Clock::Advance(2.5);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_FLOAT_EQ(source.GetTime(), 0.25f);
    source.SetPitch(0.5f);    // does not change the delay
    Clock::Advance(1);
    EXPECT_FLOAT_EQ(source.GetTime(), 0.5f);
    Clock::Advance(1);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, ALoopGoesRoundUntilItIsStoppedOrMayEnd) {
    AudioSource& source = Make(2);
    source.SetLooping(true);
    source.Play();
    Clock::Advance(3601);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.GetTime(), 1, 1e-3);
    source.SetLooping(false);    // it finishes this loop
    Clock::Advance(0.5);
    EXPECT_TRUE(source.IsPlaying());
    Clock::Advance(0.6);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, PitchIsSpeedFromTheMomentItIsSet) {
    AudioSource& source = Make(4);
    source.Play();
    Clock::Advance(1);
    source.SetPitch(2);
    Clock::Advance(1);
    EXPECT_FLOAT_EQ(source.GetTime(), 3);
    Clock::Advance(0.5);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, StopsWhenItLosesItsClipOrIsDeactivated) {
    const std::pair<const char*, void (*)(AudioSource&)> ends[] = {
        {"stop", [](AudioSource& source) { source.Stop(); }},
        {"no clip", [](AudioSource& source) { source.SetClip(nullptr); }},
        {"another clip",
         [](AudioSource& source) {
             source.SetClip(AudioClip::Decode(MakeSound({{440, 5}})));
         }},
        {"a destroyed clip", [](AudioSource& source) { DestroyNow(source.GetClip()); }},
        {"disabled", [](AudioSource& source) { source.SetEnabled(false); }},
        {"object deactivated", [](AudioSource& source) { source.owner.SetActive(false); }},
    };
    for (const auto& [name, end] : ends) {
        AudioSource& source = Make(5);
        source.isPlayOnAwake = false;
        source.SetLooping(true);
        source.Play();
        Clock::Advance(1);
        end(source);
        EXPECT_FALSE(source.IsPlaying()) << name;
        EXPECT_EQ(source.GetTime(), 0) << name;
        source.owner.SetActive(false);
        source.Play();
        EXPECT_FALSE(source.IsPlaying()) << name << ", played while it is inactive";
        source.owner.SetActive(true);
        EXPECT_FALSE(source.IsPlaying()) << name << ", active again";
    }
}

TEST_F(AudioSourceTest, PlaysByItselfWhenItIsEnabledUnlessToldNotTo) {
    AudioSource& source = Make(5);
    source.owner.SetActive(false);
    source.owner.SetActive(true);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_TRUE(Clone(source.owner).GetComponent<AudioSource>()->IsPlaying());
}

TEST_F(AudioSourceTest, ASoundKeepsItsLengthWhenItsDataIsUnloaded) {
    AudioSource& source = Make(2);
    source.Play();
    source.GetClip()->UnloadAudioData();
    Clock::Advance(1);
    EXPECT_TRUE(source.IsPlaying());
    Clock::Advance(1);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, WildValuesAreBroughtIntoTheirRange) {
    AudioSource& source = Make(2);
    for (const auto& [set, result] : {std::pair{1.5f, 1.0f}, {-1, 0}, {infinity, 1}, {notANumber, 1}}) {
        source.SetVolume(set);
        EXPECT_EQ(source.GetVolume(), result) << set;
    }
    for (const auto& [set, result] : {std::pair{-2.0f, 0.1f}, {infinity, 10}, {notANumber, 10}, {1, 1}}) {
        source.SetPitch(set);
        EXPECT_EQ(source.GetPitch(), result) << set;
    }
    // The time in the clip, and whether the source plays on from there.
    for (const auto& [set, result, plays] :
         {std::tuple{-1.0f, 0.0f, true}, {1, 1, true}, {notANumber, 1, true}, {2, 0, false}, {infinity, 0, false}}) {
        if (!source.IsPlaying()) source.Play();
        source.SetTime(set);
        EXPECT_EQ(source.GetTime(), result) << set;
        EXPECT_EQ(source.IsPlaying(), plays) << set;
    }
    for (const float delay : {-5.0f, notANumber}) {
        source.PlayDelayed(delay);
        Clock::Advance(1);
        EXPECT_FLOAT_EQ(source.GetTime(), 1) << delay;
    }
    source.SetLooping(true);
    source.SetTime(7);
    EXPECT_FLOAT_EQ(source.GetTime(), 1);
    for (const float wild : {1e38f, infinity}) {
        source.SetTime(wild);
        EXPECT_TRUE(source.GetTime() >= 0 && source.GetTime() <= 2) << wild;
    }
}

}    // namespace
}    // namespace engine
