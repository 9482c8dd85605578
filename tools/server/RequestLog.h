#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

namespace server {

/// Writes a line for everything that reaches the server. Each line is flushed at once, so that tests can read it while we run.
class RequestLog {
public:
    /// Without a file name the lines go to standard error. Throws when the file can't be written.
    explicit RequestLog(const std::string& fileName);
    RequestLog(const RequestLog&) = delete;
    ~RequestLog();

    /// Describes the columns, for the usage text.
    static const char* const format;

    void Write(int port, std::string_view method, std::string_view path, std::uint64_t bytesSent, int status,
               std::string_view note = {});

private:
    std::FILE* file;
};

}    // namespace server
