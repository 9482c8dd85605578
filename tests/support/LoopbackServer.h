#pragma once

#include <functional>
#include <memory>
#include <string>

/// What a request brought, and how to answer it.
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

/// A web server on a free port of this machine. The handler runs on threads of its own, one a connection; the
/// connection closes when it returns false.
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
