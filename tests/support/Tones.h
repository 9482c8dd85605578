#pragma once

#include <string>
#include <vector>

enum class SoundFormat { Wav, Ogg, Mp3 };

/// What a test sound is made of, piece after piece; a frequency of 0 is silence.
struct Tone {
    double frequency = 440, seconds = 1;
    float loudness = 0.5f;
};

/// A sound file of pure tones.
///     AudioClip::Decode(MakeSound({{440, 0.5}, {880, 0.5}}))
std::string MakeSound(const std::vector<Tone>& tones, SoundFormat format = SoundFormat::Wav, int channels = 1, int rate = 44100);
