#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "net/DescribeNet.h"
#include "render/kernel/SRPScheduler.h"

namespace client {

/// A message with its number in front, and the frame around it.
inline std::string MakeMessage(int id, const std::string& content = {}) {
    return std::string{static_cast<char>(id), static_cast<char>(id >> 8), 0, 0} + content;
}
inline std::string MakeFrame(const std::string& message) {
    const auto length = static_cast<std::uint32_t>(message.size());
    std::string frame(reinterpret_cast<const char*>(&length), sizeof(length));
    return frame + message;
}

/// Runs frames by hand and keeps the log.
class NetTest : public testing::Test {
protected:
    NetTest() {
        DescribeObjects();
        DescribeNet();
        SRPScheduler::Instance().Initialize();
        listener = Log::AddListener([this](std::string_view text, std::string_view, LogType) { log.emplace_back(text); });
    }
    ~NetTest() override {
        SRPScheduler::Instance().Dispose();
        FinishDestroys();
        Log::RemoveListener(listener);
    }

    static void RunFrame() {
        SRPScheduler::Instance().Update();
        FinishDestroys();
    }
    /// Runs frames until it holds; fails when that takes too long.
    static void RunUntil(const std::function<bool()>& isDone, const char* what) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!isDone()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end) << "waited in vain: " << what;
            RunFrame();
            std::this_thread::yield();
        }
    }
    int CountInLog(const std::string& part) const {
        return static_cast<int>(std::count_if(log.begin(), log.end(), [&](auto& line) { return line.find(part) != line.npos; }));
    }

    std::vector<std::string> log;

private:
    int listener;
};

}    // namespace client
