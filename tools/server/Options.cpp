/*
 * Turns the command line into an `Options` and prints the matching usage text, both from one table
 * of switches, so that a switch added to the table is at once parsed and documented. `AllSwitches`
 * builds the table around a given `Options`; each entry carries a function that writes straight
 * into that object. `Parse` walks the arguments, looks each switch up by name and calls its
 * function, while `Usage` builds the same table around a throwaway object and reads just the
 * texts. Errors leave `Parse` as `invalid_argument`.
 */
#include "Options.h"

#include <functional>
#include <stdexcept>
#include <vector>

#include "RequestLog.h"
#include "engine/base/Format.h"
#include "engine/base/ParseNumber.h"

namespace server {
namespace {

// `value` does double duty: it is shown in the usage, and whether it is empty tells `Parse` if the
// next argument belongs to this switch.
struct Switch {
    std::string name;
    std::string value;    // the name of its value; empty if it takes none
    std::string help;
    std::function<void(const std::string&)> set;
};

// `T` comes from the field that is filled, so one function serves ports, counts and seconds.
// Negative numbers are refused here for all of them, and the field keeps its old value when this
// throws.
template <class T>
void Read(const std::string& text, T& value) {
    const std::optional<T> number = engine::ParseNumber<T>(text);
    if (!number || *number < 0) throw std::invalid_argument("'" + text + "' is not a valid number here");
    value = *number;
}

// Called once for each content port. The prefix makes the names differ: "--" gives `--delay`,
// "--second-" gives `--second-delay`. The functions hold a reference to `faults`, so it must
// outlive the table.
void AddFaults(std::vector<Switch>& switches, const std::string& prefix, Faults& faults) {
    const auto add = [&](const char* name, const char* value, const char* help, std::function<void(const std::string&)> set) {
        switches.push_back({prefix + name, value, help, std::move(set)});
    };
    add("delay", "S", "wait S seconds before each answer", [&](auto& text) { Read(text, faults.delay); });
    add("rate", "BYTES", "send BYTES bytes a second", [&](auto& text) { Read(text, faults.rate); });
    add("missing-first", "N", "404 for the first N requests of each file", [&](auto& text) { Read(text, faults.missingFirst); });
    add("refuse", "N", "503 for the first N requests", [&](auto& text) { Read(text, faults.refuse); });
    add("cut", "N", "close the connection half-way through the next N answers", [&](auto& text) { Read(text, faults.cut); });
    add("spoil", "N", "wrong bytes in the second half of the next N answers", [&](auto& text) { Read(text, faults.spoil); });
    add("silent", "", "accept and never answer", [&](auto&) { faults.isSilent = true; });
    add("only", "TEXT", "apply these faults only to paths that contain TEXT", [&](auto& text) { faults.only = text; });
}

// The entries refer to `options` itself, not to a copy. It must stay alive and in place for as
// long as one of their functions may be called.
std::vector<Switch> AllSwitches(Options& options) {
    std::vector<Switch> all = {
        {"--port", "P", "port for the content; 0 picks a free port, here and below",
         [&](auto& text) { Read(text, options.port); }},
        {"--second-port", "P", "port for the second address of the content", [&](auto& text) { Read(text, options.secondPort); }},
        {"--game-port", "G", "port for the game", [&](auto& text) { Read(text, options.gamePort); }},
        {"--log", "FILE", "write the log to FILE instead of standard error", [&](auto& text) { options.log = text; }},
        {"--uploads", "DIR", "keep uploaded files in DIR, also for later runs", [&](auto& text) { options.uploads = text; }},
        {"--audit-key", "KEY", "answer /audit with the query reply, encoded with KEY",
         [&](auto& text) { options.auditKey = text; }},
    };
    AddFaults(all, "--", options.first);
    AddFaults(all, "--second-", options.second);
    // A lambda that captures this reference is bound to `options.game`, not to the local name, so
    // the functions still work after the return.
    GameFaults& game = options.game;
    all.push_back({"--game-delay", "S", "wait S seconds before each message", [&](auto& text) { Read(text, game.delay); }});
    all.push_back({"--game-bytes", "", "send byte by byte", [&](auto&) { game.isInSingleBytes = true; }});
    all.push_back({"--game-burst", "N", "gather N messages and send them at once", [&](auto& text) { Read(text, game.burst); }});
    all.push_back(
        {"--game-break", "N", "send the Nth message with a wrong length", [&](auto& text) { Read(text, game.breakAt); }});
    all.push_back({"--game-vanish", "N", "close the connection after N messages from a player",
                   [&](auto& text) { Read(text, game.vanishAfter); }});
    all.push_back({"--game-timeout", "S", "drop players whose pings stop for S seconds (15); 0 keeps them",
                   [&](auto& text) { Read(text, game.pingTimeout); }});
    return all;
}

}    // namespace

Options Options::Parse(int count, char** arguments) {
    Options options;
    const std::vector<Switch> switches = AllSwitches(options);
    // Starts at 1 because `arguments[0]` is the program. A switch given twice is applied twice, so
    // the last number or text wins.
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        // Tested before the folder, since `-h` lacks the two dashes and would be taken for one.
        // Returning here also skips the check for a missing folder, so `--help` works alone.
        if (argument == "--help" || argument == "-h") {
            options.isHelp = true;
            return options;
        }
        if (!argument.starts_with("--")) {
            if (!options.folder.empty()) throw std::invalid_argument("'" + argument + "': only one folder can be served");
            options.folder = argument;
            continue;
        }
        const Switch* found = nullptr;
        for (const Switch& one : switches)
            if (one.name == argument) found = &one;
        if (!found) throw std::invalid_argument("unknown switch " + argument);
        // `i` moves on only for a switch with a value. With `server OUT --port 8080`, `count` is 4
        // and `i` goes from 2 to 3, the index of "8080"; without the number `count` is 3 and this
        // throws. The value is taken as it is, even if it starts with dashes.
        if (!found->value.empty() && ++i == count) throw std::invalid_argument(argument + " needs a value");
        try {
            found->set(found->value.empty() ? "" : arguments[i]);
        } catch (const std::invalid_argument& error) {
            // Puts the switch in front, because `Read` knows just the text: `--port abc` gives
            // "--port: 'abc' is not a valid number here".
            throw std::invalid_argument(argument + ": " + error.what());
        }
    }
    // Can be checked only after the loop, as the folder may stand before, between or after the
    // switches.
    if (options.folder.empty()) throw std::invalid_argument("the folder that the builder filled is missing");
    return options;
}

std::string Options::Usage() {
    Options options;
    std::string text =
        "server OUT [switches]\n"
        "Serves the game that `builder SOURCE OUT` made, on 127.0.0.1 only, until SIGTERM or SIGINT. The first line on\n"
        "standard output names the ports: \"port P second-port P game-port G\".\n\n"
        "    /query               the reply with which a client starts; OUT/query.json, if it exists, is merged into it\n"
        "                         each time (null removes a member)\n"
        "    /report              takes step reports\n"
        "    /profile/report      takes uploaded files; /json/NAME returns the last one of that name\n"
        "    anything else        a file of OUT/server\n\n";
    for (const Switch& one : AllSwitches(options)) {
        std::string line = "    " + one.name + (one.value.empty() ? "" : " " + one.value);
        // Pads with spaces so that the help starts at column 32: "    --port P" has 12 characters
        // and gets 20 more. A line of 32 or more would still get one space.
        line.resize(std::max<std::size_t>(line.size() + 1, 32), ' ');
        text += line + one.help + "\n";
    }
    return text + "\n" + RequestLog::format;
}

}    // namespace server
