#pragma once

#include <filesystem>
#include <vector>

/// The sound that a run has written with `--sound`, for tests that listen to it.
///     const Mix mix(file);
///     EXPECT_GT(mix.HowLoud(440, 1, 2), 0.1);    // between the first and the second second
/// How loud a sound of a given volume comes out is the device's affair: compare, never expect a figure.
class Mix {
public:
    enum Side { Both, Left, Right };
    static constexpr double silence = 0.0001;    // the device adds some noise below that

    explicit Mix(const std::filesystem::path& file);    // throws when there is none

    double GetLength() const;    // in seconds
    /// The amplitude of one pitch in a stretch of time; some 0.001 of what other pitches have leaks in.
    double HowLoud(double frequency, double from, double to, Side side = Both) const;
    /// The highest sample of a stretch, whatever its pitch.
    double Peak(double from, double to, Side side = Both) const;
    /// The largest difference between two neighbours: a click is one that the tones alone don't have.
    double LargestStep(double from, double to) const;
    /// When the first and the last sample are heard; both 0 in silence.
    double FindBegin() const;
    double FindEnd() const;

private:
    std::size_t FrameAt(double second) const;
    double Sample(std::size_t frame, Side side) const;

    int rate = 0;
    std::vector<float> samples;    // left, right, left, ...
};
