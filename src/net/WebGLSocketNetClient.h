#pragma once

#include "net/BaseNetClient.h"

namespace client {

/// Where the scripts get their connection to the game server.
class WebGLSocketNetClient {
public:
    /// Hears the bytes of a message and their number.
    using ReceiveMessageDelegate = Callback<void(std::string_view message, int len), struct NetReceiveMessageTag>;

    static void Describe();

    static bool IsUseWebSocket() { return false; }
    static Ref<BaseNetClient> CreateNetClient();
    /// Returns what `UnlistenMessage` takes.
    static BaseNetClient::ReceiveDelegate ListenMessage(BaseNetClient& client, const ReceiveMessageDelegate& receiveDelegate);
    static void UnlistenMessage(BaseNetClient& client, const BaseNetClient::ReceiveDelegate& handle);
    static BaseNetClient::DisconnectDelegate ListenDisconnect(BaseNetClient& client,
                                                              const BaseNetClient::DisconnectDelegate& handler);
};

}    // namespace client
