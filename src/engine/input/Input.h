#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/input/KeyCode.h"
#include "engine/input/Touch.h"

union SDL_Event;

namespace engine {

/// Start here. The state of the mouse, the fingers and the keys in this frame. The frame loop calls:
///     Input::BeginFrame();
///     while (SDL_PollEvent(&event)) Input::Handle(event);
/// All other code reads the state at any time in the frame:
///     if (Input::IsKeyReleased(KeyCode::Escape)) ...
///     for (const Touch& touch : Input::GetTouches()) ...
/// When a finger or a mouse button is pressed and released within one frame, the release is shown in the next one, so that a slow
/// frame doesn't lose a quick tap. Tests and `InputScript` call the functions from `MoveMouse` on instead of `Handle`.
class Input {
public:
    static void BeginFrame();
    static void Handle(const SDL_Event& event);

    /// The oldest first. A mouse whose left button is down counts as a touch, too.
    static const std::vector<Touch>& GetTouches();

    static Vector2 GetMousePosition();
    static Vector2 GetMouseScroll();    // in this frame, in notches; up is positive
    // Buttons: 0 left, 1 right, 2 middle.
    static bool IsMouseButtonDown(int button);
    static bool IsMouseButtonPressed(int button);     // in this frame
    static bool IsMouseButtonReleased(int button);    // in this frame
    static bool IsMouseButtonCanceled(int button);    // released in this frame because the window has lost the focus

    static bool IsKeyDown(KeyCode key);
    static bool IsKeyPressed(KeyCode key);     // in this frame; a held key doesn't count again
    static bool IsKeyReleased(KeyCode key);    // in this frame
    static const std::set<KeyCode>& GetReleasedKeys();
    /// A key or a text that was typed in this frame, in order. An entry with an empty text stands for its key.
    struct Typed {
        KeyCode key = KeyCode::None;
        std::string text;
        bool hasControl = false;    // Ctrl was down; in a slow frame, it may be up again by now
    };
    static const std::vector<Typed>& GetTyped();

    /// Starts text input. The system shows an on-screen keyboard, or the window of an input method near `place`, which is in
    /// screen pixels. Without text input there are only key presses, so that an input method doesn't take keys away from the
    /// game.
    static void StartTextInput(const Rectangle& place);
    static void StopTextInput();
    /// The place given to `StartTextInput`, but in window coordinates from the top left. Empty while there is no text input.
    static const std::optional<Rectangle>& GetTextInputPlace();

    // Report events, from the system or from a test.
    static void MoveMouse(Vector2 position);
    static void PressMouse(int button);
    static void ReleaseMouse(int button, bool isCanceled = false);
    static void Scroll(Vector2 notches);
    static void BeginTouch(int finger, Vector2 position);
    static void MoveTouch(int finger, Vector2 position);
    static void EndTouch(int finger, bool isCanceled = false);
    static void PressKey(KeyCode key);
    static void ReleaseKey(KeyCode key);
    static void TypeText(const std::string& text);
    /// Forgets all pressed keys and buttons, all touches and all waiting events.
    static void Reset();
};

/// Describes the classes of this folder.
void DescribeInput();

}    // namespace engine
