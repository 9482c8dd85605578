#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Maths.h"

namespace engine {

/// Plays input from a text, one step a line, for whole runs without a player:
///     wait 2.5                        seconds of game time
///     tap 0.5 0.1                     parts of the screen from the bottom left
///     tap GameRoot/UILayer/Retry      waits until the button is there and can be hit
///     see GameRoot/UILayer/Bag        the same without a tap
///     drag 0.2 0.5 0.8 0.5 0.3        from, to, seconds
///     pinch 0.5 0.5 0.1 0.4 0.3       middle; how far apart two fingers are, at first and in the end; seconds
///     scroll 0.5 0.5 -3               place, notches of the wheel
///     use fingers                     for taps and drags from here on; "use mouse" goes back
///     hold 2 0.2 0.3                  finger 2 comes down, on a place or a path, and stays while other steps go on
///     move 2 0.2 0.5 0.4              leads it to a place or a path, in so many seconds
///     release 2
///     cancel 2                        the system takes it away, as for a call
///     type 你好                       into the field that has the focus
///     key Escape
/// Fingers that are held have numbers from 2 to 9: taps, drags and pinches are of 0 and 1, or the mouse.
/// Empty lines and those that begin with "#" are skipped. Call `Update` once a frame, behind `Input::BeginFrame`.
class InputScript {
public:
    /// Finds the point of the screen where an object can be hit; nothing while it can't. The UI toolkit offers one.
    using Finder = std::function<std::optional<Vector2>(const std::string& path)>;

    /// Throws when a line makes no sense, and says which.
    InputScript(std::string_view text, Finder finder);

    void Update();
    bool IsFinished() const { return next >= steps.size(); }
    /// Whether it has waited for something longer than any player would.
    bool IsStuck() const;
    /// The line that it is waiting at, for the log of a run that hangs.
    std::string GetCurrentLine() const { return IsFinished() ? "" : steps[next].line; }

private:
    struct Step {
        std::string line, action, target;
        std::vector<float> numbers;
        int finger = 0;    // one that is held
    };
    /// Whether the line makes sense.
    static bool ReadFinger(Step& step);
    /// Whether the step is over. `seconds` is how long it has been running.
    bool Run(const Step& step, float seconds);
    bool RunFinger(const Step& step, float seconds);
    /// Where a step leads; nothing while its object can't be hit.
    std::optional<Vector2> FindPlace(const Step& step) const;
    // Of the mouse, or of a finger.
    void Press(Vector2 place) const;
    void Release() const;

    std::vector<Step> steps;
    Finder finder;
    std::size_t next = 0;
    float startTime = -1;
    bool hasTold = false;
    bool usesFingers = false;
    std::optional<std::pair<Vector2, Vector2>> way;    // of the finger that moves right now
};

}    // namespace engine
