#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "net/NetThread.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>

#include "net/NetBuffer.h"
#include "net/WriteMessageGroup.h"

namespace client {

/// One TCP connection that never blocks the frame. It connects on the network thread; afterwards it checks once a frame whether
/// it can read or write. Its owner is told how each operation ended, never from inside the call that started it. `Close` and
/// `Leave` report nothing. Main thread only.
class TcpConnection : public std::enable_shared_from_this<TcpConnection> {
public:
    using Group = std::unique_ptr<WriteMessageGroup>;

    /// Receives the results. `error` is empty on success.
    class Owner {
    public:
        virtual void OnResolved() = 0;
        virtual void OnConnected(const std::string& error) = 0;
        /// Called once a frame before data is received. While it returns false, nothing is received and the server has to wait.
        virtual bool HasRoom() const = 0;
        /// 0 bytes without an error mean that the server has closed the connection.
        virtual void OnReceived(std::size_t length, const std::string& error) = 0;
        /// `hasBegun` is false if the very first write failed.
        virtual void OnSent(Group group, const std::string& error, bool hasBegun) = 0;

    protected:
        ~Owner() = default;
    };

    /// Connects to the first address of the host that accepts. Fails after `seconds`, however many addresses there are.
    static std::shared_ptr<TcpConnection> Open(Owner& owner, const std::string& host, int port, int receiveBufferSize,
                                               double seconds);
    explicit TcpConnection(Owner& owner);
    ~TcpConnection();

    /// True as soon as the address is known, and still after the connection has ended.
    bool HasSocket() const { return hasSocket; }
    bool IsConnected() const { return state == State::Connected; }

    /// Appends up to `length` received bytes to the buffer. Only one call at a time.
    void Receive(const std::shared_ptr<NetBuffer>& buffer, std::size_t length);
    /// Sends all frames of the group. Only one call at a time.
    void Send(Group group);
    /// Sends the rest of the current group, then the waiting ones, and closes. Waits half a second at most if the server does not
    /// read. Returns the error.
    std::string Finish(const std::vector<Group>& waiting);
    void Close();
    /// Closes without any further call to the owner, which may then be destroyed.
    void Leave();

    /// The number of open sockets, for tests.
    static int CountOpen() { return openSockets; }

private:
    enum class State { Resolving, Connecting, Connected, Closed };
    using Tcp = boost::asio::ip::tcp;
    using Error = boost::system::error_code;
    using Address = Tcp::resolver::results_type::const_iterator;

    // These run with `mutex` held.
    void StartConnect(const Address& address);
    void OnAnswer(Address address, const Error& error);
    void EndConnect(const std::string& error);
    void Drain();

    void SendRest(bool hasBegun);
    std::span<const boost::asio::const_buffer> CollectRest();
    void Advance(std::size_t length);
    std::string SendNow(std::string_view bytes);
    void MoveSocket(boost::asio::io_context& context);
    void CloseSocket();

    /// Calls `tell(owner)` on the main thread, unless `Leave` has been called before.
    template <class F>
    void Tell(F tell);

    static inline std::atomic<int> openSockets = 0;

    Owner* owner;    // main thread only
    std::atomic<State> state = State::Resolving;
    std::atomic<bool> hasSocket = false;

    // Guards the members below while the network thread uses them: until the connection is made, and after it has ended.
    std::mutex mutex;
    Tcp::resolver resolver;
    Tcp::socket socket;
    boost::asio::steady_timer timer;
    int receiveBufferSize = 0;
    Address silent;    // the last address that has not answered in time

    Group sending;
    std::vector<boost::asio::const_buffer> pieces;    // the unsent rest of `sending`
    char discarded[4096];
};

}    // namespace client
