#include "net/websocket/WebSocketNetClient.h"

#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/logs/WebGLLoginLog.h"
#include "profiling/logs/WebGLSocketProfile.h"
#include "render/kernel/SRPScheduler.h"

namespace client {
namespace {

constexpr std::size_t webMessageBufferSize = 524288;
constexpr int largeMessage = 102400;

template <class... Args>
void LogLogin(std::string_view text, const Args&... args) {
    if (WebGLLoginLog::IsRecording()) WebGLLoginLog::LogSocketMsg(Format(text, args...));
}

void CountTransport(int bytes) {
    int& total = BaseNetClient::totalTransportSize;
    total = static_cast<int>(static_cast<unsigned>(total) + static_cast<unsigned>(bytes));    // wraps after 2 GiB
}

}    // namespace

void WebSocketNetClient::Describe() { Description<WebSocketNetClient>("WebSocketNetClient").Base<BaseNetClient>(); }

void WebSocketNetClient::OnDestroyed() {
    if (receiveBuffer) Log::Info("[WebSocketNetClient] Closed by the game, which released the client: {0}", address);
    if (socket) socket->CloseAsync();
    DropSocket();
}

void WebSocketNetClient::Connect(const std::string& host, int port, bool isWss, const ConnectDelegate& onConnected) {
    BaseNetClient::Connect(host, port, isWss, onConnected);
    StopListening();
    if (receiveBuffer) Log::Info("[WebSocketNetClient] Closed by the game, which connects again: {0}", address);
    if (socket) socket->CloseAsync();
    DropSocket();
    DropBuffers();

    address = Format("{0}://{1}:{2}", isWss ? "wss" : "ws", host, port);
    handle = SRPScheduler::Instance().AddFrameListener([self = Ref<WebSocketNetClient>(this)] { self->Update(); });
    receiveBuffer = std::make_shared<ReceiveBuffer>();
    LogLogin("[WebSocketNetClient] Connect {0}", address);
    if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnReqConnect(address);
    socket = std::make_shared<WebSocket>(address, receiveBuffer);
    // `this` is safe here: `OnDestroyed` drops the socket, which ends its events.
    socket->OnOpen.AddListener([this](WebSocket&, const OpenEventArgs&) { OnSocketOpen(); });
    socket->OnClose.AddListener([this](WebSocket&, const CloseEventArgs& event) { OnSocketClose(event); });
    socket->OnError.AddListener([this](WebSocket&, const ErrorEventArgs& event) { OnSocketError(event); });
    socket->ConnectAsync();
}

void WebSocketNetClient::OnSocketOpen() {
    if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnSocketConnect(address);
    LogLogin("[WebSocketNetClient] OnSocketOpen {0}", address);
    Log::Error("[WebSocketNetClient] OnSocketOpen: Succ {0}", address);
    ExecuteConnectEvent(true);
}

bool WebSocketNetClient::HandOutRest() {
    const std::shared_ptr<WebSocket> ending = socket;
    // The server often sends its last messages right before it closes.
    while (!stopProcess && receiveBuffer && receiveBuffer->MessageCount() > 0)
        Guarded("[WebSocketNetClient]", [this] { Update(); });
    return socket == ending;
}

void WebSocketNetClient::OnSocketError(const ErrorEventArgs& event) {
    if (!HandOutRest()) return;
    // The close event has this cause, too, but never comes if a handler clears the client now.
    Log::Error("[WebSocketNetClient] OnSocketError: Error {0}", event.Message);
    if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnSocketError(address, event.Message);
    StopListening();
    ExecuteDisconnectEvent();
}

void WebSocketNetClient::OnSocketClose(const CloseEventArgs& event) {
    if (!HandOutRest()) return;
    if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnSocketClose(address, ToText(event.StatusCode()), event.Reason);
    Log::Error("[WebSocketNetClient] OnSocketClose: {0},  StatusCode: {1}, Reason: {2}", address, event.StatusCode(),
               event.Reason);
    DropBuffers();
    StopListening();
    ExecuteDisconnectEvent();
}

void WebSocketNetClient::Disconnect() {
    LogLogin("[WebSocketNetClient] Disconnect {0}", address);
    if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnReqCloseSocket(address, "Disconnect");
    Log::Error("[WebSocketNetClient] Disconnect, {0} {1}", address, socket != nullptr);
    if (socket) socket->CloseAsync();
}

void WebSocketNetClient::Clear() {
    BaseNetClient::Clear();
    connectDelegate = {};
    Log::Error("[WebSocketNetClient] Clear: {0}, {1}", address, socket != nullptr);
    DropBuffers();
    StopListening();
    DropSocket();
}

void WebSocketNetClient::DropBuffers() {
    receiveBuffer = nullptr;
    messageBuffer = {};
}

void WebSocketNetClient::StopListening() { SRPScheduler::Instance().RemoveFrameListener(std::exchange(handle, 0)); }

void WebSocketNetClient::DropSocket() {
    if (socket) socket->Dispose();
    socket = nullptr;
}

void WebSocketNetClient::SendMsg(std::string_view data) {
    if (!socket) return Log::Error("[WebSocketNetClient] SendMsg BigBug!!!");
    const int id = MessageId(data), size = static_cast<int>(data.size());
    LogLogin("[WebSocketNetClient] SendMsg, id= {0}", id);
    if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnSendMsg(static_cast<std::uint16_t>(id), size);
    CountTransport(size);
    socket->SendAsync(data);
}

void WebSocketNetClient::SetStopProcess(bool isStop) {
    BaseNetClient::SetStopProcess(isStop);
    const int waiting = receiveBuffer ? receiveBuffer->MessageCount() : 0;
    if (WebGLLoginLog::IsRecording())
        WebGLLoginLog::LogStep(Format("[WebSocketNetClient] SetStopProcess: {0}, {1}", isStop, waiting));
    if (!isStop && handle && waiting > 0) Update();
}

void WebSocketNetClient::Update() {
    // The destructor ends the profiler's section even if a handler throws.
    struct ProfilerSection {
        ProfilerSection() { WebGLProfiles::OnNetClientProcessReadBufferBegin(); }
        ~ProfilerSection() { WebGLProfiles::OnNetClientProcessReadBufferEnd(); }
    } section;
    ProcessReadBuffer();
}

void WebSocketNetClient::ProcessReadBuffer() {
    if (stopProcess || !receiveBuffer || receiveBuffer->MessageCount() == 0) return;
    const std::shared_ptr<ReceiveBuffer> buffer = receiveBuffer;    // a handler may clear the client or connect it anew
    const int waiting = buffer->MessageCount();
    LogLogin("[WebSocketNetClient] ProcessReadBuffer Start, count={0}", waiting);
    BorrowedArray array(messageBuffer, webMessageBufferSize);
    for (int budget = CountToProcess(waiting); budget > 0 && receiveBuffer == buffer && buffer->MessageCount() > 0; --budget) {
        const int length = buffer->PeekBufferLength();
        if (array.MakeRoom(length))
            Log::Error("[WebSocketNetClient] ProcessReadBuffer, receiveBuffer length too long, {0} {1}", length, length);
        const int id = MessageId(buffer->PeekMessage());
        if (id == changeSceneMessage && MustWaitForScene(buffer->PeekMessage())) return;
        CountTransport(buffer->FetchMessageInQueue(array.Data()));
        if (length > largeMessage)
            Log::Error("[WebSocketNetClient] ProcessReadBuffer, 单条协议数据超过100K, 需要处理！ msgId={0}, size={1}kb", id,
                       length / 1024);
        if (WebGLSocketProfile::isOpen) WebGLSocketProfile::OnReceiveMsg(static_cast<std::uint16_t>(id), length);
        ExecuteReceiveEvent({array.Data(), static_cast<std::size_t>(length)});
    }
    LogLogin("[WebSocketNetClient] ProcessReadBuffer End!");
}

}    // namespace client
