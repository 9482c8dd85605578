/*
 * Runs the game over framed TCP messages. Listen gives each connection a Serve coroutine, which
 * reads one frame at a time and passes it to Handle. Handle changes the player's state and answers
 * through Send, which only queues bytes; a separate Flush coroutine per player writes them, so a
 * slow receiver does not hold up the others. The coroutines share the player list without locks,
 * which needs an executor that runs one of them at a time. The requested faults are built into
 * Serve, Send and Flush.
 */
#include "GameServer.h"

#include <boost/asio/read.hpp>

#include "engine/base/ByteReader.h"
#include "engine/base/Clock.h"

namespace server {
namespace {

constexpr std::uint32_t longestMessage = 1 << 20;

std::string NameOf(std::uint16_t number) {
    switch (static_cast<Message>(number)) {
        case Message::Login:
            return "login";
        case Message::Chat:
            return "chat";
        case Message::Ping:
            return "ping";
        case Message::Move:
            return "move";
        case Message::Travel:
            return "travel";
        case Message::Arrive:
            return "arrive";
        case Message::Throw:
            return "throw";
        default:
            return std::to_string(number);
    }
}

}    // namespace

GameServer::GameServer(Acceptor listening, const GameFaults& faults, RequestLog& log)
    : acceptor(std::move(listening)), port(acceptor.local_endpoint().port()), faults(faults), log(log) {
    asio::co_spawn(acceptor.get_executor(), Listen(), asio::detached);
    if (faults.pingTimeout > 0) asio::co_spawn(acceptor.get_executor(), DropSilentPlayers(), asio::detached);
}

Task GameServer::Listen() {
    for (;;) {
        auto player = std::make_shared<Player>(co_await Accept(acceptor));
        player->socket.set_option(asio::ip::tcp::no_delay(true));
        players.push_back(player);
        asio::co_spawn(acceptor.get_executor(), Serve(std::move(player)), asio::detached);
    }
}

/// A phone that loses its network closes no connection. A player who then comes back must not meet himself.
Task GameServer::DropSilentPlayers() {
    for (;;) {
        co_await Sleep(0.5);
        // With a timeout of 10 at second 100, players whose last ping came before second 90 are
        // dropped. Cancelling makes a pending read in Serve end with operation_aborted, and Serve
        // then does the cleanup.
        const double latest = engine::Clock::Seconds() - faults.pingTimeout;
        for (const PlayerPointer& player : players)
            if (player->lastPing > 0 && player->lastPing < latest) player->socket.cancel();
    }
}

Task GameServer::Serve(PlayerPointer player) {
    Error error;
    const auto peer = player->socket.remote_endpoint(error);
    const std::string address = peer.address().to_string() + ":" + std::to_string(peer.port());
    log.Write(port, "CONNECT", address, 0, 200);

    std::string why = "by the player";
    std::string message;
    for (int count = 0;; ++count) {
        if (faults.vanishAfter > 0 && count == faults.vanishAfter) {
            why = "vanished on purpose";
            break;
        }
        std::uint32_t length = 0;
        co_await asio::async_read(player->socket, asio::buffer(&length, sizeof(length)), Into(error));
        if (!error && length > longestMessage) {
            why = "message of " + std::to_string(length) + " bytes";
            break;
        }
        message.resize(length);
        if (!error) co_await asio::async_read(player->socket, asio::buffer(message), Into(error));
        if (error == asio::error::operation_aborted) why = "no more pings";
        if (error) break;
        Handle(player, message);
    }
    // Closing makes a running Flush fail at its next write; its own pointer keeps the player alive
    // until then.
    player->socket.close(error);
    std::erase(players, player);
    if (player->role) SendToOthers(player, Write(Message::Left, player->role));
    log.Write(port, "CLOSE", address, 0, 200, why);
}

// Except for the time of a ping, the player's state changes only after the fields were read
// completely, so a message that is too short ends as 400 without effect.
void GameServer::Handle(const PlayerPointer& player, std::string_view message) {
    bytesOfAnswer = 0;
    engine::ByteReader reader(message);
    const auto number = reader.Read<std::uint16_t>();
    reader.Read<std::uint16_t>();
    const auto readText = [&] { return std::string(reader.ReadBytes(reader.Read<std::uint16_t>())); };
    std::string note;
    int status = 200;
    const auto kind = static_cast<Message>(number);
    if (kind == Message::Ping) {
        player->lastPing = engine::Clock::Seconds();
        const auto value = reader.Read<std::uint32_t>();
        if (reader.IsGood()) Send(player, Write(Message::Pong, value));
    } else if (kind == Message::Login) {
        note = readText();
        if (reader.IsGood()) {
            player->name = note;
            // Roles start at 1, since 0 means not logged in.
            player->role = ++lastRole;
            Welcome(player);
        }
    } else if (!player->role) {
        status = 403;
    } else if (kind == Message::Chat) {
        note = readText();
        if (reader.IsGood()) {
            const std::string said = Write(Message::Said, player->role, player->name, note);
            Send(player, said);
            SendToOthers(player, said);
        }
    } else if (kind == Message::Move) {
        const auto x = reader.Read<float>(), y = reader.Read<float>(), z = reader.Read<float>();
        if (reader.IsGood()) {
            // Kept so that Welcome can show players who arrive later where this one is.
            player->moved = Write(Message::Moved, player->role, player->name, x, y, z);
            SendToOthers(player, player->moved);
        }
    } else if (kind == Message::Throw) {
        const auto x = reader.Read<float>(), y = reader.Read<float>(), z = reader.Read<float>();
        if (reader.IsGood()) SendToOthers(player, Write(Message::Thrown, player->role, x, y, z));
    } else if (kind == Message::Travel) {
        const auto scene = reader.Read<std::int32_t>();
        note = std::to_string(scene);
        if (reader.IsGood()) {
            player->goal = scene;
            Send(player, Write(Message::ChangeScene, scene));
        }
    } else if (kind == Message::Arrive) {
        const auto scene = reader.Read<std::int32_t>();
        note = std::to_string(scene);
        // An empty goal differs from every scene, so an Arrive without a Travel is refused; after
        // the reset below, so is a second one.
        if (reader.IsGood() && player->goal != scene) {
            status = 403;
        } else if (reader.IsGood()) {
            player->goal.reset();
            // Must come before the scene changes: SendToOthers picks the receivers by the player's
            // current scene.
            SendToOthers(player, Write(Message::Left, player->role));
            player->scene = scene;
            // The old place belongs to the map just left and must not be shown to players on the
            // new one.
            player->moved.clear();
            Welcome(player);
        }
    } else {
        status = 404;
    }
    if (!reader.IsGood()) status = 400;
    log.Write(port, "MESSAGE", NameOf(number), bytesOfAnswer, status, note);
}

void GameServer::Welcome(const PlayerPointer& player) {
    Send(player, Write(Message::Welcome, player->role, player->scene));
    for (const PlayerPointer& other : players)
        if (other != player && other->scene == player->scene && !other->moved.empty()) Send(player, other->moved);
}

void GameServer::SendToOthers(const PlayerPointer& player, std::string_view message) {
    // The role is checked because a connection already has the first scene before its login.
    for (const PlayerPointer& other : players)
        if (other != player && other->role && other->scene == player->scene) Send(other, message);
}

void GameServer::Send(const PlayerPointer& player, std::string_view message) {
    auto length = static_cast<std::uint32_t>(message.size());
    // The top byte makes the announced length at least 4,278,190,080, while the message keeps its
    // real size.
    if (++player->sent == faults.breakAt) length |= 0xFF000000;
    player->waiting.append(reinterpret_cast<const char*>(&length), sizeof(length)).append(message);
    bytesOfAnswer += sizeof(length) + message.size();
    // With a burst of 3, two frames wait and the third starts Flush. The count goes up first, so
    // that frames added during a running Flush count for its next round.
    if (++player->gathered < faults.burst || player->isSending) return;
    player->isSending = true;
    asio::co_spawn(acceptor.get_executor(), Flush(player), asio::detached);
}

Task GameServer::Flush(PlayerPointer player) {
    Error error;
    while (!error && !player->waiting.empty() && player->gathered >= faults.burst) {
        if (faults.delay > 0) co_await Sleep(faults.delay);
        // Taken after the delay, so frames added meanwhile go along. Send may append to the
        // waiting frames during the writes, so these need bytes of their own.
        const std::string bytes = std::exchange(player->waiting, {});
        player->gathered = 0;
        const std::size_t piece = faults.isInSingleBytes ? 1 : bytes.size();
        for (std::size_t done = 0; !error && done < bytes.size(); done += piece) {
            co_await asio::async_write(player->socket, asio::buffer(bytes.data() + done, piece), Into(error));
            if (faults.isInSingleBytes) co_await Sleep(0.001);    // otherwise they would arrive together
        }
    }
    // There is no wait between the loop's last check and this line, so no frame can slip in
    // between them.
    player->isSending = false;
}

}    // namespace server
