#include "engine/audio/AudioClip.h"

#include <gtest/gtest.h>

#include <cmath>
#include <ctime>
#include <numbers>
#include <random>

#include "engine/audio/DescribeAudio.h"
#include "engine/audio/SoundDecoder.h"
#include "engine/object/Describe.h"
#include "support/Rounds.h"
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

TEST_F(AudioClipTest, FloatingPointSamplesAreScaledAndClipped) {
    const auto sound = SoundDecoder::Examine(MakeSound({{441, 0.1, 1.5f}}, SoundFormat::FloatWav, 2));
    ASSERT_TRUE(sound);
    std::vector<std::int16_t> samples(static_cast<std::size_t>(sound->frames) * 2);
    ASSERT_EQ(SoundDecoder(*sound).Read(samples), sound->frames);
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const double exact = 1.5 * std::sin(2 * std::numbers::pi * static_cast<double>(i / 2) / 100);
        ASSERT_NEAR(samples[i], 32767 * std::clamp(exact, -1.0, 1.0), 1) << i;
    }
}

TEST_F(AudioClipTest, ACutFilePlaysAsFarAsItGoes) {
    for (const SoundFormat format : {SoundFormat::Wav, SoundFormat::Ogg, SoundFormat::Mp3}) {
        std::string bytes = MakeSound({{440, 20}}, format);
        bytes.resize(bytes.size() / 2);
        const auto clip = AudioClip::Decode(std::move(bytes));
        ASSERT_TRUE(clip) << static_cast<int>(format);
        EXPECT_NEAR(clip->length, 9, 1.2) << static_cast<int>(format);    // the headers differ in size
    }
}

TEST_F(AudioClipTest, BytesThatAreNoSoundAreRefused) {
    for (const std::string& bytes : {std::string(), std::string("RIFF"), std::string(5000, '\0'), std::string("<html>404</html>"),
                                     MakeSound({{440, 1}}, SoundFormat::Wav, 6), MakeSound({{440, 1}}, SoundFormat::Wav, 1, 500),
                                     MakeSound({}), MakeSound({{440, 1}}, SoundFormat::Mp3).substr(0, 100)})
        EXPECT_FALSE(AudioClip::Decode(bytes)) << bytes.substr(0, 20);
}

TEST_F(AudioClipTest, AnMp3SoundsTheSameAfterSeeking) {
    std::vector<Tone> tones;
    for (int i = 0; i < 100; ++i)
        tones.push_back({100.0 + i * 37 % 90 * 100, 0.05 + i % 7 * 0.03, 0.1f + 0.1f * static_cast<float>(i % 5)});
    const auto sound = SoundDecoder::Examine(MakeSound(tones, SoundFormat::Mp3));
    std::vector<std::int16_t> whole(static_cast<std::size_t>(sound->frames)), part(2000);
    SoundDecoder decoder(*sound);
    decoder.Read(whole);
    for (std::size_t from = 0; from + part.size() < whole.size(); from += 17777) {
        decoder.Seek(static_cast<std::int64_t>(from));
        decoder.Read(part);
        int largest = 0;
        for (std::size_t i = 0; i < part.size(); ++i) largest = std::max(largest, std::abs(part[i] - whole[from + i]));
        EXPECT_LT(largest, 10) << from;
    }
}

/// Wrong sizes in a damaged file must not cost time or memory.
TEST_F(AudioClipTest, MutatedFilesAreRefusedOrPlayAsFarAsTheyGo) {
    const int rounds = Rounds(600);
    std::vector<std::string> sounds;
    for (const SoundFormat format : {SoundFormat::Wav, SoundFormat::FloatWav, SoundFormat::Ogg, SoundFormat::Mp3})
        for (const int channels : {1, 2}) sounds.push_back(MakeSound({{440, 0.3}, {0, 0.2}, {900, 1}}, format, channels, 8000));
    std::mt19937 random(7);
    int played = 0;
    double slowest = 0;
    for (int round = 0; round < rounds; ++round) {
        std::string bytes = sounds[random() % sounds.size()];
        // Half of the changes hit the header, which contains the sizes.
        for (int change = random() % 4; change >= 0; --change)
            bytes[random() % (random() % 2 ? 100 : bytes.size())] = static_cast<char>(random());
        if (random() % 4 == 0) bytes.resize(random() % bytes.size());
        const std::clock_t begin = std::clock();
        const auto sound = SoundDecoder::Examine(std::move(bytes));
        if (sound) {
            SoundDecoder decoder(*sound);
            std::vector<std::int16_t> samples(static_cast<std::size_t>(2000 * sound->channels));
            std::int64_t frames = 0;
            while (const std::int64_t read = decoder.Read(samples)) frames += read;
            decoder.Seek(random() % sound->frames);
            decoder.Read(samples);
            EXPECT_LE(frames, 1000000) << round;
            EXPECT_LE(sound->frames, 1000000) << round;
            ++played;
        }
        slowest = std::max(slowest, static_cast<double>(std::clock() - begin) / CLOCKS_PER_SEC);
    }
    EXPECT_GT(played, rounds / 4);
    EXPECT_LT(slowest, 1) << "seconds for one file";
    if (IsLongRun()) std::printf("%d of %d played, the slowest took %g s\n", played, rounds, slowest);
}

}    // namespace
}    // namespace engine
