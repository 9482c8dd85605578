/*
 * Cuts the byte stream of a `TcpConnection` into messages and delivers them within a budget each
 * frame; outgoing messages are sent in groups, one group at a time. Received bytes go from
 * `readBuffer` through `ProcessReadBuffer` into `readMessage`, which `Update` empties. One call of
 * `StartReceive` after connecting begins this, and `OnReceived` renews it. `Clear` sets `handle`
 * to 0, which also marks that received messages are no longer wanted.
 */
#include "net/NetClient.h"

#include <cstring>

#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "profiling/logs/WebGLSocketProfile.h"
#include "render/kernel/SRPScheduler.h"

namespace client {
namespace {

constexpr std::size_t messageBufferSize = 16384;    // initial size
constexpr int sendMsgCountPerFrame = 10;            // the most messages in one group
constexpr std::size_t manyGroups = 10;
constexpr int manyMessages = 2000;

void Warn(const Callback<void(int)>& observer, int count) {
    try {
        observer(count);
    } catch (const std::exception& exception) {
        Log::Error(exception.what());
    }
}

}    // namespace

void NetClient::Describe() { Description<NetClient>("NetClient").Base<BaseNetClient>(); }

// The listener holds a reference to the client, so the client lives at least until `Clear` removes
// the listener.
NetClient::NetClient() : readBuffer(std::make_shared<NetBuffer>(2 * ReadLength)) {
    handle = SRPScheduler::Instance().AddFrameListener([self = Ref<NetClient>(this)] { self->Update(); });
}

void NetClient::OnDestroyed() {
    if (!connection) return;
    if (connection->IsConnected()) Log::Info("[NetClient]Closed by the game, which released the client: {0}", address);
    // `Leave` rather than `Close`, because results already queued for the main thread must not
    // reach a destroyed owner.
    connection->Leave();
}

void NetClient::Connect(const std::string& host, int port, bool isWss, const ConnectDelegate& onConnected) {
    Log::Error("[Socket] Connect: {0} {1}, {2}", host, port, isWss);
    if (connection) return onConnected(false);
    BaseNetClient::Connect(host, port, isWss, onConnected);
    address = Format("{0}://{1}:{2}", isWss ? "wss" : "ws", host, port);
    isConnecting = true;
    connection = TcpConnection::Open(*this, host, port, ReadLength, connectTimeout);
}

void NetClient::OnResolved() {
    if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnReqConnect(address);
}

void NetClient::OnConnected(const std::string& error) {
    isConnecting = false;
    if (error.empty()) {
        if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnSocketConnect(address);
        return ExecuteConnectEvent(true);
    }
    Log::Error("[NetClient]Connect failed: {0}", error);
    // This comes before the event, so that a callback which calls `Connect` again is not refused.
    if (!connection->HasSocket()) connection = nullptr;    // the address was not found, so scripts may try again
    ExecuteConnectEvent(false);
}

void NetClient::StartReceive() {
    if (isReceiving) return;    // two receives at once would mix up the stream
    if (!connection || !connection->IsConnected()) {
        const std::string error = "[NetClient]Socket receive: not connected";
        Log::Error(error);
        return End("Connection lost", error, error);
    }
    isReceiving = true;
    connection->Receive(readBuffer, ReadLength);
}

void NetClient::OnReceived(std::size_t length, const std::string& error) {
    isReceiving = false;
    if (length > 0) {
        ProcessReadBuffer(length);
        // `End` may have closed the connection during the call above. `StartReceive` would then
        // report a second disconnect.
        if (connection->IsConnected()) StartReceive();
    } else if (error.empty()) {
        End("Closed by the server", "Socket receive: length小于0");
    } else {
        Log::Error("Socket receive: {0}", error);
        End("Connection lost", "Socket receive: " + error);
    }
}

// Each message follows its length, four bytes in the byte order of this machine. With 14 bytes
// waiting and a first length of 6, one message is queued and 10 bytes are consumed. The other 4
// bytes are the next length; if that is 5, they stay until 9 bytes are there.
void NetClient::ProcessReadBuffer(std::size_t length) {
    if (!readBuffer->Submit(length)) Log::Error("[NetClient]ProcessReadBuffer, NetClient receive buffer submit out of range.");
    std::uint32_t size;
    while (readBuffer->Payload() >= sizeof(size)) {
        const char* frame = readBuffer->Buffer() + readBuffer->DataStart();
        std::memcpy(&size, frame, sizeof(size));
        // Checked before waiting for the rest, or a wrong length could make the buffer grow
        // towards 4 GiB. It also keeps the cast to `int` below in range.
        if (size > longestMessage)
            return End("Closed by us", Format("[NetClient]ProcessReadBuffer, a message of {0} bytes is too long", size));
        if (readBuffer->Payload() < sizeof(size) + size) return;
        if (handle) readMessage.PushBuffer(frame + sizeof(size), static_cast<int>(size));    // a cleared client delivers nothing
        readBuffer->Consume(sizeof(size) + size);
    }
}

void NetClient::Update() {
    if (stopProcess) return;
    const int waiting = ReadMessageCount();
    if (waiting <= 0) return;

    BorrowedArray array(messageBuffer, messageBufferSize);
    const int budget = CountToProcess(waiting);
    // The handler called below may clear the client or start a nested `Update`, so both conditions
    // are tested again for each message.
    for (int i = 0; i < budget && handle && ReadMessageCount() > 0; ++i) {
        const auto length = static_cast<std::size_t>(readMessage.PeekBufferLength());
        array.MakeRoom(length);
        readMessage.PeekBuffer(array.Data());
        const std::string_view message(array.Data(), length);
        const int id = MessageId(message);
        if (id == changeSceneMessage && MustWaitForScene(message)) return;
        // Removed before it is delivered, so that neither a nested `Update` nor a handler that
        // throws leads to a second delivery. `message` refers to the copy in `array` and stays
        // valid.
        readMessage.ConsumeBuffer();
        // `TryCompleteReadMsg` also counts the message, so it stands before the flag and counts
        // even while the limit is off.
        const bool isLast = !msgMaxCountDic.empty() && TryCompleteReadMsg(id) && isUseProcessBudgetLimit;
        if (WebGLSocketProfile::isOpen)
            WebGLSocketProfile::OnReceiveMsg(static_cast<std::uint16_t>(id), static_cast<int>(length));
        ExecuteReceiveEvent(message);
        if (isLast) break;
    }
    if (waiting > manyMessages && OnReadCountWarningEvent) Warn(OnReadCountWarningEvent, ReadMessageCount());
}

// With a maximum of 3 for an id, the first message stores 1 and the second raises it to 2. The
// third returns true, as 2 + 1 reaches 3, and leaves the count at 2, so later ones return true as
// well. Only `Clear` resets the counts.
bool NetClient::TryCompleteReadMsg(int msgId) {
    const auto most = msgMaxCountDic.find(msgId);
    if (most == msgMaxCountDic.end()) return false;
    const auto [count, isFirst] = msgCountDic.try_emplace(msgId, 1);
    if (isFirst) return false;
    if (count->second + 1 >= most->second) return true;
    ++count->second;
    return false;
}

void NetClient::SetStopProcess(bool isStop) {
    BaseNetClient::SetStopProcess(isStop);
    if (!isStop && handle && ReadMessageCount() > 0) Update();
}

int NetClient::WriteMessageCount() const {
    int count = 0;
    for (const TcpConnection::Group& group : writeQueue) count += group->Payload();
    return count;
}

void NetClient::SendMsg(std::string_view data) {
    if (!connection || !connection->IsConnected()) {
        if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnReqCloseSocket(address, "Socket Is Not Connect");
        if (isConnecting && connection->HasSocket()) {
            Log::Info("[NetClient]Closed by the game, which sent too early: {0}", address);
            connection->Close();
            // `Close` does not report back, so `OnConnected` will not reset this flag. If it
            // stayed set, the listener from `Clear` would never let go of the client.
            isConnecting = false;
        }
        return ExecuteDisconnectEvent();
    }
    // The group being sent has left the queue already, so the last one may still be filled. If 25
    // messages arrive during a write, they form groups of 10, 10 and 5.
    if (writeQueue.empty() || writeQueue.back()->TotalMessageCount() >= sendMsgCountPerFrame) {
        if (writeQueue.size() >= manyGroups && OnWriteCountWarningEvent) Warn(OnWriteCountWarningEvent, WriteMessageCount());
        writeQueue.push_back(WriteMessageGroup::Alloc());
    }
    writeQueue.back()->SetData(data);
    if (WebGLSocketProfile::isOpen) {
        const std::size_t frameSize = sizeof(std::uint32_t) + data.size();
        WebGLSocketProfile::OnSendMsg(static_cast<std::uint16_t>(MessageId(data)), static_cast<int>(frameSize));
    }
    if (!writing) Flush();
}

void NetClient::Flush() {
    writing = !writeQueue.empty();
    if (!writing) return;
    TcpConnection::Group group = std::move(writeQueue.front());
    writeQueue.pop_front();
    connection->Send(std::move(group));
}

void NetClient::OnSent(TcpConnection::Group group, const std::string& error, bool hasBegun) {
    if (!connection->IsConnected()) return;
    if (error.empty()) {
        WriteMessageGroup::Free(std::move(group));
        return Flush();
    }
    Log::Error(hasBegun ? "[NetClient]SendCallback, Socket send: {0}" : "[NetClient]Socket send error: {0}", error);
    const std::string text = "[NetClient]send error: " + error;
    End("Connection lost", text, hasBegun ? "" : text);
}

// One `Update` may stop at its budget, so it is repeated until the count no longer changes. That
// happens when the queue is empty, but also when processing is stopped or a scene change has to
// wait, and then the remaining messages stay queued.
void NetClient::HandOutRest() {
    for (int before = 0; ReadMessageCount() != before;) {
        before = ReadMessageCount();
        Guarded("[NetClient]", [this] { Update(); });
    }
}

void NetClient::End(std::string_view how, const std::string& error, const std::string& reason) {
    if (connection && connection->IsConnected()) {
        HandOutRest();                             // the server often sends its last messages right before it closes
        if (!connection->IsConnected()) return;    // a handler has disconnected
    }
    if (WebGLSocketProfile::isOpen) {
        WebGLSocketProfile::OnSocketError(address, error);
        WebGLSocketProfile::OnReqCloseSocket(address, reason);
    }
    if (connection) connection->Close();
    // `OnSent` ignores results once the connection is closed, so `writing` has to be reset here.
    // Otherwise the listener from `Clear` would keep the client forever.
    isConnecting = writing = false;
    Log::Info("[NetClient]{0}: {1}, {2}", how, address, error);
    ExecuteDisconnectEvent();
}

void NetClient::Disconnect() {
    if (!connection || !connection->IsConnected()) return;
    const std::vector<TcpConnection::Group> waiting(std::make_move_iterator(writeQueue.begin()),
                                                    std::make_move_iterator(writeQueue.end()));
    // The moved groups left null pointers in the queue, which `WriteMessageCount` and `SendMsg`
    // would dereference.
    writeQueue.clear();
    writing = false;
    const std::string error = connection->Finish(waiting);
    if (!error.empty()) return Log::Error("[NetClient]Socket disconnect: {0}", error);
    if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnReqCloseSocket(address, "DisConnect");
    Log::Info("[NetClient]Closed by the game: {0}", address);
    ExecuteDisconnectEvent();
}

void NetClient::Clear() {
    BaseNetClient::Clear();
    if (!isConnecting) connectDelegate = {};
    msgMaxCountDic.clear();
    msgCountDic.clear();
    OnWriteCountWarningEvent = {};
    OnReadCountWarningEvent = {};
    SRPScheduler& scheduler = SRPScheduler::Instance();
    // From here on `handle` is 0: `HasRoom` no longer holds the server back, `ProcessReadBuffer`
    // drops messages, and a running `Update` leaves its loop.
    scheduler.RemoveFrameListener(std::exchange(handle, 0));
    if (keepAliveListener || !(isConnecting || writing)) return;
    // Keep this client alive until it has sent its messages and called the connect callback, even if nothing else refers to it.
    keepAliveListener = scheduler.AddFrameListener([self = Ref<NetClient>(this)] {
        if (!self->isConnecting && !self->writing)
            SRPScheduler::Instance().RemoveFrameListener(std::exchange(self->keepAliveListener, 0));
    });
}

}    // namespace client
