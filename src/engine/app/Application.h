#pragma once

#include <functional>

#include "engine/app/Options.h"
#include "engine/input/InputScript.h"

namespace engine {

/// The program around the scene: opens graphics and sound, runs the frame loop and closes everything again.
///     Application application(options, {.title = "Game", .width = 1280, .height = 720});
///     if (!application.IsOpen()) return 1;
///     return application.Run([] { BuildFirstScene(); });
class Application {
public:
    struct Look {
        std::string title;                 // of the window, unless the game's package has one
        int width = 1280, height = 720;    // when the command line names no size
        /// Whether a server is connected, besides web requests. Frames with a fixed step then take that long in real time.
        std::function<bool()> isOnline;
        bool isSilent = false;    // draws without a GPU and makes no pictures: for tests
    };

    Application(const Options& options, const Look& look);
    Application(const Application&) = delete;
    ~Application();

    /// False when the start has failed; the log says why.
    bool IsOpen() const { return isOpen; }

    /// Calls `start`, then runs frames until `Quit` is called or the input ends. Returns the exit code.
    int Run(const std::function<void()>& start);

    /// Ends the loop after this frame.
    static void Quit(int exitCode = 0);

    /// Runs one frame. For tests that count frames themselves.
    void RunFrame();
    /// Called with the name of each part of a frame when it begins, for measurements. See `RunFrame`.
    static inline void (*onFramePart)(const char* part) = nullptr;

private:
    bool IsOnline() const;

    Options options;
    Look look;
    std::optional<InputScript> inputScript;
    bool isOpen = false;
};

/// Describes all classes of the engine.
void DescribeEngine();

}    // namespace engine
