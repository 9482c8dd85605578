#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "net/NetThread.h"

#include <boost/asio/any_io_executor.hpp>
#include <boost/asio/awaitable.hpp>

namespace client {

/// The web socket protocol, for coroutines on the network thread. Errors are thrown. Only one call of each kind at a time.
class WebSocketStream : public std::enable_shared_from_this<WebSocketStream> {
public:
    template <class T = void>
    using Task = boost::asio::awaitable<T>;

    struct Piece {
        enum class Kind { Text, Binary, Close } kind = Kind::Binary;
        std::size_t count = 0;
        bool isLast = false;    // the last piece of its message
        std::uint16_t code = 0;
        std::string reason;
    };

    /// For "ws://host:port/path" or "wss://...". The latter verifies the server's certificate and its host name.
    static std::shared_ptr<WebSocketStream> Create(const boost::asio::any_io_executor& executor, const std::string& address);
    virtual ~WebSocketStream() = default;

    virtual Task<> Connect() = 0;
    virtual Task<Piece> Receive(char* place, std::size_t size) = 0;
    virtual Task<> Send(std::string_view message) = 0;
    /// Ends after `longestClose` even if the server doesn't answer.
    virtual Task<> Close(std::uint16_t code, std::string_view reason) = 0;

    static inline std::chrono::milliseconds longestClose{5000};    // tests shorten it
};

}    // namespace client
