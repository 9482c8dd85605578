#pragma once

#include <string>

#include <boost/asio/ip/tcp.hpp>

#include "server/GameProtocol.h"
#include "support/WaitUntil.h"

/// A player of the sample game who waits for every answer.
///     Player anna(server.gamePort);
///     anna.Say(server::Message::Login, "Anna");
///     EXPECT_EQ(anna.Hear(), static_cast<int>(server::Message::Welcome));
class Player {
public:
    explicit Player(int port) : stream("127.0.0.1", std::to_string(port)) {}

    template <class... Parts>
    void Say(server::Message message, const Parts&... parts) {
        stream.expires_after(testTimeout);
        stream << server::Frame(server::Write(message, parts...)) << std::flush;
    }
    /// The number of the next message, or 0 when the connection has ended or the length is wrong.
    int Hear() {
        stream.expires_after(testTimeout);
        std::uint32_t length = 0;
        if (!stream.read(reinterpret_cast<char*>(&length), 4) || length > 1000) return 0;
        heard.resize(length);
        stream.read(heard.data(), length);
        return static_cast<unsigned char>(heard[0]) + 256 * heard[1];
    }

    boost::asio::ip::tcp::iostream stream;
    std::string heard;
};
