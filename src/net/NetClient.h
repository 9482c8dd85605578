#pragma once

#include <deque>
#include <memory>
#include <unordered_map>
#include <vector>

#include "core/schedule/FrameTasks.h"
#include "net/BaseNetClient.h"
#include "net/NetBuffer.h"
#include "net/ReadMessage.h"
#include "net/TcpConnection.h"

namespace client {

/// The connection to the game server over TCP. Each client connects only once; create a new one for another attempt.
class NetClient : public BaseNetClient, private TcpConnection::Owner {
public:
    static void Describe();

    NetClient();
    void OnDestroyed() override;

    void SetStopProcess(bool isStop) override;
    void Connect(const std::string& host, int port, bool isWss, const ConnectDelegate& connectDelegate) override;
    /// Sends the waiting messages, then closes.
    void Disconnect() override;
    void Clear() override;
    void StartReceive() override;
    void SetReadMsgMaxCount(int msgId, int maxCount) override { msgMaxCountDic.emplace(msgId, maxCount); }
    void SendMsg(std::string_view data) override;

    /// Called with the number of waiting messages when they pile up.
    Callback<void(int)> OnWriteCountWarningEvent, OnReadCountWarningEvent;
    int WriteMessageCount() const;
    int ReadMessageCount() const { return readMessage.MessageCount(); }

    /// Connecting fails after this many seconds without an answer.
    double connectTimeout = 15;

protected:
    static constexpr int ReadLength = 1048576;

    /// Delivers some of the received messages. Called once a frame.
    void Update();
    void ProcessReadBuffer(std::size_t length);

    std::shared_ptr<NetBuffer> readBuffer;

private:
    void OnResolved() override;
    void OnConnected(const std::string& error) override;
    /// A cleared client drops all messages. It still receives, to notice when the server closes the connection.
    bool HasRoom() const override { return !handle || readMessage.WaitingBytes() < mostWaitingBytes; }
    void OnReceived(std::size_t length, const std::string& error) override;
    void OnSent(TcpConnection::Group group, const std::string& error, bool hasBegun) override;

    void Flush();
    bool TryCompleteReadMsg(int msgId);
    /// Delivers the messages that are left.
    void HandOutRest();
    /// Ends the connection. `how` says which side ended it, for the log; `reason` is for the profiler.
    void End(std::string_view how, const std::string& error, const std::string& reason = {});

    std::shared_ptr<TcpConnection> connection;
    std::string address;
    ReadMessage readMessage;
    std::deque<TcpConnection::Group> writeQueue;
    bool writing = false;
    bool isConnecting = false;
    bool isReceiving = false;
    FrameTasks::FrameListener handle = 0;
    FrameTasks::FrameListener keepAliveListener = 0;    // after `Clear`, until pending operations have ended
    std::unordered_map<int, int> msgMaxCountDic, msgCountDic;
};

}    // namespace client
