/*
 * Draws from one shared generator, seeded by the system at start; setting a seed makes the same
 * calls repeat the same results.
 */
#include "engine/base/Random.h"

#include <random>

namespace engine {
namespace {
std::mt19937 generator{std::random_device{}()};
}

float Random::Between(float low, float high) {
    // As floats, the largest values round up to the maximum, so `part` can reach exactly 1.
    const float part = static_cast<float>(generator()) / static_cast<float>(std::mt19937::max());
    return low + (high - low) * part;
}

int Random::Below(int count) { return count < 1 ? 0 : std::uniform_int_distribution<int>(0, count - 1)(generator); }

void Random::SetSeed(unsigned seed) { generator.seed(seed); }

}    // namespace engine
