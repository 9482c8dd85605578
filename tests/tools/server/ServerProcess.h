#pragma once

#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

/// Runs `build/server` for a test, on free ports, and ends it with the test.
///     ServerProcess server({"--refuse", "1"});
///     server.Write("server/packs/a", "content");        // what clients download
///     Download("http://127.0.0.1:" + std::to_string(server.port) + "/packs/a");
///     for (const auto& line : server.ReadLog()) ...
/// Serves an empty temporary folder, unless `served` names a folder written by the builder. Keeps players who are too slow to
/// ping, as clients are in some tests.
class ServerProcess {
public:
    struct Line {
        double seconds;
        int port;
        std::string method, path;
        std::size_t bytes;
        int status;
        std::string note;
    };

    explicit ServerProcess(std::vector<std::string> switches = {}, std::filesystem::path served = {}) {
        char pattern[] = "/tmp/server.XXXXXX";
        if (!::mkdtemp(pattern)) throw std::runtime_error("no temporary folder");
        temporary = pattern;
        folder = served.empty() ? temporary : served;
        std::vector<std::string> words = {BUILD_DIR "/server", folder, "--log", temporary / "log", "--game-timeout", "0"};
        words.insert(words.end(), switches.begin(), switches.end());
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);

        int ends[2];
        if (::pipe(ends) != 0) throw std::runtime_error("no pipe");
        process = ::fork();
        if (process == 0) {
            ::prctl(PR_SET_PDEATHSIG, SIGTERM);    // a crashed test leaves nothing behind
            ::dup2(ends[1], STDOUT_FILENO);
            ::close(ends[0]);
            ::close(ends[1]);
            ::execv(arguments[0], arguments.data());
            ::_exit(127);
        }
        ::close(ends[1]);
        std::FILE* output = ::fdopen(ends[0], "r");
        const int count = std::fscanf(output, "port %d second-port %d game-port %d", &port, &secondPort, &gamePort);
        std::fclose(output);
        if (count != 3) throw std::runtime_error("build/server did not start");
    }
    ServerProcess(const ServerProcess&) = delete;
    ~ServerProcess() {
        Stop();
        std::error_code ignored;
        std::filesystem::remove_all(temporary, ignored);
    }

    /// Sets how many files and connections the server may have open.
    void LimitFiles(rlim_t count) const {
        rlimit limit;
        ::prlimit(process, RLIMIT_NOFILE, nullptr, &limit);
        limit.rlim_cur = count;
        ::prlimit(process, RLIMIT_NOFILE, &limit, nullptr);
    }

    /// Returns the exit code.
    int Stop() {
        if (process <= 0) return exitCode;
        ::kill(process, SIGTERM);
        int status = 0;
        ::waitpid(process, &status, 0);
        process = 0;
        return exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    void Write(const std::string& name, const std::string& content) {
        std::filesystem::create_directories((folder / name).parent_path());
        std::ofstream(folder / name, std::ios::binary) << content;
    }

    /// All lines so far. A line is written after its answer, so the last one may appear a moment later.
    std::vector<Line> ReadLog() const {
        std::ifstream file(temporary / "log");
        std::vector<Line> lines;
        for (std::string text; std::getline(file, text);) {
            std::istringstream words(text);
            Line line;
            words >> line.seconds >> line.port >> line.method >> line.path >> line.bytes >> line.status;
            std::getline(words >> std::ws, line.note);
            lines.push_back(line);
        }
        return lines;
    }

    int port = 0, secondPort = 0, gamePort = 0;
    std::filesystem::path folder;

private:
    std::filesystem::path temporary;
    int process = 0, exitCode = -1;
};
