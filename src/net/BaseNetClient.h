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

/// The connection to the game server, as the scripts hold it.
///     const Ref<BaseNetClient> client = WebGLSocketNetClient::CreateNetClient();
///     client->ReceiveEvent += [](std::string_view message, int) { Handle(message); };
///     client->Connect(host, port, false, [client](bool isCompleted) { if (isCompleted) client->StartReceive(); });
///     client->SendMsg(login);
///     client->Disconnect();
///     client->Clear();
/// A message begins with its number (16 bits); the frames around messages are made here. Received messages are handed out
/// once a frame, a part of them at a time. A client lives until `Clear`, also when nobody refers to it. Main thread only.
class BaseNetClient : public Object {
public:
    using ConnectDelegate = Callback<void(bool isCompleted), struct NetConnectTag>;
    using ReceiveDelegate = Callback<void(std::string_view message, int length), struct NetReceiveTag>;
    using DisconnectDelegate = Callback<void(), struct NetDisconnectTag>;

    static void Describe();

    ReceiveDelegate ReceiveEvent;
    DisconnectDelegate DisconnectEvent;

    /// While stopped, received messages wait. A stop in the middle of a frame's messages counts from the next frame on.
    virtual void SetStopProcess(bool isStop) { stopProcess = isStop; }
    virtual void Connect(const std::string& host, int port, bool isWss, const ConnectDelegate& connectDelegate);
    virtual void Disconnect() {}
    /// No more messages and no more news of the connection, which itself stays as it is.
    virtual void Clear();
    virtual void StartReceive() {}
    /// How many messages of a number are handed out before each further one is the last of its frame. The first value holds.
    virtual void SetReadMsgMaxCount(int /*msgId*/, int /*maxCount*/) {}
    virtual void SendMsg(std::string_view /*data*/) {}

    /// Off while the loading screen is open: then all that waits is handed out in one frame.
    static inline bool isUseProcessBudgetLimit = true;
    static void SetUseProcessBudgetLimit(bool value) { isUseProcessBudgetLimit = value; }
    static inline int totalTransportSize = 0;    // bytes through web sockets

protected:
    /// Takes the message array while messages are handed out. A handler may turn the processing on again and with it run
    /// the same inside itself: the inner run takes another array, and the outer message stays as it is.
    class BorrowedArray {
    public:
        BorrowedArray(std::vector<char>& owner, std::size_t usualSize) : owner(owner), array(std::move(owner)) {
            if (array.empty()) array.resize(usualSize);
        }
        BorrowedArray(const BorrowedArray&) = delete;
        ~BorrowedArray() { owner = std::move(array); }

        char* Data() { return array.data(); }
        /// Whether it had to be replaced.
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

    /// How many of the waiting messages this frame hands out.
    static int CountToProcess(int waiting);
    /// 0 for a message that is too short to have one.
    static int MessageId(std::string_view message) { return ByteReader(message).Read<std::uint16_t>(); }
    static constexpr int changeSceneMessage = 1100;
    /// Whether that message sends the player to a scene whose files are still on their way. Then processing has been stopped;
    /// it goes on, beginning with this message, when they are there.
    virtual bool MustWaitForScene(std::string_view message);

    /// It is called once. Scripts often name their client in it, which would keep both alive for good.
    void ExecuteConnectEvent(bool isCompleted) { std::exchange(connectDelegate, {})(isCompleted); }
    void ExecuteDisconnectEvent() const { DisconnectEvent(); }
    void ExecuteReceiveEvent(std::string_view message) const { ReceiveEvent(message, static_cast<int>(message.size())); }

    ConnectDelegate connectDelegate;
    std::vector<char> messageBuffer;
    bool stopProcess = false;
};

}    // namespace client
