#pragma once

#include <optional>
#include <string>

#include "engine/base/Files.h"

namespace engine {

/// The options of the command line.
struct Options {
    bool isHelp = false;          // --help: only lists the options
    bool isHeadless = false;      // --headless: no window; also the default when there is no display
    int frames = 0;               // --frames N: quits after N frames; 0: when the window is closed, or the input ends
    double step = 0;              // --step S: every frame takes S seconds of game time
    int width = 0, height = 0;    // --size WxH; 0: the application's default
    Path screenshot;              // --screenshot FILE: the last frame as PNG
    Path trace;                   // --trace FILE: what is drawn as text, one step a line
    Path sound;                   // --sound FILE: what is heard, as WAV
    Path data;                    // --data DIR: the folder for saved files
    Path setting;                 // --setting FILE
    Path input;                   // --input FILE: plays this input, then quits; see `InputScript`

    /// Empty when an argument is wrong; `error` then says in one line what is wrong.
    static std::optional<Options> Parse(int count, const char* const* words, std::string& error);
    /// The help text, with one line for each option.
    static const char* Usage();
};

}    // namespace engine
