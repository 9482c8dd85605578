/*
 * Answers HTTP requests and, for targets that contain a chosen text, disturbs the exchange on
 * purpose. Listen starts one Serve coroutine per connection, which handles its requests one after
 * another: it picks a fault or asks the site, builds the head and lets Send write it with the
 * body. The counters of used-up faults belong to the server, so all its connections share them.
 */
#include "HttpServer.h"

#include <sstream>

#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>

namespace server {
namespace {

namespace http = boost::beast::http;
constexpr std::uint64_t largestUpload = 64 << 20;
constexpr double slice = 0.05;    // seconds between the pieces of a slow answer

}    // namespace

HttpServer::HttpServer(Acceptor listening, Site& site, const Faults& faults, RequestLog& log)
    : acceptor(std::move(listening)), port(acceptor.local_endpoint().port()), site(site), faults(faults), log(log) {
    asio::co_spawn(acceptor.get_executor(), Listen(), asio::detached);
}

Task HttpServer::Listen() {
    for (;;) {
        Socket socket = co_await Accept(acceptor);
        asio::co_spawn(acceptor.get_executor(), Serve(std::move(socket)), asio::detached);
    }
}

Task HttpServer::Serve(Socket socket) {
    // Outlives the single request, because a read may already take in the start of the next one.
    boost::beast::flat_buffer buffer;
    for (bool isOpen = true; isOpen;) {
        http::request_parser<http::string_body> parser;
        parser.body_limit(largestUpload);
        Error error;
        co_await http::async_read(socket, buffer, parser, Into(error));
        if (error) co_return;
        const auto& sent = parser.get();
        const Request request{std::string(sent.method_string()), std::string(sent.target()),
                              std::string(sent[http::field::content_type]), sent.body()};

        const bool isMeant = request.target.find(faults.only) != std::string::npos;
        if (isMeant && faults.isSilent) {
            log.Write(port, request.method, request.target, 0, 0, "silent");
            // Waits until the client closes the connection.
            co_await socket.async_wait(Socket::wait_read, Into(error));
            co_return;
        }
        if (isMeant && faults.delay > 0) co_await Sleep(faults.delay);

        Answer answer;
        bool isCut = false;
        // The faults come in this order, each until its count is used up: with 1 refusal, the
        // first meant request gets 503 and does not count as missing. The query is left out of the
        // missing count, so /a?x=1 and /a?x=2 share one.
        if (isMeant && refused < faults.refuse) {
            ++refused;
            answer = {.status = 503, .note = "refused"};
        } else if (isMeant && faults.missingFirst > 0 &&
                   missed[request.target.substr(0, request.target.find('?'))]++ < faults.missingFirst) {
            answer = {.status = 404, .note = "missing at first"};
        } else {
            answer = site.Respond(request);
            if (isMeant && !answer.body.empty() && cut < faults.cut) {
                ++cut;
                isCut = true;
                answer.note = "cut";
            } else if (isMeant && !answer.body.empty() && spoiled < faults.spoil) {
                ++spoiled;
                // The length stays the same; of 5 bytes, the last 3 change.
                for (std::size_t i = answer.body.size() / 2; i < answer.body.size(); ++i) answer.body[i] ^= '\x5a';
                answer.note = "spoiled";
            }
        }

        http::response<http::empty_body> head(static_cast<http::status>(answer.status), sent.version());
        head.set(http::field::content_type, answer.type);
        // Set before the body is emptied for HEAD or halved by Send, so it names the full size.
        head.content_length(answer.body.size());
        head.keep_alive(sent.keep_alive());
        std::ostringstream text;
        text << head.base();
        if (request.method == "HEAD") answer.body.clear();
        isOpen = sent.keep_alive();
        const std::uint64_t count = co_await Send(socket, text.str(), answer.body, isCut);
        log.Write(port, request.method, request.target, count, answer.status, answer.note);
        if (isCut) co_return;
    }
    Error ignored;
    socket.shutdown(Socket::shutdown_both, ignored);
}

asio::awaitable<std::uint64_t> HttpServer::Send(Socket& socket, const std::string& head, const std::string& body, bool& isCut) {
    Error error;
    const std::size_t end = isCut ? body.size() / 2 : body.size();
    // At 1000 bytes per second a piece is 50 bytes. The minimum of 1 keeps the loop moving at
    // rates below 20; without a rate, the first write takes everything.
    const std::size_t piece = faults.rate > 0 ? std::max<std::size_t>(1, static_cast<std::size_t>(faults.rate * slice)) : end;
    std::size_t done = std::min(piece, end);
    const std::array<asio::const_buffer, 2> first = {asio::buffer(head), asio::buffer(body.data(), done)};
    co_await asio::async_write(socket, first, Into(error));
    // A failed first write counts as no body bytes, even if some left.
    if (error) done = 0;
    while (!error && done < end) {
        co_await Sleep(slice);
        const std::size_t next = std::min(piece, end - done);
        co_await asio::async_write(socket, asio::buffer(body.data() + done, next), Into(error));
        if (!error) done += next;
    }
    // Tells Serve to give up the connection after a failed write too.
    isCut = isCut || error;
    co_return done;
}

}    // namespace server
