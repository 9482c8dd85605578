#pragma once

#include <memory>
#include <vector>

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

class WebSocket;

/// Delivers the events of all web sockets, once a frame.
class WebSocketManager : public Component {
public:
    static constexpr const char* rootName = "WebSocketManager";

    static void Describe();
    static WebSocketManager& Instance();

    void Add(const std::shared_ptr<WebSocket>& socket);
    void Remove(const WebSocket& socket);

    void OnCreated() override;
    void OnFrame() override;

private:
    std::vector<std::shared_ptr<WebSocket>> sockets;
};

}    // namespace client
