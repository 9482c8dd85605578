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

/// One web socket. It works on the network thread; its events wait until `WebSocketManager` delivers them in the frame. What
/// was received is in the buffer before `OnMessage` comes. While too much waits there, the server has to wait. Main thread
/// only.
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
    /// Closes when all that was sent before is out.
    virtual void CloseAsync();
    /// Each call is a message of its own. Before the connection is open it goes nowhere.
    virtual void SendAsync(std::string_view data);

    /// Delivers the events that wait.
    void Update();
    /// No more events. The connection itself ends when the server closes it.
    void Dispose();

private:
    using Task = WebSocketStream::Task<>;
    using EventArgs = std::variant<OpenEventArgs, CloseEventArgs, ErrorEventArgs, MessageEventArgs>;

    void Spawn(Task (WebSocket::*task)());
    // On the network thread.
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

    std::mutex sendQueueLock;    // guards these
    std::shared_ptr<WebSocketStream> socket;
    bool isOpen = false;
    std::deque<SendBuffer> sendQueue;
    bool isSendTaskRunning = false;

    std::mutex eventQueueLock;    // and these
    std::deque<EventArgs> eventQueue;
    std::size_t eventBytes = 0;
    bool isDisposed = false;
};

}    // namespace client
