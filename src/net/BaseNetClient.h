#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/Client.h"
#include "engine/base/ByteReader.h"
#include "engine/base/Callback.h"
#include "engine/object/Object.h"

namespace client {

/// The connection to the game server, as scripts use it.
///     const Ref<BaseNetClient> client = WebGLSocketNetClient::CreateNetClient();
///     client->ReceiveEvent += [](std::string_view message, int) { Handle(message); };
///     client->Connect(host, port, false, [client](bool isCompleted) { if (isCompleted) client->StartReceive(); });
///     client->SendMsg(login);
///     client->Disconnect();
///     client->Clear();
/// A message begins with its id (16 bits); the client adds and removes the frames around messages. Received messages are
/// delivered once a frame, a part of them at a time. A client lives until `Clear`, even without references. Main thread only.
class BaseNetClient : public Object {
public:
    using ConnectDelegate = Callback<void(bool isCompleted), struct NetConnectTag>;
    using ReceiveDelegate = Callback<void(std::string_view message, int length), struct NetReceiveTag>;
    using DisconnectDelegate = Callback<void(), struct NetDisconnectTag>;

    static void Describe();

    ReceiveDelegate ReceiveEvent;
    DisconnectDelegate DisconnectEvent;

    /// While stopped, received messages wait. A handler that stops processing takes effect from the next frame on.
    virtual void SetStopProcess(bool isStop) { stopProcess = isStop; }
    virtual void Connect(const std::string& host, int port, bool isWss, const ConnectDelegate& connectDelegate);
    virtual void Disconnect() {}
    /// Removes all callbacks. The connection itself stays open.
    virtual void Clear();
    virtual void StartReceive() {}
    /// Ends the frame's delivery after the `maxCount`-th message with this id and after each later one, but never after the
    /// first. Only the first call for an id has an effect.
    virtual void SetReadMsgMaxCount(int /*msgId*/, int /*maxCount*/) {}
    virtual void SendMsg(std::string_view /*data*/) {}

    /// Off while the loading screen is open, so that all waiting messages are delivered in one frame.
    static inline bool isUseProcessBudgetLimit = true;
    static void SetUseProcessBudgetLimit(bool value) { isUseProcessBudgetLimit = value; }
    static inline int totalTransportSize = 0;    // bytes through web sockets

protected:
    /// Takes the message array from its owner while messages are delivered. A handler may call `SetStopProcess(false)`, which
    /// delivers messages inside the outer delivery. The inner one then has an array of its own, and the outer message stays
    /// intact.
    class BorrowedArray {
    public:
        BorrowedArray(std::vector<char>& owner, std::size_t usualSize) : owner(owner), array(std::move(owner)) {
            if (array.empty()) array.resize(usualSize);
        }
        BorrowedArray(const BorrowedArray&) = delete;
        ~BorrowedArray() { owner = std::move(array); }

        char* Data() { return array.data(); }
        /// Returns true if the array was too small and has been replaced.
        bool MakeRoom(std::size_t length) {
            if (array.size() >= length) return false;
            array = std::vector<char>(length);
            return true;
        }

    private:
        std::vector<char>& owner;
        std::vector<char> array;
    };

    static constexpr int minReadMsgCountPerFrame = 10;
    static constexpr int maxReadMsgCountPerFrame = 200;

    /// The number of waiting messages to deliver in this frame.
    static int CountToProcess(int waiting);
    /// 0 if the message is too short to contain an id.
    static int MessageId(std::string_view message) { return ByteReader(message).Read<std::uint16_t>(); }
    static constexpr int changeSceneMessage = 1100;
    /// Whether this `changeSceneMessage` leads to a scene whose files are still loading. If so, processing has been stopped; it
    /// resumes with the same message when the files are loaded.
    virtual bool MustWaitForScene(std::string_view message);

    /// Called once, then released: scripts often refer to their client in it, which would keep both alive forever.
    void ExecuteConnectEvent(bool isCompleted) { std::exchange(connectDelegate, {})(isCompleted); }
    /// Does nothing inside a handler of the event: a handler that sends on the closed connection would be called again and again.
    void ExecuteDisconnectEvent();
    void ExecuteReceiveEvent(std::string_view message) const { ReceiveEvent(message, static_cast<int>(message.size())); }

    ConnectDelegate connectDelegate;
    std::vector<char> messageBuffer;
    bool stopProcess = false;

private:
    bool isDisconnecting = false;    // inside `ExecuteDisconnectEvent`
};

}    // namespace client
