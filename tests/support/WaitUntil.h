#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <functional>

/// A time that nothing but a hang needs, however busy the machine is. For every limit that a test must set.
constexpr std::chrono::seconds hangTime{180};

/// Does `step` again and again until the condition holds, with a short rest each time for other threads and processes.
///     ASSERT_TRUE(WaitUntil([&] { return answer.has_value(); }, MainThread::RunPosted));
/// It gives up only after `hangTime`, so never use it to show that something does not happen.
[[nodiscard]] testing::AssertionResult WaitUntil(const std::function<bool()>& condition, const std::function<void()>& step = {});
