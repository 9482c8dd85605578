#include "engine/base/Format.h"

#include <gtest/gtest.h>

#include <limits>

namespace engine {
namespace {

TEST(Format, AFloatHasSevenDigitsAndItsExactTextOnRequest) {
    const struct {
        float value;
        const char *text, *exact;
    } cases[] = {
        {0.040000003f, "0.04", "0.040000003"},
        {1 / 3.0f, "0.3333333", "0.33333334"},
        {16.7f, "16.7", "16.7"},
        {-1234567.5f, "-1234568", "-1234567.5"},
        {100, "100", "100"},
        {0.0001f, "0.0001", "0.0001"},
        {0.00001f, "1E-05", "1e-05"},
        {16777216, "1.677722E+07", "16777216"},
        {0, "0", "0"},
        {std::numeric_limits<float>::quiet_NaN(), "NaN", "NaN"},
        {-std::numeric_limits<float>::infinity(), "-Infinity", "-Infinity"},
    };
    for (const auto& [value, text, exact] : cases) {
        EXPECT_EQ(Format("{0}", value), text);
        EXPECT_EQ(Format("{0:R}", value), exact);
    }
    EXPECT_EQ(Format("{0:R} {1:R}", 16777217, "a"), "16777217 a");
}

}    // namespace
}    // namespace engine
