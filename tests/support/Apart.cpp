#include "support/Apart.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>

std::string RunApart(const std::function<void(const Note&)>& work, int longestSeconds) {
    constexpr std::size_t noteSize = 1000;
    char* const lastNote =
        static_cast<char*>(::mmap(nullptr, noteSize, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    const auto folder = std::filesystem::temp_directory_path() / ("apart-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    const pid_t child = ::fork();
    if (child == 0) {
        std::filesystem::current_path(folder);    // whatever it writes goes with it
        if (!std::freopen("/dev/null", "w", stdout) || !std::freopen("log", "w", stderr)) ::_exit(3);
        ::alarm(static_cast<unsigned>(longestSeconds));
        try {
            work([&](const std::string& text) { std::snprintf(lastNote, noteSize, "%s", text.c_str()); });
        } catch (const std::exception& exception) {
            const std::size_t length = std::strlen(lastNote);
            std::snprintf(lastNote + length, noteSize - length, ": %s", exception.what());
            ::_exit(2);
        }
        ::_exit(0);
    }
    int status = 0;
    ::waitpid(child, &status, 0);
    std::string failure;
    if (status != 0) {
        std::ifstream file(folder / "log");
        const std::string log(std::istreambuf_iterator<char>(file), {});
        const std::size_t report = std::min({log.find("ERROR: "), log.find("runtime error"), log.size()});
        failure = std::string(lastNote) + " ended with " +
                  (WIFSIGNALED(status) ? ::strsignal(WTERMSIG(status)) : "exit code " + std::to_string(WEXITSTATUS(status))) +
                  "\n" + log.substr(report - std::min<std::size_t>(report, 200), 2000);
    }
    std::filesystem::remove_all(folder);
    ::munmap(lastNote, noteSize);
    return failure;
}
