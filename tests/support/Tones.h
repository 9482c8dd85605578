#pragma once

#include <string>
#include <vector>

enum class SoundFormat { Wav, FloatWav, Ogg, Mp3 };

/// One piece of a test sound. A frequency of 0 is silence.
struct Tone {
    double frequency = 440, seconds = 1;
    float loudness = 0.5f;
};

/// The bytes of a sound file that plays the tones one after the other.
///     AudioClip::Decode(MakeSound({{440, 0.5}, {880, 0.5}}))
std::string MakeSound(const std::vector<Tone>& tones, SoundFormat format = SoundFormat::Wav, int channels = 1, int rate = 44100);
