#pragma once

#include "net/BaseNetClient.h"

namespace client {

/// Creates the connection to the game server for scripts, and adds their callbacks.
class WebGLSocketNetClient {
public:
    /// Called with the bytes of a message and their number.
    using ReceiveMessageDelegate = Callback<void(std::string_view message, int len), struct NetReceiveMessageTag>;

    static void Describe();

    static bool IsUseWebSocket() { return false; }
    static Ref<BaseNetClient> CreateNetClient();
    /// Returns the handle for `UnlistenMessage`.
    static BaseNetClient::ReceiveDelegate ListenMessage(BaseNetClient& client, const ReceiveMessageDelegate& receiveDelegate);
    static void UnlistenMessage(BaseNetClient& client, const BaseNetClient::ReceiveDelegate& handle);
    static BaseNetClient::DisconnectDelegate ListenDisconnect(BaseNetClient& client,
                                                              const BaseNetClient::DisconnectDelegate& handler);
};

}    // namespace client
