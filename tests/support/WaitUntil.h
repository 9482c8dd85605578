#pragma once

#include <gtest/gtest.h>

#include <functional>

/// Does `step` again and again until the condition holds, with a short rest each time for other threads and processes.
///     ASSERT_TRUE(WaitUntil([&] { return answer.has_value(); }, MainThread::RunPosted));
/// It gives up only after a time that nothing but a hang needs, so never use it to show that something does not happen.
[[nodiscard]] testing::AssertionResult WaitUntil(const std::function<bool()>& condition, const std::function<void()>& step = {});
