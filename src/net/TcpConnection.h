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

/// One TCP connection that never makes the frame wait: it connects on the network thread, and looks once a frame whether
/// there is something to read or room to write. It tells its owner how each operation ended, never inside the call. What
/// we close ourselves ends in silence. For the main thread.
class TcpConnection : public std::enable_shared_from_this<TcpConnection> {
public:
    using Group = std::unique_ptr<WriteMessageGroup>;

    /// Errors are empty on success.
    class Owner {
    public:
        virtual void OnResolved() = 0;
        virtual void OnConnected(const std::string& error) = 0;
        /// Asked once a frame before anything is received. While the answer is no, the server has to wait.
        virtual bool HasRoom() const = 0;
        /// 0 bytes without an error: the server has closed.
        virtual void OnReceived(std::size_t length, const std::string& error) = 0;
        /// It has not begun when the very first write failed.
        virtual void OnSent(Group group, const std::string& error, bool hasBegun) = 0;

    protected:
        ~Owner() = default;
    };

    /// Connects to the first address of the host. Without an answer after `seconds` the attempt has failed.
    static std::shared_ptr<TcpConnection> Open(Owner& owner, const std::string& host, int port, int receiveBufferSize,
                                               double seconds);
    explicit TcpConnection(Owner& owner);
    ~TcpConnection();

    /// There is one as soon as the address is known, and still after the end.
    bool HasSocket() const { return hasSocket; }
    bool IsConnected() const { return state == State::Connected; }

    /// Receives up to `length` bytes behind those that wait in the buffer. One at a time.
    void Receive(const std::shared_ptr<NetBuffer>& buffer, std::size_t length);
    /// Sends all frames of the group. One at a time.
    void Send(Group group);
    /// Sends what is left of the running group, then the waiting ones, and closes. Waits half a second at most for a server
    /// that takes nothing. Returns the error.
    std::string Finish(const std::vector<Group>& waiting);
    void Close();
    /// Closes, and the owner hears no more.
    void Leave();

    /// Sockets that are not closed yet.
    static int CountOpen() { return openSockets; }

private:
    enum class State { Resolving, Connecting, Connected, Closed };
    using Tcp = boost::asio::ip::tcp;
    using Error = boost::system::error_code;

    // These run with `mutex` held.
    void StartConnect(const Tcp::endpoint& address);
    void EndConnect(const std::string& error);
    void Drain();

    void SendRest(bool hasBegun);
    std::span<const boost::asio::const_buffer> CollectRest();
    void Advance(std::size_t length);
    std::string SendNow(std::string_view bytes);
    void MoveSocket(boost::asio::io_context& context);
    void CloseSocket();

    /// Runs `tell(owner)` on the main thread, unless the owner has left by then.
    template <class F>
    void Tell(F tell);

    static inline std::atomic<int> openSockets = 0;

    Owner* owner;    // only the main thread looks at it
    std::atomic<State> state = State::Resolving;
    std::atomic<bool> hasSocket = false;

    // Guards what follows while the network thread works on it: before the connection is made, and after its end.
    std::mutex mutex;
    Tcp::resolver resolver;
    Tcp::socket socket;
    boost::asio::steady_timer timer;
    int receiveBufferSize = 0;

    Group sending;
    std::vector<boost::asio::const_buffer> pieces;    // what is left of `sending`
    char waste[4096];
};

}    // namespace client
