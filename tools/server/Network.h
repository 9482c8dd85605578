#pragma once

#include <utility>    // the coroutines of Boost 1.74 use it without including it

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>

namespace server {

namespace asio = boost::asio;
using Task = asio::awaitable<void>;
using Socket = asio::ip::tcp::socket;
using Acceptor = asio::ip::tcp::acceptor;
using Error = boost::system::error_code;

/// Pass this to an asynchronous call to get its failure in `error` instead of an exception.
inline auto Into(Error& error) { return asio::redirect_error(asio::use_awaitable, error); }

inline Task Sleep(double seconds) {
    asio::steady_timer timer(co_await asio::this_coro::executor);
    timer.expires_after(std::chrono::microseconds(static_cast<long long>(seconds * 1e6)));
    co_await timer.async_wait(asio::use_awaitable);
}

/// Waits for the next connection. Goes on after a failure: most often, the process has too many open files, and some clients will
/// leave.
inline asio::awaitable<Socket> Accept(Acceptor& acceptor) {
    for (;;) {
        Error error;
        Socket socket = co_await acceptor.async_accept(Into(error));
        if (!error) co_return socket;
        co_await Sleep(0.1);
    }
}

}    // namespace server
