#pragma once

#include <memory>

#include "core/schedule/FrameTasks.h"
#include "net/BaseNetClient.h"
#include "net/websocket/ReceiveBuffer.h"
#include "net/websocket/WebSocket.h"

namespace client {

/// The connection to the game server over a web socket, for hosts without TCP sockets. It receives without `StartReceive`. A
/// failed attempt is reported as a disconnect; the connect callback is only called on success.
class WebSocketNetClient : public BaseNetClient {
public:
    static void Describe();

    void OnDestroyed() override;

    void SetStopProcess(bool isStop) override;
    void Connect(const std::string& host, int port, bool isWss, const ConnectDelegate& connectDelegate) override;
    void Disconnect() override;
    void Clear() override;
    void SendMsg(std::string_view data) override;

private:
    void Update();
    void ProcessReadBuffer();
    void OnSocketOpen();
    void OnSocketError(const ErrorEventArgs& event);
    void OnSocketClose(const CloseEventArgs& event);
    /// Delivers the messages that are left. Returns false if a handler has cleared the client or connected it again.
    bool HandOutRest();
    void DropBuffers();
    void StopListening();
    void DropSocket();

    std::string address;
    std::shared_ptr<WebSocket> socket;
    FrameTasks::FrameListener handle = 0;
    std::shared_ptr<ReceiveBuffer> receiveBuffer;
};

}    // namespace client
