#include "net/websocket/WebSocketStream.h"

#include <algorithm>
#include <vector>

#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "engine/base/ParseNumber.h"
#include "net/NetBuffer.h"

namespace client {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;

constexpr auto longestConnect = std::chrono::seconds(15);

struct Address {
    bool isSecure;
    std::string host, port, path;
};

Address ReadAddress(std::string_view text) {
    Address address;
    address.isSecure = text.starts_with("wss:");
    text.remove_prefix(std::min(text.size(), text.find("://") + 3));
    const std::size_t path = std::min(text.size(), text.find('/'));
    address.path = path < text.size() ? text.substr(path) : "/";
    const std::string_view place = text.substr(0, path);
    const std::size_t colon = place.rfind(':');
    address.host = place.substr(0, colon);
    address.port = colon == place.npos ? "" : place.substr(colon + 1);
    if (address.host.starts_with('[') && address.host.ends_with(']'))
        address.host = address.host.substr(1, address.host.size() - 2);
    return address;
}

/// Once the web socket has ended, Beast waits for the server to end the TCP connection, too. Some servers never do, so this
/// connection is closed at once.
template <class Layer>
struct Connection : Layer {
    using Layer::Layer;
};

/// Beast calls this at the end, instead of its own function that waits.
template <class Layer, class Handler>
void async_teardown(beast::role_type, Connection<Layer>& connection, Handler&& handler) {
    beast::get_lowest_layer(connection).close();
    asio::post(connection.get_executor(), beast::bind_front_handler(std::forward<Handler>(handler), boost::system::error_code()));
}

template <class Layer>
class Stream : public WebSocketStream {
public:
    template <class... Args>
    explicit Stream(Address address, Args&&... args) : address(std::move(address)), stream(std::forward<Args>(args)...) {}

    Task<> Connect() override {
        // The resolver would drop the upper bits of a larger number.
        if (!address.port.empty() && !engine::ParseNumber<std::uint16_t>(address.port))
            throw std::runtime_error("there is no port " + address.port);
        auto& tcp = beast::get_lowest_layer(stream);
        asio::ip::tcp::resolver resolver(tcp.get_executor());
        const auto places = co_await resolver.async_resolve(address.host, address.port, asio::use_awaitable);
        co_await ConnectToAny({places.begin(), places.end()});
        tcp.socket().set_option(asio::ip::tcp::no_delay(true));
        co_await Secure();
        tcp.expires_never();    // now the web socket's own time-outs apply
        stream.set_option(websocket::stream_base::timeout::suggested(beast::role_type::client));
        stream.read_message_max(sizeof(std::uint32_t) + longestMessage);    // plus the length in front of the message
        stream.binary(true);
        co_await stream.async_handshake(address.host + ":" + address.port, address.path, asio::use_awaitable);
    }

    Task<Piece> Receive(char* place, std::size_t size) override {
        boost::system::error_code error;
        Piece piece;
        piece.count =
            co_await stream.async_read_some(asio::buffer(place, size), asio::redirect_error(asio::use_awaitable, error));
        if (error && stream.reason().code != websocket::close_code::none) {
            piece.kind = Piece::Kind::Close;
            piece.code = stream.reason().code;
            piece.reason = stream.reason().reason.c_str();
        } else if (error) {
            throw boost::system::system_error(error);
        } else {
            piece.kind = stream.got_text() ? Piece::Kind::Text : Piece::Kind::Binary;
            piece.isLast = stream.is_message_done();
        }
        co_return piece;
    }

    Task<> Send(std::string_view message) override { co_await stream.async_write(asio::buffer(message), asio::use_awaitable); }

    Task<> Close(std::uint16_t code, std::string_view reason) override {
        // Beast would wait 30 seconds for a server that does not answer.
        asio::steady_timer timer(stream.get_executor(), longestClose);
        timer.async_wait([weak = weak_from_this(), this](boost::system::error_code error) {
            const std::shared_ptr<WebSocketStream> self = weak.lock();
            if (self && !error) beast::get_lowest_layer(stream).close();
        });
        const websocket::close_reason closeReason(static_cast<websocket::close_code>(code), {reason.data(), reason.size()});
        boost::system::error_code error;
        co_await stream.async_close(closeReason, asio::redirect_error(asio::use_awaitable, error));
        const bool wasCutOff = std::chrono::steady_clock::now() >= timer.expiry();
        if (error && !wasCutOff) throw boost::system::system_error(error);
    }

protected:
    /// In some networks, IPv6 is dead without a sign. So an address gets only three seconds if another follows. The last one gets the
    /// rest of the time; if it refuses, the others are tried again, as their lines may only be slow.
    Task<> ConnectToAny(std::vector<asio::ip::tcp::endpoint> places) {
        auto& tcp = beast::get_lowest_layer(stream);
        const auto end = std::chrono::steady_clock::now() + longestConnect;
        boost::system::error_code error = asio::error::not_connected;
        for (auto place = places.begin(); error && place + 1 != places.end(); ++place) {
            tcp.expires_after(std::chrono::seconds(3));
            co_await tcp.async_connect(place, place + 1, asio::redirect_error(asio::use_awaitable, error));
        }
        tcp.expires_at(end);
        std::reverse(places.begin(), places.end());
        if (error) co_await tcp.async_connect(places, asio::use_awaitable);
    }
    virtual Task<> Secure() { co_return; }

    const Address address;
    websocket::stream<Connection<Layer>> stream;
};

/// A base of `SecureStream`, as the context must exist before the stream is created.
struct SecureContext {
    SecureContext() {
        context.set_default_verify_paths();
        context.set_verify_mode(asio::ssl::verify_peer);
    }
    asio::ssl::context context{asio::ssl::context::tls_client};
};

class SecureStream final : private SecureContext, public Stream<beast::ssl_stream<beast::tcp_stream>> {
public:
    SecureStream(const Address& address, const asio::any_io_executor& executor) : Stream(address, executor, context) {}

private:
    Task<> Secure() override {
        auto& layer = stream.next_layer();
        SSL_set_tlsext_host_name(layer.native_handle(), address.host.c_str());
        layer.set_verify_callback(asio::ssl::host_name_verification(address.host));
        co_await layer.async_handshake(asio::ssl::stream_base::client, asio::use_awaitable);
    }
};

}    // namespace

std::shared_ptr<WebSocketStream> WebSocketStream::Create(const asio::any_io_executor& executor, const std::string& text) {
    const Address address = ReadAddress(text);
    if (address.isSecure) return std::make_shared<SecureStream>(address, executor);
    return std::make_shared<Stream<beast::tcp_stream>>(address, executor);
}

}    // namespace client
