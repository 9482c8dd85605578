#pragma once

#include <functional>

#include "engine/app/Options.h"
#include "engine/input/InputScript.h"

namespace engine {

/// The program around the scene: it opens the picture, runs the frame loop and closes everything again.
///     Application application(options, {.title = "Game", .width = 1280, .height = 720});
///     if (!application.IsOpen()) return 1;
///     return application.Run([] { BuildFirstScene(); });
class Application {
public:
    struct Look {
        std::string title;                 // of the window, unless the game has one
        int width = 1280, height = 720;    // when the command line names no size
        /// Whether a server is talked to besides web requests: frames then take no less than their time.
        std::function<bool()> isOnline;
        bool isSilent = false;    // draws without a GPU and makes no pictures: for tests
    };

    Application(const Options& options, const Look& look);
    Application(const Application&) = delete;
    ~Application();

    /// False when there is no way to draw; the log has said why.
    bool IsOpen() const { return isOpen; }

    /// Calls `start`, then frame after frame until somebody quits. Returns the exit code.
    int Run(const std::function<void()>& start);

    /// Ends the loop after this frame.
    static void Quit(int exitCode = 0);

    /// One frame, in the order of time. For tests that count frames themselves.
    void RunFrame();
    /// Hears which part of a frame comes next: see `RunFrame`. For measurements.
    static inline void (*partListener)(const char* part) = nullptr;

private:
    bool IsOnline() const;

    Options options;
    Look look;
    std::optional<InputScript> player;
    bool isOpen = false;
};

/// Describes all classes of the engine.
void DescribeEngine();

}    // namespace engine
