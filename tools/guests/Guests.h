#pragma once

#include <deque>
#include <random>
#include <string>
#include <utility>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>

#include "server/GameProtocol.h"

/// Simulated players for the sample game. They walk about on one of its maps, talk, throw stars, arrive and leave. Each has
/// its own connection to the game server.
///     Guests guests(server.gamePort);
///     guests.SetCount(200);
///     for (;;) guests.Live(0.1);    // what they do in a tenth of a second
/// Nothing happens between the calls. Throws when the server has ended.
class Guests {
public:
    explicit Guests(int gamePort, int scene = server::firstScene) : gamePort(gamePort), scene(scene) {}

    /// Adds guests, or removes the oldest ones, until there are `count`.
    void SetCount(int count);
    int GetCount() const { return static_cast<int>(guests.size()); }
    void Live(double seconds);

private:
    using Socket = boost::asio::ip::tcp::socket;
    void Come();
    void Act(Socket& guest);
    void WalkSomewhere(Socket& guest);
    template <class... Fields>
    static void Say(Socket& guest, server::Message message, const Fields&... fields);
    /// From 0 to below 1.
    float Random() { return std::uniform_real_distribution<float>()(random); }
    /// A coordinate near the middle of the map, where the guests are.
    float RandomPlace() { return Random() * 26 - 13; }

    boost::asio::io_context context;
    const int gamePort, scene;
    std::deque<Socket> guests;    // the oldest one first
    std::mt19937 random;          // without a seed, so that each run is the same
    int lastNumber = 0;
};
