#include "net/websocket/WebSocketManager.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "net/websocket/WebSocket.h"

namespace client {

void WebSocketManager::Describe() { Description<WebSocketManager>("WebSocketManager").Base<Component>().OnePerObject(); }

WebSocketManager& WebSocketManager::Instance() {
    static Ref<WebSocketManager> instance;
    if (!instance) {
        SceneObject* root = Scene::FindRoot(rootName);
        if (!root) root = &SceneObject::Create(rootName);
        instance = root->GetOrAddComponent<WebSocketManager>();
    }
    return *instance;
}

void WebSocketManager::OnCreated() { owner.isKeptAcrossScenes = true; }

void WebSocketManager::Add(const std::shared_ptr<WebSocket>& socket) {
    if (std::find(sockets.begin(), sockets.end(), socket) == sockets.end()) sockets.push_back(socket);
}

void WebSocketManager::Remove(const WebSocket& socket) {
    std::erase_if(sockets, [&](const auto& listed) { return listed.get() == &socket; });
}

void WebSocketManager::OnFrame() {
    // Backwards, because handlers may remove their socket, and even others.
    for (std::size_t i = sockets.size(); i-- > 0;) {
        if (i >= sockets.size()) continue;
        const std::shared_ptr<WebSocket> socket = sockets[i];
        socket->Update();
    }
}

}    // namespace client
