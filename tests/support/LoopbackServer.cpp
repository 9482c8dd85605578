/*
 * Serves HTTP with blocking calls: one thread accepts connections, and each connection gets a
 * thread that reads requests and passes them to the handler. Sockets and threads stay in lists
 * until the server is destroyed, which wakes the blocked calls and joins the threads.
 */
#include "support/LoopbackServer.h"

#include <utility>

#include <atomic>
#include <boost/asio.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <list>
#include <mutex>
#include <thread>

namespace asio = boost::asio;
namespace http = boost::beast::http;

struct LoopbackServer::Inside {
    std::function<bool(const Exchange&)> handler;
    asio::io_context context;
    // Port 0 lets the system choose a free port, which `Url` reads back.
    asio::ip::tcp::acceptor acceptor{context, {asio::ip::address_v4::loopback(), 0}};
    std::atomic<int> connections{0};
    std::mutex mutex;
    // A list never moves its elements, so the reference held by a serving thread stays valid while
    // others are added.
    std::list<asio::ip::tcp::socket> sockets;
    std::list<std::thread> threads;

    void Accept() {
        for (;;) {
            boost::system::error_code error;
            asio::ip::tcp::socket socket(context);
            acceptor.accept(socket, error);
            if (error) return;
            ++connections;
            std::lock_guard lock(mutex);
            asio::ip::tcp::socket& kept = sockets.emplace_back(std::move(socket));
            threads.emplace_back([this, &kept] { Serve(kept); });
        }
    }

    void Serve(asio::ip::tcp::socket& socket) {
        // The buffer outlives a single request, because a read may already take in bytes of the
        // next one.
        boost::beast::flat_buffer buffer;
        boost::system::error_code error;
        for (;;) {
            http::request_parser<http::string_body> parser;
            // 64 << 20 is 67,108,864 bytes, well above the library's default limit for requests.
            parser.body_limit(64 << 20);
            http::read(socket, buffer, parser, error);
            if (error) return;
            const auto& request = parser.get();
            const auto text = [](auto view) { return std::string(view.data(), view.size()); };
            // `send` refers to local variables, so it must not be called after the handler has
            // returned. A failed write sets `error` and doesn't throw, as an exception would end
            // the program from this thread.
            const Exchange exchange{
                .method = text(request.method_string()),
                .target = text(request.target()),
                .body = request.body(),
                .contentType = text(request[http::field::content_type]),
                .acceptEncoding = text(request[http::field::accept_encoding]),
                .send = [&](const std::string& bytes) { asio::write(socket, asio::buffer(bytes), error); },
            };
            if (!handler(exchange)) break;
        }
        socket.shutdown(asio::socket_base::shutdown_both, error);
    }
};

LoopbackServer::LoopbackServer(std::function<bool(const Exchange&)> handler) : inside(std::make_unique<Inside>()) {
    inside->handler = std::move(handler);
    inside->threads.emplace_back([this] { inside->Accept(); });
}

LoopbackServer::~LoopbackServer() {
    boost::system::error_code error;
    ::shutdown(inside->acceptor.native_handle(), SHUT_RDWR);    // wakes `accept`
    // The accepting thread is the first in the list. Once it has ended, the lists no longer grow
    // and can be walked without the lock.
    inside->threads.front().join();
    // Ends reads that still wait for a request. A handler that blocks for other reasons would hold
    // up the join below.
    for (auto& socket : inside->sockets) socket.shutdown(asio::socket_base::shutdown_both, error);
    for (auto& thread : inside->threads)
        if (thread.joinable()) thread.join();
}

std::string LoopbackServer::Url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(inside->acceptor.local_endpoint().port()) + path;
}

int LoopbackServer::CountConnections() const { return inside->connections; }
