#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Maths.h"

namespace engine {

/// Plays input from a text, one step a line, for whole runs without a player:
///     wait 2.5                        seconds of game time
///     tap 0.5 0.1                     a place: fractions of the screen from the bottom left
///     tap GameRoot/UILayer/Retry      waits until the button is there and can be hit
///     see GameRoot/UILayer/Bag        the same without a tap
///     drag 0.2 0.5 0.8 0.5 0.3        from, to, seconds
///     pinch 0.5 0.5 0.1 0.4 0.3       middle; how far apart two fingers are, at first and in the end; seconds
///     scroll 0.5 0.5 -3               place, notches of the wheel
///     use fingers                     for the taps and drags that follow; "use mouse" switches back
///     hold 2 0.2 0.3                  finger 2 touches a place or an object's path, and stays down during the next steps
///     move 2 0.2 0.5 0.4              moves it to a place or an object's path; the last number is in seconds
///     release 2
///     cancel 2                        the system cancels the touch, as for a phone call
///     type 你好                       into the field that has the focus
///     key Escape
/// Held fingers have numbers from 2 to 9; taps, drags and pinches use fingers 0 and 1, or the mouse. Empty lines and lines that
/// begin with "#" are skipped. Call `Update` once a frame, after `Input::BeginFrame`.
class InputScript {
public:
    /// Finds the point of the screen where an object can be hit; empty while it can't be hit. See `EventSystem::FindPlaceToTap`.
    using Finder = std::function<std::optional<Vector2>(const std::string& path)>;

    /// Throws when a line makes no sense, and says which.
    InputScript(std::string_view text, Finder finder);

    void Update();
    bool IsFinished() const { return next >= steps.size(); }
    /// Whether a step has waited so long that it will probably never succeed.
    bool IsStuck() const;
    /// The line that is being played or waited for, for the log of a run that hangs.
    std::string GetCurrentLine() const { return IsFinished() ? "" : steps[next].line; }

private:
    struct Step {
        std::string line, action, target;
        std::vector<float> numbers;
        int finger = 0;    // the held finger that the step is about; 0: none
    };
    /// Reads the finger's number and its target. False when the line makes no sense.
    static bool ReadFinger(Step& step);
    /// Whether the step is over. `seconds` is how long it has been running.
    bool Run(const Step& step, float seconds);
    bool RunFinger(const Step& step, float seconds);
    /// The step's target on the screen; empty while its object can't be hit.
    std::optional<Vector2> FindPlace(const Step& step) const;
    // With the mouse or with finger 0, depending on `usesFingers`.
    void Press(Vector2 place) const;
    void Release() const;

    std::vector<Step> steps;
    Finder finder;
    std::size_t next = 0;
    float startTime = -1;
    bool hasLoggedWait = false;
    bool usesFingers = false;
    std::optional<std::pair<Vector2, Vector2>> way;    // from and to, for the "move" step that is running
};

}    // namespace engine
