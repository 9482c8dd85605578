#pragma once

#include <functional>
#include <memory>
#include <string>

/// A request, and the function that answers it.
struct Exchange {
    std::string method, target, body;
    std::string contentType, acceptEncoding;
    /// Sends bytes as they are, headers included.
    std::function<void(const std::string&)> send;
    void Answer(int status, const std::string& text, const std::string& headers = {}) const {
        send("HTTP/1.1 " + std::to_string(status) + " Said\r\nContent-Length: " + std::to_string(text.size()) + "\r\n" + headers +
             "\r\n" + text);
    }
};

/// The address of a server that refuses all connections. The port of a server that has ended would not do: another test may soon
/// use it.
inline const std::string refusingUrl = "http://127.0.0.1:1";

/// A web server on a free local port. The handler runs on one thread for each connection; return false to close the
/// connection.
class LoopbackServer {
public:
    explicit LoopbackServer(std::function<bool(const Exchange&)> handler);
    ~LoopbackServer();

    std::string Url(const std::string& path = "/") const;
    int CountConnections() const;

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};
