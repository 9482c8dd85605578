#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <string>
#include <vector>

#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "net/DescribeNet.h"
#include "render/kernel/SRPScheduler.h"
#include "support/CapturedLog.h"
#include "support/WaitUntil.h"

namespace client {

/// A message that begins with its id, and a message with its frame.
inline std::string MakeMessage(int id, const std::string& content = {}) {
    return std::string{static_cast<char>(id), static_cast<char>(id >> 8), 0, 0} + content;
}
inline std::string MakeFrame(const std::string& message) {
    const auto length = static_cast<std::uint32_t>(message.size());
    std::string frame(reinterpret_cast<const char*>(&length), sizeof(length));
    return frame + message;
}

/// Runs frames by hand and captures the log.
class NetFixture : public testing::Test {
protected:
    NetFixture() {
        DescribeObjects();
        DescribeNet();
        SRPScheduler::Instance().Initialize();
    }
    ~NetFixture() override {
        SRPScheduler::Instance().Dispose();
        FinishDestroys();
    }

    static void RunFrame() {
        SRPScheduler::Instance().Update();
        FinishDestroys();
    }
    static void RunUntil(const std::function<bool()>& isDone, const char* what) {
        ASSERT_TRUE(WaitUntil(isDone, RunFrame)) << what;
    }

    CapturedLog log;
};

}    // namespace client
