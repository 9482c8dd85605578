/*
 * Opens a TCP connection on the network thread, then reads and writes it without blocking from
 * tasks on the main thread. `Open` resolves the host and tries its addresses through
 * `StartConnect` and `OnAnswer`, until `EndConnect` settles the result. After that, `Receive` and
 * `SendRest` post themselves again while the socket is not ready. `Finish` gives the socket back
 * to the network thread, which drains it. Handlers and tasks hold a shared pointer, so the object
 * outlives pending work, and they check `state` because it may have changed before they run.
 */
#include "net/TcpConnection.h"

#include <netinet/tcp.h>
#include <poll.h>

#include "engine/base/Format.h"
#include "render/kernel/SRPScheduler.h"

namespace client {
namespace {

using std::chrono::steady_clock;

constexpr auto longestFinish = std::chrono::milliseconds(500);
constexpr auto longestDrain = std::chrono::seconds(2);

void AppendRest(std::string& bytes, const WriteMessageGroup& group) {
    for (int i = 0; i < group.Payload(); ++i) {
        const WriteMessage& message = group.GetWriteMessage(i);
        bytes.append(message.Buffer() + message.ByteSended, message.BufferLength() - message.ByteSended);
    }
}

}    // namespace

std::shared_ptr<TcpConnection> TcpConnection::Open(Owner& owner, const std::string& host, int port, int receiveBufferSize,
                                                   double seconds) {
    const auto self = std::make_shared<TcpConnection>(owner);
    const std::lock_guard lock(self->mutex);
    if (!std::in_range<std::uint16_t>(port)) {    // the resolver would drop the upper bits
        self->EndConnect(Format("there is no port {0}", port));
        return self;
    }
    self->receiveBufferSize = receiveBufferSize;
    self->timer.expires_after(std::chrono::duration_cast<steady_clock::duration>(std::chrono::duration<double>(seconds)));
    self->timer.async_wait([self, seconds](const Error& error) {
        if (error) return;
        const std::lock_guard lock(self->mutex);
        // Does nothing if the connection was made just before, as `EndConnect` accepts only the
        // first outcome.
        self->EndConnect(Format("no answer within {0} s", seconds));
    });
    self->resolver.async_resolve(host, std::to_string(port), Tcp::resolver::address_configured,
                                 [self](const Error& error, const Tcp::resolver::results_type& addresses) {
                                     const std::lock_guard lock(self->mutex);
                                     // The timer or `Close` may have ended the attempt while this
                                     // handler was waiting; no socket may be opened then.
                                     if (self->state != State::Resolving) return;
                                     if (error)
                                         self->EndConnect(error.message());
                                     else if (addresses.empty())
                                         self->EndConnect("can not resolve DNS.");
                                     else
                                         self->StartConnect(addresses.begin());
                                 });
    return self;
}

TcpConnection::TcpConnection(Owner& owner) : owner(&owner), resolver(NetThread()), socket(NetThread()), timer(NetThread()) {}

TcpConnection::~TcpConnection() { CloseSocket(); }

// `owner` is read only when the task runs on the main thread. So it needs no lock, and `Leave`
// also silences tasks that are already queued.
template <class F>
void TcpConnection::Tell(F tell) {
    SRPScheduler::Instance().PostTask([self = shared_from_this(), tell = std::move(tell)]() mutable {
        if (self->owner) tell(*self->owner);
    });
}

void TcpConnection::StartConnect(const Address& address) {
    Error error, ignored;
    socket.open(address->endpoint().protocol(), error);
    // An address whose socket can't be opened counts as one that failed, so the next one is tried.
    if (error) return OnAnswer(address, error);
    ++openSockets;
    state = State::Connecting;
    socket.non_blocking(true, ignored);
    // Set before connecting, because TCP agrees on the scale of its receive window during the
    // handshake.
    socket.set_option(Tcp::socket::receive_buffer_size(receiveBufferSize), ignored);
    socket.set_option(Tcp::no_delay(true), ignored);    // send small messages without waiting for acknowledgements
    // In some networks, IPv6 is dead without a sign. So an address gets only three seconds if another follows: with one repeat, the
    // system gives up after 1 + 2 seconds.
    constexpr int repeats = 1;
    if (std::next(address) != Address() && address != silent)
        ::setsockopt(socket.native_handle(), IPPROTO_TCP, TCP_SYNCNT, &repeats, sizeof(repeats));
    if (!hasSocket.exchange(true)) Tell([](Owner& owner) { owner.OnResolved(); });
    socket.async_connect(*address, [self = shared_from_this(), address](const Error& error) {
        const std::lock_guard lock(self->mutex);
        self->OnAnswer(address, error);
    });
}

// Chooses the next address after a failure. Say A times out and B refuses: A becomes `silent`, B
// is tried, and after B the list is at its end, so A gets a second try, now without the short
// limit. If that fails too, `isSecondTry` ends the attempt. Without a silent address, the end of
// the list ends it.
void TcpConnection::OnAnswer(Address address, const Error& error) {
    if (state != State::Resolving && state != State::Connecting) return;
    if (!error) return EndConnect("");
    const bool isSecondTry = address == silent;
    if (error == boost::asio::error::timed_out) silent = address;
    // If no other address accepts, the silent one gets the rest of the time: its line may only be slow.
    if (++address == Address()) address = silent;
    if (isSecondTry || address == Address()) return EndConnect(error.message());
    CloseSocket();
    StartConnect(address);
}

// An asio socket stays bound to its context, so the system's socket is released and assigned to a
// new object. That object has to be told again not to block. The number of open sockets stays the
// same.
void TcpConnection::MoveSocket(boost::asio::io_context& context) {
    Error ignored;
    const auto protocol = socket.local_endpoint(ignored).protocol();
    Tcp::socket moved(context);
    moved.assign(protocol, socket.release(ignored), ignored);
    moved.non_blocking(true, ignored);
    socket = std::move(moved);
}

void TcpConnection::EndConnect(const std::string& error) {
    if (state != State::Resolving && state != State::Connecting) return;
    timer.cancel();
    if (error.empty()) {
        // Only the main thread uses the socket now. On the context of the network thread, each packet would wake that thread for
        // nothing.
        static auto& idleContext = *new boost::asio::io_context(1);
        MoveSocket(idleContext);
    } else {
        resolver.cancel();
        CloseSocket();
    }
    // Set after the move: as soon as the state is `Connected`, the main thread uses the socket
    // without the mutex.
    state = error.empty() ? State::Connected : State::Closed;
    Tell([error](Owner& owner) { owner.OnConnected(error); });
}

void TcpConnection::Receive(const std::shared_ptr<NetBuffer>& buffer, std::size_t length) {
    Tell([self = shared_from_this(), buffer, length](Owner& owner) {
        if (!self->IsConnected()) return;
        if (!owner.HasRoom()) return self->Receive(buffer, length);
        Error error;
        // The bytes are not counted as written here. The owner has to pass the count to `Submit`.
        const std::size_t place = buffer->PrepareLevel(length);
        const std::size_t count = self->socket.read_some(boost::asio::buffer(buffer->Buffer() + place, length), error);
        if (error == boost::asio::error::would_block) return self->Receive(buffer, length);
        owner.OnReceived(count, error && error != boost::asio::error::eof ? error.message() : "");
    });
}

void TcpConnection::Send(Group group) {
    sending = std::move(group);
    SendRest(false);
}

// Writes until the group is empty or the socket takes no more, then goes on in a later task. A
// full socket is no failure, so that task passes true for `hasBegun` even if nothing was written
// yet.
void TcpConnection::SendRest(bool hasBegun) {
    Error error;
    while (!error && sending->Payload() > 0) {
        Advance(socket.write_some(CollectRest(), error));
        hasBegun |= !error;
    }
    if (error == boost::asio::error::would_block) {
        Tell([self = shared_from_this()](Owner&) {
            if (self->IsConnected()) self->SendRest(true);
        });
        return;
    }
    // Tasks must be copyable, and a group is not.
    const auto group = std::make_shared<Group>(std::move(sending));
    Tell([group, text = error ? error.message() : "", hasBegun](Owner& owner) {
        owner.OnSent(std::move(*group), text, hasBegun);
    });
}

// Gathers all unsent parts for a single write. The pieces point into the messages of `sending` and
// are outdated once `Advance` has run.
std::span<const boost::asio::const_buffer> TcpConnection::CollectRest() {
    pieces.clear();
    for (int i = 0; i < sending->Payload(); ++i) {
        const WriteMessage& message = sending->GetWriteMessage(i);
        pieces.emplace_back(message.Buffer() + message.ByteSended, message.BufferLength() - message.ByteSended);
    }
    return pieces;
}

// With messages of 10 and 20 bytes and a `length` of 15, the first is completed and popped, and
// the second stays with `ByteSended` at 5.
void TcpConnection::Advance(std::size_t length) {
    while (length > 0) {
        WriteMessage& message = sending->GetWriteMessage();
        const std::size_t part = std::min(length, message.BufferLength() - message.ByteSended);
        message.ByteSended += part;
        length -= part;
        if (message.ByteSended == message.BufferLength()) sending->Pop();
    }
}

std::string TcpConnection::Finish(const std::vector<Group>& waiting) {
    std::string bytes;
    if (sending) AppendRest(bytes, *sending);
    for (const Group& group : waiting) AppendRest(bytes, *group);
    const std::string error = SendNow(bytes);
    // Tasks still queued by `Receive` or `SendRest` see this and stop, so they do not touch the
    // socket while the network thread drains it.
    state = State::Closed;
    if (!error.empty()) {
        CloseSocket();
        return error;
    }
    // Closing a socket with unread data resets the connection, and the server could lose our last messages. So read until it
    // closes.
    const std::lock_guard lock(mutex);
    Error ignored;
    MoveSocket(NetThread());
    socket.shutdown(Tcp::socket::shutdown_send, ignored);
    timer.expires_after(longestDrain);
    timer.async_wait([self = shared_from_this()](const Error& error) {
        const std::lock_guard lock(self->mutex);
        if (!error) self->CloseSocket();
    });
    Drain();
    return {};
}

std::string TcpConnection::SendNow(std::string_view bytes) {
    const auto deadline = steady_clock::now() + longestFinish;
    Error error;
    while (!bytes.empty()) {
        const std::size_t count = socket.write_some(boost::asio::buffer(bytes), error);
        if (error == boost::asio::error::would_block) {
            // Rounded up, so that a remaining 0.4 ms becomes 1 and not 0, which would give up too
            // early. The deadline covers the whole call and is not extended by progress.
            const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - steady_clock::now()).count();
            pollfd room{socket.native_handle(), POLLOUT, 0};
            // `poll` returns 0 only on timeout. If a signal interrupts it, the loop just tries to
            // write again.
            if (left <= 0 || ::poll(&room, 1, static_cast<int>(left)) == 0) return "the server does not read";
        } else if (error) {
            return error.message();
        }
        bytes.remove_prefix(count);
    }
    return {};
}

void TcpConnection::Drain() {
    socket.async_receive(boost::asio::buffer(discarded), [self = shared_from_this()](const Error& error, std::size_t) {
        const std::lock_guard lock(self->mutex);
        if (!error) return self->Drain();
        // Ends the wait now, so the timer does not hold the connection for the rest of the two
        // seconds.
        self->timer.cancel();
        self->CloseSocket();
    });
}

// May be called repeatedly: only a socket that is still open lowers the count, which matches the
// increment in `StartConnect`.
void TcpConnection::CloseSocket() {
    if (!socket.is_open()) return;
    Error ignored;
    socket.close(ignored);
    --openSockets;
}

void TcpConnection::Close() {
    const std::lock_guard lock(mutex);
    if (state == State::Closed) return;    // closed already, or `Finish` closes it after sending the rest
    state = State::Closed;
    timer.cancel();
    resolver.cancel();
    CloseSocket();
}

void TcpConnection::Leave() {
    owner = nullptr;
    Close();
}

}    // namespace client
