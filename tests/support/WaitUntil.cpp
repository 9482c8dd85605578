#include "support/WaitUntil.h"

#include <algorithm>
#include <thread>

testing::AssertionResult WaitUntil(const std::function<bool()>& condition, const std::function<void()>& step) {
    const auto end = std::chrono::steady_clock::now() + testTimeout;
    std::chrono::microseconds rest{200};
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return testing::AssertionFailure() << "waited in vain";
        std::this_thread::sleep_for(rest);
        if (step)
            step();
        else    // other threads do the work, and polling without a pause would slow them down
            rest = std::min(rest * 11 / 10, std::chrono::microseconds(10000));
    }
    return testing::AssertionSuccess();
}
