#pragma once

#include <optional>
#include <string>

#include "engine/base/Files.h"

namespace engine {

/// What the command line says.
struct Options {
    bool isHelp = false;          // --help: only lists the options
    bool isHeadless = false;      // --headless: no window; also without it when there is no display
    int frames = 0;               // --frames N: ends after so many; 0 goes on until the window is closed, or the input is over
    double step = 0;              // --step S: every frame takes S seconds of game time
    int width = 0, height = 0;    // --size WxH; 0: what the application likes
    Path screenshot;              // --screenshot FILE: the last frame as PNG
    Path trace;                   // --trace FILE: what was drawn, a line a step
    Path sound;                   // --sound FILE: what is heard, as WAV
    Path data;                    // --data DIR: where files are kept
    Path setting;                 // --setting FILE
    Path input;                   // --input FILE: plays for a player who is not there, and ends with it; see `InputScript`

    /// Nothing when the words are wrong; `error` then says in one line what is.
    static std::optional<Options> Parse(int count, const char* const* words, std::string& error);
    /// All of them, a line each.
    static const char* Usage();
};

}    // namespace engine
