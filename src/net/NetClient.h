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

/// The connection to the game server over TCP. It connects once; for another attempt make another client.
class NetClient : public BaseNetClient, private TcpConnection::Owner {
public:
    static void Describe();

    NetClient();
    void OnDestroyed() override;

    void SetStopProcess(bool isStop) override;
    void Connect(const std::string& host, int port, bool isWss, const ConnectDelegate& connectDelegate) override;
    /// Sends what waits, then closes.
    void Disconnect() override;
    void Clear() override;
    void StartReceive() override;
    void SetReadMsgMaxCount(int msgId, int maxCount) override { msgMaxCountDic.emplace(msgId, maxCount); }
    void SendMsg(std::string_view data) override;

    /// Hear of it when messages pile up, and how many they are.
    Callback<void(int)> OnWriteCountWarningEvent, OnReadCountWarningEvent;
    int WriteMessageCount() const;
    int ReadMessageCount() const { return readMessage.MessageCount(); }

    /// After so many seconds without an answer connecting has failed.
    double connectTimeout = 15;

protected:
    static constexpr int ReadLength = 1048576;

    /// Cuts messages from what was received and hands out a part of them. Once a frame.
    void Update();
    void ProcessReadBuffer(std::size_t length);

    std::shared_ptr<NetBuffer> readBuffer;

private:
    void OnResolved() override;
    void OnConnected(const std::string& error) override;
    /// A cleared client keeps no messages, so it can always receive, and learns when the server closes.
    bool HasRoom() const override { return !handle || readMessage.WaitingBytes() < mostWaitingBytes; }
    void OnReceived(std::size_t length, const std::string& error) override;
    void OnSent(TcpConnection::Group group, const std::string& error, bool hasBegun) override;

    void Flush();
    bool TryCompleteReadMsg(int msgId);
    /// The connection is over. `how` says by whom, `reason` is for the profile.
    void End(std::string_view how, const std::string& error, const std::string& reason = {});

    std::shared_ptr<TcpConnection> connection;
    std::string address;
    ReadMessage readMessage;
    std::deque<TcpConnection::Group> writeQueue;
    bool writing = false;
    bool isConnecting = false;
    bool isReceiving = false;
    FrameTasks::FrameListener handle = 0;
    FrameTasks::FrameListener lastWords = 0;    // after `Clear`, as long as something is under way
    std::unordered_map<int, int> msgMaxCountDic, msgCountDic;
};

}    // namespace client
