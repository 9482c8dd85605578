#pragma once

#include <map>
#include <string>

#include "Network.h"
#include "Options.h"
#include "RequestLog.h"
#include "Site.h"

namespace server {

/// Answers HTTP on one port, with the requested faults.
class HttpServer {
public:
    HttpServer(Acceptor acceptor, Site& site, const Faults& faults, RequestLog& log);
    HttpServer(const HttpServer&) = delete;

private:
    Task Listen();
    Task Serve(Socket socket);
    /// Returns how many bytes of the body were sent. If `isCut` is set, sends only half of them; also sets it if sending fails.
    asio::awaitable<std::uint64_t> Send(Socket& socket, const std::string& head, const std::string& body, bool& isCut);

    Acceptor acceptor;
    const int port;
    Site& site;
    const Faults& faults;
    RequestLog& log;
    int refused = 0, cut = 0, spoiled = 0;
    std::map<std::string, int> missed;
};

}    // namespace server
