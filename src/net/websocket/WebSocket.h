#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <variant>

#include "engine/base/Callback.h"
#include "net/websocket/ReceiveBuffer.h"
#include "net/websocket/SendBuffer.h"
#include "net/websocket/WebSocketEvents.h"
#include "net/websocket/WebSocketStream.h"

namespace client {

/// One web socket. It works on the network thread; its events are queued until `WebSocketManager` delivers them, once a frame. A
/// message is written to the buffer before `OnMessage` is called. While too much data waits, nothing is received, and the server
/// has to wait. Main thread only.
class WebSocket : public std::enable_shared_from_this<WebSocket> {
public:
    WebSocket(std::string address, std::shared_ptr<ReceiveBuffer> receiveBuffer);
    virtual ~WebSocket() = default;

    std::string Address;
    Event<WebSocket&, const OpenEventArgs&> OnOpen;
    Event<WebSocket&, const CloseEventArgs&> OnClose;
    Event<WebSocket&, const ErrorEventArgs&> OnError;
    Event<WebSocket&, const MessageEventArgs&> OnMessage;

    virtual void ConnectAsync();
    /// Closes after everything sent before.
    virtual void CloseAsync();
    /// Each call sends one message. Does nothing before the connection is open.
    virtual void SendAsync(std::string_view data);

    /// Delivers the queued events.
    void Update();
    /// Stops all events. The connection itself stays open until the server closes it.
    void Dispose();

private:
    using Task = WebSocketStream::Task<>;
    using EventArgs = std::variant<OpenEventArgs, CloseEventArgs, ErrorEventArgs, MessageEventArgs>;

    void Spawn(Task (WebSocket::*task)());
    // These run on the network thread.
    Task ConnectTask();
    Task ReceiveTask();
    Task WaitForRoom();
    Task SendTask();
    void SocketDispose();
    void HandleEvent(EventArgs event);
    bool HasRoom();

    void SendBufferAsync(SendBuffer buffer);
    void StartSending();
    void Deliver(const OpenEventArgs& event);
    void Deliver(const CloseEventArgs& event);
    void Deliver(const ErrorEventArgs& event);
    void Deliver(const MessageEventArgs& event);

    std::shared_ptr<ReceiveBuffer> receiveBuffer;
    const boost::asio::any_io_executor strand;

    std::mutex sendQueueLock;    // guards the members up to `isSendTaskRunning`
    std::shared_ptr<WebSocketStream> socket;
    bool isOpen = false;
    std::deque<SendBuffer> sendQueue;
    bool isSendTaskRunning = false;

    std::mutex eventQueueLock;    // guards the members below
    std::deque<EventArgs> eventQueue;
    std::size_t eventBytes = 0;
    bool isDisposed = false;
};

}    // namespace client
