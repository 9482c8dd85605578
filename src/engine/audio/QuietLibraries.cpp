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
    return std::max<ssize_t>(0, ::write(STDERR_FILENO, text, size));    // here, 0 reports an error
}

// Replaces the C library's `stderr` by one that drops the output of quiet threads. Redirecting the file descriptor instead would
// also swallow the lines of other threads.
bool WatchStandardError() {
    std::FILE* const watched =
        ::fopencookie(nullptr, "w", {.read = nullptr, .write = &WriteUnlessQuiet, .seek = nullptr, .close = nullptr});
    if (!watched) return false;
    std::setvbuf(watched, nullptr, _IONBF, 0);
    stderr = watched;
    return true;
}

// OpenAL does not write through this `stderr`, but has a log level. To debug it, set the variable by hand: this does not override
// it. It is set before `main`, because changing the environment can crash another thread that reads it, as each web request does.
[[maybe_unused]] const int openALIsSilent = ::setenv("ALSOFT_LOGLEVEL", "0", 0);

}    // namespace

QuietLibraries::QuietLibraries() {
    [[maybe_unused]] static const bool isWatched = WatchStandardError();
    ++quietCalls;
}

QuietLibraries::~QuietLibraries() { --quietCalls; }

}    // namespace engine
