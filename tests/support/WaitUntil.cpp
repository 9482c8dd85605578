#include "support/WaitUntil.h"

#include <thread>

testing::AssertionResult WaitUntil(const std::function<bool()>& condition, const std::function<void()>& step) {
    const auto end = std::chrono::steady_clock::now() + hangTime;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return testing::AssertionFailure() << "waited in vain";
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        if (step) step();
    }
    return testing::AssertionSuccess();
}
