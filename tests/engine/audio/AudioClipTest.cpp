#include "engine/audio/AudioClip.h"

#include <gtest/gtest.h>

#include "engine/audio/DescribeAudio.h"
#include "engine/object/Describe.h"
#include "support/Tones.h"

namespace engine {
namespace {

class AudioClipTest : public testing::Test {
protected:
    AudioClipTest() {
        DescribeObjects();
        DescribeAudio();
    }
};

TEST_F(AudioClipTest, KnowsLengthAndChannelsOfEveryFormat) {
    for (const SoundFormat format : {SoundFormat::Wav, SoundFormat::Ogg, SoundFormat::Mp3})
        for (const int channels : {1, 2})
            for (const double seconds : {0.01, 0.75, 20.0}) {
                const auto clip = AudioClip::Decode(MakeSound({{440, seconds}}, format, channels));
                ASSERT_TRUE(clip) << static_cast<int>(format) << ' ' << seconds;
                EXPECT_NEAR(clip->length, seconds, 1e-4) << static_cast<int>(format);
                EXPECT_EQ(clip->channels, channels);
            }
}

TEST_F(AudioClipTest, ACutFilePlaysAsFarAsItGoes) {
    for (const SoundFormat format : {SoundFormat::Wav, SoundFormat::Ogg, SoundFormat::Mp3}) {
        std::string bytes = MakeSound({{440, 20}}, format);
        bytes.resize(bytes.size() / 2);
        const auto clip = AudioClip::Decode(std::move(bytes));
        ASSERT_TRUE(clip) << static_cast<int>(format);
        EXPECT_NEAR(clip->length, 9, 1.2) << static_cast<int>(format);    // heads differ in size
    }
}

TEST_F(AudioClipTest, WhatIsNoSoundIsNothing) {
    for (const std::string& bytes : {std::string(), std::string("RIFF"), std::string(5000, '\0'), std::string("<html>404</html>"),
                                     MakeSound({{440, 1}}, SoundFormat::Wav, 6), MakeSound({{440, 1}}, SoundFormat::Wav, 1, 500),
                                     MakeSound({}), MakeSound({{440, 1}}, SoundFormat::Mp3).substr(0, 100)})
        EXPECT_FALSE(AudioClip::Decode(bytes)) << bytes.substr(0, 20);
}

}    // namespace
}    // namespace engine
