#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/base/Files.h"
#include "support/CapturedLog.h"

namespace client {

/// All services of content delivery, as after the start of the game, with empty folders of their own. Time stands still
/// but for `NextFrame`.
class DeliveryTest : public testing::Test {
protected:
    DeliveryTest();
    ~DeliveryTest() override;

    static void NextFrame(double seconds = 0.01);
    /// A frame in which answers arrive. While one is still due it takes no time, however busy the machine is.
    static void NextFrameWithAnswers(double seconds = 0.01);
    /// A file that loads as a bundle, of roughly this size.
    static std::string MakeBundle(const std::string& name, std::size_t size = 100);

    Path data, package;    // what the client writes, and what came with it
    CapturedLog log;
};

}    // namespace client
