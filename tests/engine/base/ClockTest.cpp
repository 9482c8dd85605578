#include "engine/base/Clock.h"

#include <gtest/gtest.h>

#include <limits>

namespace engine {
namespace {

TEST(Clock, AnInfiniteScaleAdvancesTheGameByLessThanAMinute) {
    Clock::SetStep(0.1);
    constexpr float endless = std::numeric_limits<float>::infinity();
    for (const float scale : {endless, -endless, std::numeric_limits<float>::quiet_NaN()}) {
        const float before = Clock::GameTime();
        Clock::SetScale(scale);
        Clock::BeginFrame();
        EXPECT_GE(Clock::GameTime(), before) << scale;
        EXPECT_LT(Clock::GameTime(), before + 60) << scale;
    }
    Clock::SetScale(1);
    Clock::SetStep(0);
}

TEST(Clock, TheMeasuredTimeOfALongFrameIsNotLimited) {
    Clock::Advance(0);
    Clock::BeginFrame();
    Clock::Advance(2);
    Clock::BeginFrame();
    EXPECT_FLOAT_EQ(Clock::FrameTime(), 1.0f / 3) << "the game does not leap";
    EXPECT_EQ(Clock::MeasuredFrameTime(), 2);
    Clock::SetStep(0);
}

}    // namespace
}    // namespace engine
