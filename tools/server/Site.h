#pragma once

#include <map>
#include <string>

#include "Options.h"

namespace server {

struct Request {
    std::string method;
    std::string target;    // path and query, as sent
    std::string type;      // of the body
    std::string body;
};

struct Answer {
    int status = 200;
    std::string type = "application/octet-stream";
    std::string body;
    std::string note;    // for the log
};

/// Answers the HTTP requests. Knows nothing of connections.
class Site {
public:
    /// `address` and `secondAddress` are where clients download from, `gamePort` is where they play.
    Site(const Options& options, std::string address, std::string secondAddress, int gamePort);

    Answer Respond(const Request& request);

private:
    std::string QueryReply() const;
    Answer TakeUpload(const Request& request);
    Answer GiveUpload(const std::string& name) const;

    const Options& options;
    const std::string address, secondAddress;
    const int gamePort;
    std::map<std::string, std::string> uploads;    // the last upload of each name, unless a folder keeps them
};

}    // namespace server
