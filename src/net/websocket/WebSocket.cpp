#include "net/websocket/WebSocket.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/strand.hpp>
#include <boost/asio/use_awaitable.hpp>

#include "net/WriteMessage.h"
#include "net/websocket/WebSocketManager.h"

namespace client {
namespace {

/// The memory that a queued event takes.
template <class Event>
std::size_t SizeOf(const Event& event) {
    const auto* message = std::get_if<MessageEventArgs>(&event);
    return sizeof(event) + (message ? message->RawData.size() : 0);
}

}    // namespace

WebSocket::WebSocket(std::string address, std::shared_ptr<ReceiveBuffer> receiveBuffer)
    : Address(std::move(address)), receiveBuffer(std::move(receiveBuffer)), strand(boost::asio::make_strand(NetThread())) {}

void WebSocket::ConnectAsync() {
    WebSocketManager::Instance().Add(shared_from_this());
    socket = WebSocketStream::Create(strand, Address);
    Spawn(&WebSocket::ConnectTask);
}

void WebSocket::Spawn(Task (WebSocket::*task)()) {
    // `co_spawn` keeps the function as long as the task runs, and the function keeps this object alive.
    const auto run = [self = shared_from_this(), task] { return (self.get()->*task)(); };
    boost::asio::co_spawn(strand, run, boost::asio::detached);
}

WebSocket::Task WebSocket::ConnectTask() {
    std::string error;
    try {
        co_await socket->Connect();
    } catch (const std::exception& exception) {
        error = exception.what();
    }
    if (!error.empty()) {
        HandleEvent(ErrorEventArgs{error});
        HandleEvent(CloseEventArgs{static_cast<std::uint16_t>(CloseStatusCode::Abnormal), error});
        SocketDispose();
        co_return;
    }
    {
        const std::lock_guard lock(sendQueueLock);
        isOpen = true;
        if (!sendQueue.empty()) StartSending();    // `CloseAsync` was called before the connection was open
    }
    HandleEvent(OpenEventArgs{});
    co_await ReceiveTask();
}

WebSocket::Task WebSocket::ReceiveTask() {
    CloseEventArgs close;
    std::vector<char> place(65536);
    std::string message;
    for (bool isClosed = false; !isClosed;) {
        try {
            co_await WaitForRoom();
            const WebSocketStream::Piece piece = co_await socket->Receive(place.data(), place.size());
            message.append(place.data(), piece.count);
            isClosed = piece.kind == WebSocketStream::Piece::Kind::Close;
            if (isClosed) {
                close.Code = piece.code;
                close.Reason = piece.reason;
            } else if (piece.isLast) {
                if (piece.kind == WebSocketStream::Piece::Kind::Binary) HandleEvent(MessageEventArgs{Opcode::Binary, message});
                message.clear();
            }
        } catch (const std::exception& exception) {
            HandleEvent(ErrorEventArgs{exception.what()});
            close.Code = static_cast<std::uint16_t>(CloseStatusCode::Abnormal);
            close.Reason = exception.what();
            break;
        }
    }
    HandleEvent(std::move(close));
    SocketDispose();
}

WebSocket::Task WebSocket::WaitForRoom() {
    boost::asio::steady_timer timer(strand);
    while (!HasRoom()) {
        timer.expires_after(std::chrono::milliseconds(10));    // the main thread makes room once a frame
        co_await timer.async_wait(boost::asio::use_awaitable);
    }
}

bool WebSocket::HasRoom() {
    const std::lock_guard lock(eventQueueLock);
    return isDisposed || eventBytes < mostWaitingBytes;
}

void WebSocket::CloseAsync() { SendBufferAsync({.isClose = true}); }

void WebSocket::SendAsync(std::string_view data) {
    {
        const std::lock_guard lock(sendQueueLock);
        if (!isOpen) return;
    }
    SendBuffer buffer;
    WriteFrame(buffer.stream, data);
    SendBufferAsync(std::move(buffer));
}

void WebSocket::SendBufferAsync(SendBuffer buffer) {
    const std::lock_guard lock(sendQueueLock);
    sendQueue.push_back(std::move(buffer));
    StartSending();
}

void WebSocket::StartSending() {
    if (!isOpen || std::exchange(isSendTaskRunning, true)) return;
    Spawn(&WebSocket::SendTask);
}

WebSocket::Task WebSocket::SendTask() {
    for (;;) {
        SendBuffer buffer;
        std::shared_ptr<WebSocketStream> stream;
        {
            // The flag is cleared under the lock, so a message queued later starts a new task.
            const std::lock_guard lock(sendQueueLock);
            isSendTaskRunning = isOpen && !sendQueue.empty();
            if (!isSendTaskRunning) co_return;
            buffer = std::move(sendQueue.front());
            sendQueue.pop_front();
            stream = socket;
        }
        try {
            if (buffer.isClose)
                co_await stream->Close(static_cast<std::uint16_t>(CloseStatusCode::Normal), "Normal Closure");
            else
                co_await stream->Send(buffer.stream);
        } catch (const std::exception& exception) {
            HandleEvent(ErrorEventArgs{exception.what()});
            const std::lock_guard lock(sendQueueLock);
            isSendTaskRunning = false;
            co_return;
        }
    }
}

void WebSocket::SocketDispose() {
    const std::lock_guard lock(sendQueueLock);
    isOpen = false;
    sendQueue.clear();
    socket = nullptr;
}

void WebSocket::HandleEvent(EventArgs event) {
    const std::lock_guard lock(eventQueueLock);
    if (isDisposed) return;
    eventBytes += SizeOf(event);
    eventQueue.push_back(std::move(event));
}

void WebSocket::Update() {
    for (;;) {
        EventArgs event;
        {
            const std::lock_guard lock(eventQueueLock);
            if (eventQueue.empty()) return;
            const bool isMessage = std::holds_alternative<MessageEventArgs>(eventQueue.front());
            if (isMessage && receiveBuffer->WaitingBytes() >= mostWaitingBytes) return;    // deliver it in a later frame
            eventBytes -= SizeOf(eventQueue.front());
            event = std::move(eventQueue.front());
            eventQueue.pop_front();
        }
        std::visit([this](const auto& args) { Deliver(args); }, event);
    }
}

void WebSocket::Deliver(const OpenEventArgs& event) { OnOpen.Invoke(*this, event); }

void WebSocket::Deliver(const CloseEventArgs& event) {
    WebSocketManager::Instance().Remove(*this);
    OnClose.Invoke(*this, event);
}

void WebSocket::Deliver(const ErrorEventArgs& event) { OnError.Invoke(*this, event); }

void WebSocket::Deliver(const MessageEventArgs& event) {
    if (receiveBuffer->WriteBuffer(event.RawData)) return OnMessage.Invoke(*this, event);
    // The rest of the stream can't be read, so ignore everything that the server still sends.
    CloseAsync();
    const std::string reason = "the message is too long";
    const std::lock_guard lock(eventQueueLock);
    isDisposed = true;
    eventQueue = {ErrorEventArgs{reason}, CloseEventArgs{static_cast<std::uint16_t>(CloseStatusCode::Abnormal), reason}};
}

void WebSocket::Dispose() {
    WebSocketManager::Instance().Remove(*this);
    const std::lock_guard lock(eventQueueLock);
    isDisposed = true;
    eventQueue.clear();
}

}    // namespace client
