#pragma once

#include <filesystem>
#include <vector>

/// Analyses the sound file that a run has written with `--sound`.
///     const Mix mix(file);
///     EXPECT_GT(mix.HowLoud(440, 1, 2), 0.1);    // between the first and the second second
/// How loud a given volume comes out depends on the device, so compare sounds with each other, not with a fixed number.
class Mix {
public:
    enum Side { Both, Left, Right };
    static constexpr double silence = 0.0001;    // the device adds noise up to this level

    explicit Mix(const std::filesystem::path& file);    // throws when there is no such file

    double GetLength() const;    // in seconds
    /// The amplitude of one frequency between two times. About 0.001 of the other frequencies' amplitude leaks in.
    double HowLoud(double frequency, double from, double to, Side side = Both) const;
    /// The largest sample between two times, at any frequency.
    double Peak(double from, double to, Side side = Both) const;
    /// The largest difference between neighbouring samples. A click shows as a larger difference than the tones alone have.
    double LargestStep(double from, double to) const;
    /// The times of the first and the last sample above `silence`; both 0 if there is none.
    double FindBegin() const;
    double FindEnd() const;

private:
    std::size_t FrameAt(double second) const;
    double Sample(std::size_t frame, Side side) const;

    int rate = 0;
    std::vector<float> samples;    // left, right, left, ...
};
