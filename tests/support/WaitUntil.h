#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <functional>

/// The time limit for tests. Only a hang takes longer, even on a busy machine.
constexpr std::chrono::seconds testTimeout{180};

/// Calls `step` until the condition holds, with a short pause each time for other threads and processes.
///     ASSERT_TRUE(WaitUntil([&] { return answer.has_value(); }, MainThread::RunPosted));
/// It gives up only after `testTimeout`, so never use it to show that something does not happen.
[[nodiscard]] testing::AssertionResult WaitUntil(const std::function<bool()>& condition, const std::function<void()>& step = {});
