#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/base/Files.h"
#include "support/CapturedLog.h"

namespace client {

/// All services of content delivery, as they are after the start of the game, with empty folders. Time only advances in
/// `NextFrame`.
class DeliveryFixture : public testing::Test {
protected:
    DeliveryFixture();
    ~DeliveryFixture() override;

    static void NextFrame(double seconds = 0.01);
    /// Runs a frame that can receive answers. While requests are open, time stands still, so that a busy machine causes no
    /// time-outs.
    static void NextFrameWithAnswers(double seconds = 0.01);
    /// A valid bundle file of roughly this size.
    static std::string MakeBundle(const std::string& name, std::size_t size = 100);

    Path data, package;    // the client's data folder, and the app package
    CapturedLog log;
};

}    // namespace client
