#pragma once

namespace engine {

/// Uniform random numbers. Main thread only.
class Random {
public:
    /// Both ends are included.
    static float Between(float low, float high);
    /// From 0 to `count` - 1; 0 if `count` is below 1.
    static int Below(int count);
    static void SetSeed(unsigned seed);
};

}    // namespace engine
