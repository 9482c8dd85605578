/*
 * Writes the request log, one line per call of `Write`, to a file or to standard error, and holds
 * the text that explains its columns.
 */
#include "RequestLog.h"

#include <stdexcept>

#include "engine/base/Clock.h"
#include "engine/base/Format.h"

namespace server {

const char* const RequestLog::format =
    "Each request and each message to the game is a line in the log, written when its answer has ended:\n"
    "    SECONDS PORT METHOD PATH BYTES STATUS [NOTE]\n"
    "    BYTES    size of the answer, without the head\n"
    "    STATUS   of HTTP; 0 where no answer was given\n"
    "    NOTE     the rest of the line: the tab-separated fields of a step report, name and size of an uploaded file\n"
    "On the game's port METHOD is CONNECT, MESSAGE or CLOSE, and PATH the address or the name of the message.\n";

// Mode "w" empties a log left by an earlier run.
RequestLog::RequestLog(const std::string& fileName) : file(fileName.empty() ? stderr : std::fopen(fileName.c_str(), "w")) {
    if (!file) throw std::runtime_error("can't write the log " + fileName);
}

RequestLog::~RequestLog() {
    // Standard error belongs to the process and must stay open for others.
    if (file != stderr) std::fclose(file);
}

void RequestLog::Write(int port, std::string_view method, std::string_view path, std::uint64_t bytesSent, int status,
                       std::string_view note) {
    std::string line =
        engine::Format("{0:0.000} {1} {2} {3} {4} {5}", engine::Clock::Seconds(), port, method, path, bytesSent, status);
    // Without a note the line ends after the status, with no trailing space.
    if (!note.empty()) (line += ' ') += note;
    // Names and reports come from outside and may have line breaks.
    for (char& c : line)
        if (c == '\n' || c == '\r') c = '|';
    // Added after the loop, which would otherwise turn it into '|' too and run all entries
    // together.
    line += '\n';
    std::fwrite(line.data(), 1, line.size(), file);
    std::fflush(file);
}

}    // namespace server
