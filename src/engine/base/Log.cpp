/*
 * Prints log messages and passes them to listeners. `Write` filters a message, prints it under the
 * mutex and then, on the main thread, delivers it at once; other threads leave it in `waiting`
 * until `DeliverWaiting` is called. Listeners run after the mutex is released, as one that logs
 * would otherwise lock it twice. The list of listeners has no lock, so it belongs to the main
 * thread.
 */
#include "engine/base/Log.h"

#include <atomic>
#include <cstdio>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/base/WithoutPasswords.h"

namespace engine {
namespace {

struct Waiting {
    LogType type;
    std::string text, trace;
};

struct LogState {
    std::atomic<bool> isEnabled = true;
    std::atomic<bool> isErrorsOnly = false;
    // Shared, so that a listener that removes itself stays alive until its call returns.
    std::vector<std::pair<int, std::shared_ptr<Log::Listener>>> listeners;
    int lastListener = 0;
    std::mutex mutex;    // guards `waiting`, and keeps lines from mixing
    std::vector<Waiting> waiting;
};

LogState& State() {
    // Never destroyed, so that destructors of other statics can still log.
    static LogState* const state = new LogState;
    return *state;
}

// Indexed by `LogType`, so the order must match the enum; "info" stands for `LogType::Log`.
constexpr const char* names[] = {"error", "assert", "warning", "info", "exception"};

void Print(LogType type, std::string_view text, std::string_view trace) {
    std::string line = Format("{0:0.000} {1}: {2}", Clock::Seconds(), names[static_cast<int>(type)], text);
    if (!trace.empty()) (line += " | ") += trace;
    // Keeps a message with line breaks on one line: "a\nb" is printed as "a|b".
    for (char& c : line)
        if (c == '\n' || c == '\r') c = '|';
    line += '\n';
    std::fwrite(line.data(), 1, line.size(), stderr);
}

void Deliver(LogType type, std::string_view text, std::string_view trace) {
    // A listener removed during the loop still gets this message, and one added gets only later
    // ones.
    const auto listeners = State().listeners;    // a copy, as listeners may add and remove listeners
    for (const auto& [id, listener] : listeners) (*listener)(text, trace, type);
}

}    // namespace

void Log::Write(LogType type, std::string_view message, std::string_view trace) {
    LogState& state = State();
    // The filter lets errors, failed assertions and exceptions pass.
    if (!state.isEnabled || (state.isErrorsOnly && (type == LogType::Log || type == LogType::Warning))) return;
    const std::string text = WithoutPasswords(message);
    {
        std::lock_guard lock(state.mutex);
        Print(type, text, trace);
        if (!MainThread::IsCurrent()) {
            // Stored as strings, as the views may be invalid once the caller continues.
            state.waiting.push_back({type, text, std::string(trace)});
            return;
        }
    }
    Deliver(type, text, trace);
}

void Log::Exception(std::string_view place, const std::exception& exception) {
    Write(LogType::Exception, Format("{0}: {1}", place, exception.what()));
}

void Log::Assert(bool isTrue, std::string_view text) {
    if (!isTrue) Write(LogType::Assert, text);
}

void Log::SetEnabled(bool isEnabled) { State().isEnabled = isEnabled; }
bool Log::IsEnabled() { return State().isEnabled; }
void Log::SetErrorsOnly(bool isErrorsOnly) { State().isErrorsOnly = isErrorsOnly; }

// Ids count up from 1 and are not reused, so an old id can't remove a newer listener.
int Log::AddListener(Listener listener) {
    State().listeners.emplace_back(++State().lastListener, std::make_shared<Listener>(std::move(listener)));
    return State().lastListener;
}

void Log::RemoveListener(int listener) {
    std::erase_if(State().listeners, [&](const auto& entry) { return entry.first == listener; });
}

void Log::DeliverWaiting() {
    std::vector<Waiting> waiting;
    {
        std::lock_guard lock(State().mutex);
        // Taken out in one step, so that other threads can go on logging during delivery; their
        // new messages wait for the next call.
        waiting.swap(State().waiting);
    }
    for (const Waiting& message : waiting) Deliver(message.type, message.text, message.trace);
}

}    // namespace engine
