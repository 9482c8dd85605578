#pragma once

namespace engine {

/// While one lives, nothing that a library prints on standard error from this thread is seen. The sound libraries report there
/// what we tell in a line of our own, or what does not matter. Other threads are heard as ever.
class QuietLibraries {
public:
    QuietLibraries();
    QuietLibraries(const QuietLibraries&) = delete;
    ~QuietLibraries();
};

}    // namespace engine
