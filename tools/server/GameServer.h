#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "GameProtocol.h"
#include "Network.h"
#include "Options.h"
#include "RequestLog.h"

namespace server {

/// The game server of the sample game: players log in, talk, walk and travel. `Message` lists the messages.
class GameServer {
public:
    GameServer(Acceptor acceptor, const GameFaults& faults, RequestLog& log);
    GameServer(const GameServer&) = delete;

private:
    struct Player {
        explicit Player(Socket socket) : socket(std::move(socket)) {}
        Socket socket;
        std::uint32_t role = 0;    // 0 before the login
        std::string name;
        std::int32_t scene = firstScene;
        std::optional<std::int32_t> goal;    // the scene for which `Arrive` is allowed
        std::string moved;                   // the player's last `Moved` message
        std::string waiting;                 // frames to be sent
        int gathered = 0;                    // frames in `waiting` since the last burst
        int sent = 0;
        bool isSending = false;
        double lastPing = 0;    // in seconds; 0 for players who never ping, such as the simulated ones
    };
    using PlayerPointer = std::shared_ptr<Player>;

    Task Listen();
    Task DropSilentPlayers();
    Task Serve(PlayerPointer player);
    void Handle(const PlayerPointer& player, std::string_view message);
    /// Sends the player the current scene, and the positions of the others there.
    void Welcome(const PlayerPointer& player);
    void Send(const PlayerPointer& player, std::string_view message);
    /// To the other players on the same map.
    void SendToOthers(const PlayerPointer& player, std::string_view message);
    Task Flush(PlayerPointer player);

    Acceptor acceptor;
    const int port;
    const GameFaults& faults;
    RequestLog& log;
    std::vector<PlayerPointer> players;
    std::uint32_t lastRole = 0;
    std::uint64_t bytesOfAnswer = 0;    // how much was sent in answer to the current message
};

}    // namespace server
