// Serves the sample game on this machine: for play, tests and trials. `--help` shows the usage.
#include "Network.h"

#include <csignal>
#include <cstdio>

#include <boost/asio/signal_set.hpp>

#include "GameServer.h"
#include "HttpServer.h"

namespace {

using namespace server;

// Opens the port on the loopback address only. Port 0 lets the system choose one; a failure is
// thrown again with the port in its text.
Acceptor Listen(asio::io_context& context, std::uint16_t port) {
    try {
        return Acceptor(context, {asio::ip::address_v4::loopback(), port});
    } catch (const std::exception& error) {
        throw std::runtime_error("port " + std::to_string(port) + ": " + error.what());
    }
}

std::string AddressOf(const Acceptor& acceptor) { return "http://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()); }

// Opens the three ports, hands them to the servers and runs everything on this one thread until a
// signal stops the context.
int Run(const Options& options) {
    std::signal(SIGPIPE, SIG_IGN);    // a program that reads our output may exit first
    RequestLog log(options.log);
    asio::io_context context(1);
    asio::signal_set signals(context, SIGINT, SIGTERM);
    signals.async_wait([&](Error, int) { context.stop(); });

    // All ports listen before they are printed, so whoever reads the line can connect at once.
    Acceptor first = Listen(context, options.port), second = Listen(context, options.secondPort);
    Acceptor third = Listen(context, options.gamePort);
    std::printf("port %d second-port %d game-port %d\n", first.local_endpoint().port(), second.local_endpoint().port(),
                third.local_endpoint().port());
    // Into a pipe, stdout is buffered, and the line would stay unseen while the server runs.
    std::fflush(stdout);

    // The addresses are read here because the acceptors are moved away below.
    Site site(options, AddressOf(first), AddressOf(second), third.local_endpoint().port());
    HttpServer content(std::move(first), site, options.first, log);
    HttpServer sameContent(std::move(second), site, options.second, log);
    GameServer game(std::move(third), options.game, log);
    context.run();
    return 0;
}

}    // namespace

// Returns 2 with the usage for bad arguments; invalid_argument is caught first because the general
// handler would take it too.
int main(int count, char** arguments) {
    try {
        const Options options = Options::Parse(count, arguments);
        if (!options.isHelp) return Run(options);
        std::fputs(Options::Usage().c_str(), stdout);
        return 0;
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "%s\n\n%s", error.what(), Options::Usage().c_str());
        return 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "server: %s\n", error.what());
        return 1;
    }
}
