#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <string>
#include <vector>

#include "net/NetThread.h"

#include <boost/asio/ip/tcp.hpp>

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

/// Makes "::1" a silent address at this port: the queue for new connections is full, so the system drops all further requests.
class SilentAddress {
public:
    explicit SilentAddress(int port) {
        using boost::asio::ip::tcp;
        const tcp::endpoint place(boost::asio::ip::address_v6::loopback(), static_cast<std::uint16_t>(port));
        // Where no network has IPv6, clients only look for "127.0.0.1".
        const auto known = tcp::resolver(context).resolve("", std::to_string(port), tcp::resolver::address_configured, error);
        if (!error && known.size() < 2) error = boost::asio::error::address_family_not_supported;
        if (!error) acceptor.open(place.protocol(), error);
        if (!error) acceptor.bind(place, error);
        if (!error) acceptor.listen(0, error);
        for (int i = 0; i < 8 && !error; ++i) crowd.emplace_back(context).async_connect(place, [](auto) {});
    }
    void Answer() {
        crowd.clear();    // otherwise it would fill the queue again
        acceptor.non_blocking(true);
        for (boost::system::error_code none; !none;) acceptor.accept(none);
    }

    boost::system::error_code error;    // if clients don't look for "::1" on this machine, or the port is in use there

private:
    boost::asio::io_context context;
    boost::asio::ip::tcp::acceptor acceptor{context};
    std::vector<boost::asio::ip::tcp::socket> crowd;
};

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
