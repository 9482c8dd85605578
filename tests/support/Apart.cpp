#include "support/Apart.h"

#include <fcntl.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <list>
#include <optional>
#include <thread>

namespace {

/// Random texts may be used as host names, and must not cause real requests. `socketpair` still works.
void ForbidSockets() {
    sock_filter steps[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_socket, 0, 1),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | ENETDOWN), BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
    const sock_fprog filter{std::size(steps), steps};
    if (::prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0) ::prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter);
}

/// The child process that runs one piece of work.
class ApartProcess {
public:
    ApartProcess(const IsolatedWork& work, int longestStep) {
        static int count = 0;
        folder = std::filesystem::temp_directory_path() / ("apart-" + std::to_string(::getpid()) + "-" + std::to_string(++count));
        std::filesystem::create_directories(folder);
        lastNote = static_cast<char*>(::mmap(nullptr, noteSize, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
        std::fflush(nullptr);    // otherwise the child would print the buffered output again
        id = ::fork();
        if (id < 0) throw std::runtime_error("No process can be started");
        if (id == 0) ::_exit(Work(work, longestStep));
    }
    ApartProcess(const ApartProcess&) = delete;
    ~ApartProcess() {
        std::filesystem::remove_all(folder);
        ::munmap(lastNote, noteSize);
    }

    /// `nullopt` while the process runs. Afterwards a description of its failure, or an empty text if it has succeeded.
    std::optional<std::string> Look() {
        int status = 0;
        if (::waitpid(id, &status, WNOHANG) != 0) return status == 0 ? "" : Describe(status);
        // The address sanitizer reserves so much address space that the limits of the system (`setrlimit`) can't be used.
        long reservedPages = 0, heldPages = 0;
        std::ifstream("/proc/" + std::to_string(id) + "/statm") >> reservedPages >> heldPages;
        if (heldPages * ::getpagesize() > maxBytes) {
            isTooLarge = true;
            ::kill(id, SIGKILL);
        }
        return std::nullopt;
    }

private:
    static constexpr std::size_t noteSize = 2000;
    static constexpr long maxBytes = 2'000'000'000;
    static constexpr unsigned longestWait = 600;    // seconds; ends work that is blocked, as it uses no processor time

    int Work(const IsolatedWork& work, int longestStep) {
        std::filesystem::current_path(folder);    // so that files written by the work are removed at the end
        // Use the file descriptor, because the program may have replaced `stderr`.
        const int log = ::open("log", O_WRONLY | O_CREAT, 0600);
        if (!std::freopen("/dev/null", "w", stdout) || ::dup2(log, STDERR_FILENO) < 0) return 3;
        ForbidSockets();
        const Note note = [&](const std::string& text) {
            std::snprintf(lastNote, noteSize, "%s", text.c_str());
            const itimerval limit{.it_value = {.tv_sec = longestStep}};
            ::setitimer(ITIMER_PROF, &limit, nullptr);
            ::alarm(longestWait);
        };
        try {
            note("The beginning");
            work(note);
            return 0;
        } catch (const std::exception& exception) {
            const std::size_t length = std::strlen(lastNote);
            std::snprintf(lastNote + length, noteSize - length, ": %s", exception.what());
            return 2;
        }
    }

    std::string Describe(int status) const {
        std::string how = "exit code " + std::to_string(WEXITSTATUS(status));
        if (WIFSIGNALED(status)) how = ::strsignal(WTERMSIG(status));
        if (WIFSIGNALED(status) && (WTERMSIG(status) == SIGPROF || WTERMSIG(status) == SIGALRM)) how = "a hang";
        if (isTooLarge) how = "too much memory";
        std::ifstream file(folder / "log");
        const std::string log(std::istreambuf_iterator<char>(file), {});
        const std::size_t report = std::min({log.find("ERROR: "), log.find("runtime error"), log.size()});
        return std::string(lastNote) + " ended with " + how + "\n" +
               log.substr(report - std::min<std::size_t>(report, 200), 2000);
    }

    std::filesystem::path folder;
    char* lastNote;
    pid_t id;
    bool isTooLarge = false;
};

}    // namespace

std::vector<std::string> RunInProcesses(const std::vector<IsolatedWork>& works, int longestStep) {
    const std::size_t atOnce = std::clamp(std::thread::hardware_concurrency(), 1u, 8u);    // each may use 2 GB
    std::vector<std::string> failures;
    std::list<ApartProcess> running;
    for (auto next = works.begin(); next != works.end() || !running.empty();) {
        while (next != works.end() && running.size() < atOnce) running.emplace_back(*next++, longestStep);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        running.remove_if([&](ApartProcess& process) {
            const std::optional<std::string> failure = process.Look();
            if (failure && !failure->empty()) failures.push_back(*failure);
            return failure.has_value();
        });
    }
    return failures;
}
