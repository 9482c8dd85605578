#pragma once

#include <cstdint>
#include <string>

namespace server {

/// Faults that one of the two content ports simulates.
struct Faults {
    double delay = 0;        // seconds before each answer
    double rate = 0;         // bytes a second; 0 for no limit
    int missingFirst = 0;    // 404 for the first requests of each file
    int refuse = 0, cut = 0, spoil = 0;
    bool isSilent = false;
    std::string only;    // applies only to requests with this text in their path
};

/// Faults that the game's port simulates. The numbers count the messages of one connection; 0 means never.
struct GameFaults {
    double delay = 0;
    bool isInSingleBytes = false;
    int burst = 0;
    int breakAt = 0;
    int vanishAfter = 0;
    double pingTimeout = 15;    // seconds; a player whose pings stop for so long is dropped. 0 means never
};

struct Options {
    bool isHelp = false;    // only shows the usage
    std::string folder;
    std::uint16_t port = 0, secondPort = 0, gamePort = 0;    // 0 takes a free one
    std::string log;
    std::string uploads;    // where uploaded files are kept; empty: in memory only
    std::string auditKey;
    Faults first, second;
    GameFaults game;

    /// Throws an `invalid_argument` that names what is wrong.
    static Options Parse(int count, char** arguments);
    static std::string Usage();
};

}    // namespace server
