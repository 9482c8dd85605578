#include "net/BaseNetClient.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "scene/RSceneEngine.h"

namespace client {

void BaseNetClient::Describe() {
    lua::DescribeCallback<ConnectDelegate>("SrpEngine.WebGL.BaseNetClient.ConnectDelegate");
    lua::DescribeCallback<ReceiveDelegate>("SrpEngine.WebGL.BaseNetClient.ReceiveDelegate");
    lua::DescribeCallback<DisconnectDelegate>("SrpEngine.WebGL.BaseNetClient.DisconnectDelegate");
    Description<BaseNetClient>("BaseNetClient")
        .Base<Object>()
        .Method("SetStopProcess", &BaseNetClient::SetStopProcess)
        .Method("Connect", &BaseNetClient::Connect)
        .Method("Disconnect", &BaseNetClient::Disconnect)
        .Method("Clear", &BaseNetClient::Clear)
        .Method("StartReceive", &BaseNetClient::StartReceive)
        .Method("SetReadMsgMaxCount", &BaseNetClient::SetReadMsgMaxCount)
        .Method("SendMsg", &BaseNetClient::SendMsg);
}

void BaseNetClient::Connect(const std::string&, int, bool, const ConnectDelegate& onConnected) { connectDelegate = onConnected; }

void BaseNetClient::Clear() {
    DisconnectEvent = {};
    ReceiveEvent = {};
}

void BaseNetClient::ExecuteDisconnectEvent() {
    if (isDisconnecting) return;
    struct Disconnecting {
        explicit Disconnecting(bool& flag) : flag(flag) { flag = true; }
        ~Disconnecting() { flag = false; }    // also when a handler throws
        bool& flag;
    } disconnecting(isDisconnecting);
    DisconnectEvent();
}

int BaseNetClient::CountToProcess(int waiting) {
    if (!isUseProcessBudgetLimit) return waiting;
    const int part = waiting / 5;
    return part < minReadMsgCountPerFrame ? std::min(minReadMsgCountPerFrame, waiting) : std::min(part, maxReadMsgCountPerFrame);
}

bool BaseNetClient::MustWaitForScene(std::string_view message) {
    ByteReader reader(message);
    reader.Seek(4);
    const auto scene = reader.Read<std::int32_t>();
    if (!reader.IsGood()) return false;
    return RSceneEngine::TryStopMsgForLoadScene(changeSceneMessage, scene, [self = Ref<BaseNetClient>(this)](bool isStop) {
        if (self) self->SetStopProcess(isStop);
    });
}

}    // namespace client
