#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/input/KeyCode.h"
#include "engine/input/Touch.h"

union SDL_Event;

namespace engine {

/// Start here. Mouse, fingers and keys as they are in this frame. The frame loop says:
///     Input::BeginFrame();
///     while (SDL_PollEvent(&event)) Input::Handle(event);
/// Everything else asks, in any frame call:
///     if (Input::IsKeyReleased(KeyCode::Escape)) ...
///     for (const Touch& touch : Input::GetTouches()) ...
/// A press and its release in one frame reach the program in two: a quick tap is not lost in a slow frame.
/// Tests and `InputScript` call the functions below instead of `Handle`.
class Input {
public:
    static void BeginFrame();
    static void Handle(const SDL_Event& event);

    /// A mouse that holds its left button down is the last of them.
    static const std::vector<Touch>& GetTouches();

    static Vector2 GetMousePosition();
    static Vector2 GetMouseScroll();    // in this frame, in notches; up is positive
    // Buttons: 0 left, 1 right, 2 middle.
    static bool IsMouseButtonDown(int button);
    static bool IsMouseButtonPressed(int button);     // in this frame
    static bool IsMouseButtonReleased(int button);    // in this frame

    static bool IsKeyDown(KeyCode key);
    static bool IsKeyPressed(KeyCode key);     // in this frame; again and again while it is held
    static bool IsKeyReleased(KeyCode key);    // in this frame
    static const std::set<KeyCode>& GetReleasedKeys();
    /// What was typed in this frame, keys and text in order: an empty text means the key.
    struct Typed {
        KeyCode key = KeyCode::None;
        std::string text;
    };
    static const std::vector<Typed>& GetTyped();

    /// Asks the system for text, with a keyboard on the screen or the window of an input method near the place, which is in
    /// pixels of the screen. Until then keys are keys alone, so that an input method leaves them to the game.
    static void StartTextInput(const Rectangle& place);
    static void StopTextInput();
    /// Where the system was told that text is typed: in its window, from the top left. Nothing while none is.
    static const std::optional<Rectangle>& GetTextInputPlace();

    // What happens, from whatever source.
    static void MoveMouse(Vector2 position);
    static void PressMouse(int button);
    static void ReleaseMouse(int button);
    static void Scroll(Vector2 notches);
    static void BeginTouch(int finger, Vector2 position);
    static void MoveTouch(int finger, Vector2 position);
    static void EndTouch(int finger, bool isCanceled = false);
    static void PressKey(KeyCode key);
    static void ReleaseKey(KeyCode key);
    static void TypeText(const std::string& text);
    /// Nothing is down any more, and nothing waits.
    static void Reset();
};

/// Describes the classes of this folder.
void DescribeInput();

}    // namespace engine
