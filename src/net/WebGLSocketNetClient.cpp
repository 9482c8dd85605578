#include "net/WebGLSocketNetClient.h"

#include "engine/object/Describe.h"
#include "net/NetClient.h"

namespace client {

void WebGLSocketNetClient::Describe() {
    lua::DescribeCallback<ReceiveMessageDelegate>("WebGLSocketNetClient.ReceiveMessageDelegate");
    Description<WebGLSocketNetClient>("WebGLSocketNetClient")
        .StaticOnly()
        .Static("IsUseWebSocket", &IsUseWebSocket)
        .Static("CreateNetClient", &CreateNetClient)
        .Static("ListenMessage", &ListenMessage)
        .Static("UnlistenMessage", &UnlistenMessage)
        .Static("ListenDisconnect", &ListenDisconnect);
}

Ref<BaseNetClient> WebGLSocketNetClient::CreateNetClient() { return MakeAsset<NetClient>(); }

BaseNetClient::ReceiveDelegate WebGLSocketNetClient::ListenMessage(BaseNetClient& client,
                                                                   const ReceiveMessageDelegate& receiveDelegate) {
    const BaseNetClient::ReceiveDelegate handle = receiveDelegate;
    client.ReceiveEvent += handle;
    return handle;
}

void WebGLSocketNetClient::UnlistenMessage(BaseNetClient& client, const BaseNetClient::ReceiveDelegate& handle) {
    client.ReceiveEvent -= handle;
}

BaseNetClient::DisconnectDelegate WebGLSocketNetClient::ListenDisconnect(BaseNetClient& client,
                                                                         const BaseNetClient::DisconnectDelegate& handler) {
    client.DisconnectEvent += handler;
    return handler;
}

}    // namespace client
