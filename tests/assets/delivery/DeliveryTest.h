#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/base/Files.h"

namespace client {

/// All services of content delivery, as after the start of the game, with empty folders of their own. Time stands still
/// but for `NextFrame`.
class DeliveryTest : public testing::Test {
protected:
    DeliveryTest();
    ~DeliveryTest() override;

    static void NextFrame(double seconds = 0.01);
    /// Log lines so far that contain the text.
    int CountLines(std::string_view text) const;
    /// A file that loads as a bundle, of roughly this size.
    static std::string MakeBundle(const std::string& name, std::size_t size = 100);

    Path data, package;    // what the client writes, and what came with it
    std::vector<std::string> lines;

private:
    int listener;
};

}    // namespace client
