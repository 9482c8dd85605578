#include "engine/bridge/CrashReports.h"

#include <execinfo.h>
#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <ctime>

#include "engine/base/Log.h"

namespace engine {
namespace {

constexpr std::string_view ownPrefix = "[CrashReports]";

/// A text that a signal handler can write without allocating memory, which is not safe in a crashed program.
template <std::size_t Size>
struct FixedText {
    char bytes[Size] = {};
    std::size_t length = 0;

    void Set(std::string_view text) {
        length = std::min(text.size(), Size - 1);
        std::memcpy(bytes, text.data(), length);
        bytes[length] = '\0';
    }
    void WriteTo(int file) const {
        if (::write(file, bytes, length) < 0) return;
    }
};

struct CrashState {
    std::string applicationId, channel, version, userId;
    int sceneId = 0;
    bool isStarted = false;
    std::function<void()> listener;

    FixedText<1024> path, facts;
    FixedText<512> messages[32];    // a ring buffer
    std::size_t nextMessage = 0;
};

CrashState& Crash() {
    static CrashState* const state = new CrashState;
    return *state;
}

constexpr int caughtSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
struct sigaction earlierActions[std::size(caughtSignals)];

void UpdateFacts() {
    const CrashState& crash = Crash();
    Crash().facts.Set(Format("application: {0}\nchannel: {1}\nversion: {2}\nuser: {3}\nscene: {4}\n", crash.applicationId,
                             crash.channel, crash.version, crash.userId, crash.sceneId));
}

void WriteCrash(int signal) {
    const CrashState& crash = Crash();
    const int file = ::open(crash.path.bytes, O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
    if (file < 0) return;
    FixedText<64> cause;
    std::strcpy(cause.bytes, "signal: ");
    std::strncat(cause.bytes, sigabbrev_np(signal) ? sigabbrev_np(signal) : "?", 16);
    std::strcat(cause.bytes, "\n");
    cause.length = std::strlen(cause.bytes);
    cause.WriteTo(file);
    crash.facts.WriteTo(file);
    for (std::size_t i = 0; i < std::size(crash.messages); ++i)
        crash.messages[(crash.nextMessage + i) % std::size(crash.messages)].WriteTo(file);
    void* stack[64];
    ::backtrace_symbols_fd(stack, ::backtrace(stack, std::size(stack)), file);
    ::close(file);
}

void OnSignal(int signal, siginfo_t* info, void*) {
    // Restore the earlier handlers, so that they get the signal next. A fault happens again as soon as we return; a signal that
    // was sent must be raised again.
    for (std::size_t i = 0; i < std::size(caughtSignals); ++i) ::sigaction(caughtSignals[i], &earlierActions[i], nullptr);
    WriteCrash(signal);
    if (info->si_code <= 0) ::raise(signal);
}

void AddMessage(std::string_view text) {
    CrashState& crash = Crash();
    crash.messages[crash.nextMessage].Set(std::string("log: ").append(text.substr(0, 500)) + "\n");
    crash.nextMessage = (crash.nextMessage + 1) % std::size(crash.messages);
}

void OnMessage(std::string_view text, std::string_view, LogType) {
    if (text.starts_with(ownPrefix)) return;
    AddMessage(text);
    if (Crash().listener) Crash().listener();
}

void OnUncaughtException() {
    try {
        if (std::current_exception()) std::rethrow_exception(std::current_exception());
    } catch (const std::exception& exception) {
        AddMessage(std::string("uncaught exception: ") + exception.what());
    } catch (...) {
        AddMessage("uncaught exception");
    }
    std::abort();
}

}    // namespace

void CrashReports::Configure(const std::string& channel, const std::string& version, const std::string& userId) {
    CrashState& crash = Crash();
    crash.channel = channel;
    crash.version = version;
    crash.userId = userId;
    UpdateFacts();
}

void CrashReports::Start(const std::string& applicationId, const Path& folder) {
    CrashState& crash = Crash();
    crash.applicationId = applicationId;
    UpdateFacts();
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error) Log::Warning("{0} Cannot make the folder {1}", ownPrefix, folder.string());
    crash.path.Set((folder / Format("crash_{0}_{1}.txt", std::time(nullptr), ::getpid())).string());
    if (!crash.isStarted) Log::AddListener(OnMessage);
    crash.isStarted = true;
}

void CrashReports::CatchCrashes() {
    static bool isCatching = false;
    if (std::exchange(isCatching, true)) return;
    void* stack[1];
    ::backtrace(stack, 1);    // the first call loads a library, which a crashed program can't do

    // After a stack overflow, the normal stack has no room for the handler.
    static char handlerStack[64 * 1024];
    const stack_t ownStack{.ss_sp = handlerStack, .ss_flags = 0, .ss_size = sizeof(handlerStack)};
    ::sigaltstack(&ownStack, nullptr);
    std::set_terminate(OnUncaughtException);

    struct sigaction action {};
    action.sa_sigaction = OnSignal;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (std::size_t i = 0; i < std::size(caughtSignals); ++i) ::sigaction(caughtSignals[i], &action, &earlierActions[i]);
}

void CrashReports::SetUserId(const std::string& userId) {
    Crash().userId = userId;
    UpdateFacts();
}

void CrashReports::SetSceneId(int sceneId) {
    Crash().sceneId = sceneId;
    UpdateFacts();
}

void CrashReports::SetMessageListener(std::function<void()> listener) { Crash().listener = std::move(listener); }

}    // namespace engine
