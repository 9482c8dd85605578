#include "engine/base/Curve.h"

#include <gtest/gtest.h>

#include <limits>

namespace engine {
namespace {

TEST(Curve, HasAValueAtAnyTime) {
    const Curve line = Curve::Line(1, 10, 3, 20);
    constexpr float never = std::numeric_limits<float>::quiet_NaN(), always = std::numeric_limits<float>::infinity();
    const std::pair<float, float> cases[] = {{0, 10}, {1, 10},       {2, 15},      {3, 20},
                                             {4, 20}, {-always, 10}, {always, 20}, {never, 10}};
    for (const auto& [time, value] : cases) EXPECT_EQ(line.At(time), value) << time;
    EXPECT_EQ(Curve().At(1), 0);

    const Gradient fade{.alphas = {{0, 1}, {2, 0}}};
    EXPECT_EQ(fade.At(0.5f).a, 0.75f);
    EXPECT_EQ(fade.At(never).a, 1);
}

}    // namespace
}    // namespace engine
