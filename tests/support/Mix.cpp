/*
 * Reads a whole stereo file into memory and measures stretches of it. Methods that take times
 * convert them with `FrameAt`, which keeps them inside the recording, and read frames through
 * `Sample`, which picks a channel or averages both. `FindBegin` and `FindEnd` search the
 * interleaved samples directly, so either channel can end the silence.
 */
#include "support/Mix.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <stdexcept>

Mix::Mix(const std::filesystem::path& path) {
    SF_INFO info{};
    SNDFILE* const file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file || info.channels != 2) throw std::runtime_error(path.string() + " is no stereo sound");
    rate = info.samplerate;
    samples.resize(static_cast<std::size_t>(info.frames) * 2);
    sf_readf_float(file, samples.data(), info.frames);
    sf_close(file);
}

double Mix::GetLength() const { return static_cast<double>(samples.size() / 2) / rate; }

std::size_t Mix::FrameAt(double second) const {
    // Times before the start become 0 and times after the end become the frame count, so loops up
    // to this value stay inside `samples`. At a rate of 48000, 0.5 seconds is frame 24000.
    return std::min(samples.size() / 2, static_cast<std::size_t>(std::lround(std::max(0.0, second) * rate)));
}

double Mix::Sample(std::size_t frame, Side side) const {
    const float left = samples[frame * 2], right = samples[frame * 2 + 1];
    return side == Left ? left : side == Right ? right : (left + right) / 2;
}

double Mix::HowLoud(double frequency, double from, double to, Side side) const {
    const std::size_t begin = FrameAt(from), end = FrameAt(to);
    std::complex<double> sum;
    double weights = 0;
    for (std::size_t i = begin; i < end; ++i) {
        // This weight fades in and out, which keeps other frequencies from leaking in.
        const double part = (static_cast<double>(i - begin) + 0.5) / static_cast<double>(end - begin);
        const double weight = 0.5 - 0.5 * std::cos(2 * std::numbers::pi * part);
        sum += weight * Sample(i, side) * std::polar(1.0, -2 * std::numbers::pi * frequency * static_cast<double>(i) / rate);
        weights += weight;
    }
    // A real tone puts only half its amplitude into the sum, hence the factor 2: amplitude 0.5
    // gives 0.25 before doubling. An empty stretch has no weights and counts as silent.
    return weights > 0 ? 2 * std::abs(sum) / weights : 0;
}

double Mix::Peak(double from, double to, Side side) const {
    double peak = 0;
    for (std::size_t i = FrameAt(from); i < FrameAt(to); ++i) peak = std::max(peak, std::abs(Sample(i, side)));
    return peak;
}

double Mix::LargestStep(double from, double to) const {
    double step = 0;
    // Starts one frame late, so that the first comparison does not reach back before `from`.
    for (std::size_t i = FrameAt(from) + 1; i < FrameAt(to); ++i)
        step = std::max(step, std::abs(Sample(i, Both) - Sample(i - 1, Both)));
    return step;
}

double Mix::FindBegin() const {
    const auto first = std::ranges::find_if(samples, [](float sample) { return std::abs(sample) > silence; });
    // Two samples make a frame: index 7 is the right sample of frame 3.
    return first == samples.end() ? 0 : static_cast<double>((first - samples.begin()) / 2) / rate;
}

double Mix::FindEnd() const {
    std::size_t end = samples.size();
    while (end > 0 && std::abs(samples[end - 1]) <= silence) --end;
    return static_cast<double>(end / 2) / rate;
}
