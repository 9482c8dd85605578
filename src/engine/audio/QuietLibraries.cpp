#include "engine/audio/QuietLibraries.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace engine {
namespace {

thread_local int quietCalls = 0;

ssize_t WriteUnlessQuiet(void*, const char* text, std::size_t size) {
    if (quietCalls > 0) return static_cast<ssize_t>(size);
    return std::max<ssize_t>(0, ::write(STDERR_FILENO, text, size));    // 0 is a failure here
}

// From now on all that goes through the C library's `stderr` asks who writes. Redirecting the file descriptor instead would
// swallow the lines of other threads.
bool WatchStandardError() {
    std::FILE* const watched =
        ::fopencookie(nullptr, "w", {.read = nullptr, .write = &WriteUnlessQuiet, .seek = nullptr, .close = nullptr});
    if (!watched) return false;
    std::setvbuf(watched, nullptr, _IONBF, 0);
    stderr = watched;
    return true;
}

// OpenAL has its own way to `stderr`, and a switch for it. Who looks for a fault there sets it by hand. It is set before `main`:
// a change of the environment ends the program when another thread reads it at that moment, as each web request does.
[[maybe_unused]] const int openALIsSilent = ::setenv("ALSOFT_LOGLEVEL", "0", 0);

}    // namespace

QuietLibraries::QuietLibraries() {
    [[maybe_unused]] static const bool isWatched = WatchStandardError();
    ++quietCalls;
}

QuietLibraries::~QuietLibraries() { --quietCalls; }

}    // namespace engine
