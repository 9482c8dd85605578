#pragma once

namespace engine {

/// While an object of this class exists, text that libraries print to standard error on its thread is dropped. The sound
/// libraries print errors there that we log ourselves, or that don't matter. Other threads are not affected.
class QuietLibraries {
public:
    QuietLibraries();
    QuietLibraries(const QuietLibraries&) = delete;
    ~QuietLibraries();
};

}    // namespace engine
