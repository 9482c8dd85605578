/*
 * Turns system events into one state of mouse, fingers and keys that other code reads during the
 * frame. `Handle` translates SDL events into calls such as `PressMouse` or `BeginTouch`, which
 * change the single global `input`; the getters read from it. `BeginFrame` has to run before the
 * frame's events: it drops what belonged to the last frame and then replays the events that were
 * held back. The left mouse button also makes a touch, with the number 0, so mouse and fingers
 * share the touch functions.
 */
#include "engine/input/Input.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <functional>

#include "engine/base/Clock.h"
#include "engine/base/ItemAt.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Screen.h"
#include "engine/input/TouchGestures.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

constexpr int mouseFinger = 0;
constexpr float tapSeconds = 0.3f;    // between the taps of a double tap, at most
constexpr float tapPixels = 40;

// `isDown` lasts until the release, the next two flags for one frame. `wasCanceled` describes the
// latest release and isn't cleared by `BeginFrame`, so it counts only together with `wasReleased`.
struct ButtonState {
    bool isDown = false, wasPressed = false, wasReleased = false, wasCanceled = false;
};

struct InputState {
    std::vector<Touch> touches;
    std::vector<std::pair<SDL_FingerID, int>> fingers;    // the system's id of each finger, and our number
    Vector2 mouse{0.0f}, scroll{0.0f};
    std::array<ButtonState, 3> buttons;
    std::set<KeyCode> keysDown, keysPressed, keysReleased;
    std::vector<Input::Typed> typed;
    std::optional<Rectangle> textPlace;
    std::vector<std::function<void()>> waiting;       // ends of touches that began in this frame; handled in the next frame
    std::vector<std::function<void()>> mouseQueue;    // mouse events after a press or release; handled in the next frame
    Vector2 lastTap{0.0f};
    // Even at time 0 the gap is 0 - (-1) = 1 second, more than `tapSeconds`, so the first touch
    // counts as tap 1.
    float lastTapTime = -1;
    int tapCount = 0;
};

InputState input;

// Skips touches that are over, since they stay in the list until the next frame and a new touch
// with the same number may already follow them. The pointer is valid only until the list changes.
Touch* FindTouch(int finger) {
    for (Touch& touch : input.touches)
        if (touch.fingerId == finger && !touch.IsOver()) return &touch;
    return nullptr;
}

/// The touch that stands for the left mouse button. A real finger may have the same number.
const Touch* FindMouseTouch() {
    const Touch* touch = FindTouch(mouseFinger);
    return touch && touch->isMouse ? touch : nullptr;
}

// Null for any other number, such as the -1 of `ToButton`, so that callers ignore such buttons.
ButtonState* FindButton(int button) {
    return button >= 0 && button < static_cast<int>(input.buttons.size()) ? &input.buttons[button] : nullptr;
}

/// Each frame has at most one press or release of a mouse button, at the place where it happened. Later mouse events wait for the
/// next frame.
bool MustMouseWait() {
    return std::any_of(input.buttons.begin(), input.buttons.end(),
                       [](const ButtonState& button) { return button.wasPressed || button.wasReleased; });
}

// Window positions are in points from the top left, screen positions in pixels from the bottom left.
Vector2 ToScreen(Vector2 partOfWindow) {
    // On a screen of 800 by 600 pixels, the fractions (0.25, 0.25) become (200, 450).
    return {partOfWindow.x * static_cast<float>(Screen::GetWidth()),
            (1 - partOfWindow.y) * static_cast<float>(Screen::GetHeight())};
}
// In points, which can be fewer than the pixels on a dense display. At least 1, because positions
// are divided by it.
Vector2 GetWindowSize() {
    int width = Screen::GetWidth(), height = Screen::GetHeight();
    if (SDL_Window* window = Graphics::GetWindow()) SDL_GetWindowSize(window, &width, &height);
    return {std::max(width, 1), std::max(height, 1)};
}
Vector2 ToScreen(int x, int y) { return ToScreen(Vector2(x, y) / GetWindowSize()); }

int ToButton(int sdlButton) {
    return sdlButton == SDL_BUTTON_LEFT ? 0 : sdlButton == SDL_BUTTON_RIGHT ? 1 : sdlButton == SDL_BUTTON_MIDDLE ? 2 : -1;
}

// Goes from exact to approximate: characters, function keys, the table, and last the place on the
// keyboard. For `None`, `PressKey` and `ReleaseKey` do nothing.
KeyCode ToKey(const SDL_Keysym& pressed) {
    static const std::pair<SDL_Keycode, KeyCode> others[] = {
        {SDLK_UP, KeyCode::UpArrow},        {SDLK_DOWN, KeyCode::DownArrow},   {SDLK_RIGHT, KeyCode::RightArrow},
        {SDLK_LEFT, KeyCode::LeftArrow},    {SDLK_INSERT, KeyCode::Insert},    {SDLK_HOME, KeyCode::Home},
        {SDLK_END, KeyCode::End},           {SDLK_PAGEUP, KeyCode::PageUp},    {SDLK_PAGEDOWN, KeyCode::PageDown},
        {SDLK_RSHIFT, KeyCode::RightShift}, {SDLK_LSHIFT, KeyCode::LeftShift}, {SDLK_RCTRL, KeyCode::RightControl},
        {SDLK_LCTRL, KeyCode::LeftControl}, {SDLK_RALT, KeyCode::RightAlt},    {SDLK_LALT, KeyCode::LeftAlt},
        {SDLK_KP_ENTER, KeyCode::Return},   {SDLK_AC_BACK, KeyCode::Escape},    // the back key of a phone
    };
    const SDL_Keycode key = pressed.sym;
    // SDL uses the character itself as the code of such a key. The cast relies on `KeyCode` having
    // the same numbers.
    if (key > 0 && key < 128) return static_cast<KeyCode>(key);
    if (key >= SDLK_F1 && key <= SDLK_F12)
        return static_cast<KeyCode>(static_cast<int>(KeyCode::F1) + static_cast<int>(key - SDLK_F1));
    for (const auto& [from, to] : others)
        if (from == key) return to;
    // A letter that isn't Latin counts as the Latin one in its place, so that shortcuts work on all keyboards.
    if (pressed.scancode >= SDL_SCANCODE_A && pressed.scancode <= SDL_SCANCODE_Z)
        return static_cast<KeyCode>('a' + pressed.scancode - SDL_SCANCODE_A);
    return KeyCode::None;
}

/// False with Alt: some systems report the AltGr key as both, and it types letters such as "@".
bool IsControlDown() {
    const auto isDown = Input::IsKeyDown;
    return (isDown(KeyCode::LeftControl) || isDown(KeyCode::RightControl)) && !isDown(KeyCode::LeftAlt) &&
           !isDown(KeyCode::RightAlt);
}

bool IsLetterDown() {
    // The set is sorted, so the first held key from A on decides: if it's past Z, no letter is
    // down.
    const auto letter = input.keysDown.lower_bound(KeyCode::A);
    return letter != input.keysDown.end() && *letter <= KeyCode::Z;
}

// Gives the lowest free number: with 0 and 2 in use, a new finger gets 1. An unknown id that isn't
// new gives -1, for which `MoveTouch` and `EndTouch` find no touch.
int ToFinger(SDL_FingerID id, bool isNew) {
    const auto known =
        std::find_if(input.fingers.begin(), input.fingers.end(), [&](const auto& each) { return each.first == id; });
    if (known != input.fingers.end()) return known->second;
    if (!isNew) return -1;
    int free = 0;
    while (std::any_of(input.fingers.begin(), input.fingers.end(), [&](const auto& each) { return each.second == free; })) ++free;
    input.fingers.emplace_back(id, free);
    return free;
}

}    // namespace

void Input::BeginFrame() {
    // Touches that are over have been visible for a frame. They go before the waiting ends run, so
    // that those are visible for a frame as well.
    std::erase_if(input.touches, [](const Touch& touch) { return touch.IsOver(); });
    for (Touch& touch : input.touches) {
        // Replaces `Began` before the waiting ends run; otherwise `EndTouch` would put them back
        // into the queue.
        touch.phase = TouchPhase::Stationary;
        touch.deltaPosition = {0, 0};
        touch.deltaTime = Clock::UnscaledFrameTime();
    }
    for (ButtonState& button : input.buttons) button.wasPressed = button.wasReleased = false;
    input.scroll = {0, 0};
    input.keysPressed.clear();
    input.keysReleased.clear();
    input.typed.clear();
    // Both queues are emptied before their entries run, because an entry may add to the same queue
    // again.
    for (const auto& end : std::exchange(input.waiting, {})) end();
    // After a press or release, the remaining steps queue themselves again in the same order.
    // Press, release and press within one frame thus spread over three frames.
    for (const auto& step : std::exchange(input.mouseQueue, {})) step();
}

void Input::Handle(const SDL_Event& event) {
    switch (event.type) {
        case SDL_MOUSEMOTION:
            // SDL also makes mouse events out of touches. They are skipped here and below, because
            // the finger events already report them.
            if (event.motion.which != SDL_TOUCH_MOUSEID) MoveMouse(ToScreen(event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.which == SDL_TOUCH_MOUSEID) break;
            MoveMouse(ToScreen(event.button.x, event.button.y));
            event.type == SDL_MOUSEBUTTONDOWN ? PressMouse(ToButton(event.button.button))
                                              : ReleaseMouse(ToButton(event.button.button));
            break;
        case SDL_MOUSEWHEEL:
            Scroll({event.wheel.preciseX, event.wheel.preciseY});
            break;
        case SDL_FINGERDOWN:
            BeginTouch(ToFinger(event.tfinger.fingerId, true), ToScreen({event.tfinger.x, event.tfinger.y}));
            break;
        case SDL_FINGERMOTION:
            MoveTouch(ToFinger(event.tfinger.fingerId, false), ToScreen({event.tfinger.x, event.tfinger.y}));
            break;
        case SDL_FINGERUP:
            // The number has to be looked up before the id is erased, which frees it for another
            // finger.
            EndTouch(ToFinger(event.tfinger.fingerId, false));
            std::erase_if(input.fingers, [&](const auto& each) { return each.first == event.tfinger.fingerId; });
            break;
        case SDL_KEYDOWN:
            PressKey(ToKey(event.key.keysym));
            break;
        case SDL_KEYUP:
            ReleaseKey(ToKey(event.key.keysym));
            break;
        case SDL_TEXTINPUT:
            // Ctrl with a letter also sends the letter if that isn't Latin.
            if (!IsControlDown() || !IsLetterDown()) TypeText(event.text.text);
            break;
        case SDL_TEXTEDITING_EXT:    // text that an input method is still composing; the system shows it
            // SDL leaves this text to the receiver of the event, so it would leak if it weren't
            // freed here.
            SDL_free(event.editExt.text);
            break;
        case SDL_WINDOWEVENT:
            // The releases will be sent to another window, so release everything now.
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
                for (const Touch& touch : input.touches) EndTouch(touch.fingerId, true);
                // Loops over a copy, because `ReleaseKey` erases from the set.
                for (const KeyCode key : std::set<KeyCode>(input.keysDown)) ReleaseKey(key);
                // At most one button is released now. If more are held, their releases wait in the
                // queue, one for each following frame.
                for (int button = 0; button < static_cast<int>(input.buttons.size()); ++button) ReleaseMouse(button, true);
                // A late event for one of these ids then gives -1 and is ignored.
                input.fingers.clear();
            }
            break;
        default:
            break;
    }
}

// This is the list itself, not a copy: a pointer into it may dangle after `BeginTouch` or
// `BeginFrame`.
const std::vector<Touch>& Input::GetTouches() { return input.touches; }
Vector2 Input::GetMousePosition() { return input.mouse; }
Vector2 Input::GetMouseScroll() { return input.scroll; }

bool Input::IsMouseButtonDown(int button) {
    const ButtonState* state = FindButton(button);
    return state && state->isDown;
}
bool Input::IsMouseButtonPressed(int button) {
    const ButtonState* state = FindButton(button);
    return state && state->wasPressed;
}
bool Input::IsMouseButtonReleased(int button) {
    const ButtonState* state = FindButton(button);
    return state && state->wasReleased;
}
bool Input::IsMouseButtonCanceled(int button) {
    const ButtonState* state = FindButton(button);
    return state && state->wasReleased && state->wasCanceled;
}
bool Input::IsKeyDown(KeyCode key) { return input.keysDown.contains(key); }
bool Input::IsKeyPressed(KeyCode key) { return input.keysPressed.contains(key); }
bool Input::IsKeyReleased(KeyCode key) { return input.keysReleased.contains(key); }
const std::set<KeyCode>& Input::GetReleasedKeys() { return input.keysReleased; }
const std::vector<Input::Typed>& Input::GetTyped() { return input.typed; }

void Input::StartTextInput(const Rectangle& place) {
    const Vector2 unit = GetWindowSize() / Vector2(std::max(Screen::GetWidth(), 1), std::max(Screen::GetHeight(), 1));
    // Flips the vertical axis. With 1200 pixels of height and the top edge at 1100, `top` is 100
    // pixels, which is 50 points in a window of 600 points.
    const float top = static_cast<float>(Screen::GetHeight()) - place.Top();
    input.textPlace = {place.x * unit.x, top * unit.y, place.width * unit.x, place.height * unit.y};
    const SDL_Rect rect{RoundToInt(input.textPlace->x), RoundToInt(input.textPlace->y), RoundToInt(input.textPlace->width),
                        RoundToInt(input.textPlace->height)};
    SDL_SetTextInputRect(&rect);
    SDL_StartTextInput();
}

void Input::StopTextInput() {
    input.textPlace.reset();
    SDL_StopTextInput();
}

const std::optional<Rectangle>& Input::GetTextInputPlace() { return input.textPlace; }

// Takes the touch of the left button along. A move that has to wait keeps its place in the queue,
// so a press queued after it still happens at the right position.
void Input::MoveMouse(Vector2 position) {
    if (MustMouseWait()) return input.mouseQueue.push_back([position] { MoveMouse(position); });
    input.mouse = position;
    if (FindMouseTouch()) MoveTouch(mouseFinger, position);
}

// Does nothing for a button that is already down, so `InputScript` can call it in each frame of a
// drag.
void Input::PressMouse(int button) {
    if (MustMouseWait()) return input.mouseQueue.push_back([button] { PressMouse(button); });
    ButtonState* state = FindButton(button);
    if (!state || state->isDown) return;
    state->isDown = state->wasPressed = true;
    // Only the left button makes a touch, and only while no finger has the number 0. The button's
    // own state has changed either way.
    if (button != 0 || FindTouch(mouseFinger)) return;
    BeginTouch(mouseFinger, input.mouse);
    input.touches.back().isMouse = true;
}

// Waiting comes before the check of `isDown`, because the press that belongs to this release may
// still be in the queue.
void Input::ReleaseMouse(int button, bool isCanceled) {
    if (MustMouseWait()) return input.mouseQueue.push_back([=] { ReleaseMouse(button, isCanceled); });
    ButtonState* state = FindButton(button);
    if (!state || !state->isDown) return;
    state->isDown = false;
    state->wasReleased = true;
    state->wasCanceled = isCanceled;
    if (button == 0 && FindMouseTouch()) EndTouch(mouseFinger, isCanceled);
}

void Input::Scroll(Vector2 notches) { input.scroll += notches; }

// Ignores a finger that is already down. The tap count is shared by all fingers and compares with
// the start of the latest touch: touches at one place at 1.0, 1.2 and 1.4 seconds count 1, 2 and
// 3, and one at 2.0 starts again at 1.
void Input::BeginTouch(int finger, Vector2 position) {
    if (finger < 0 || FindTouch(finger)) return;
    const float now = Clock::RealTime();
    const bool isNext = now - input.lastTapTime < tapSeconds && glm::distance(position, input.lastTap) < tapPixels;
    input.tapCount = isNext ? input.tapCount + 1 : 1;
    input.lastTapTime = now;
    input.lastTap = position;
    Touch touch;
    touch.fingerId = finger;
    touch.position = touch.rawPosition = position;
    touch.tapCount = input.tapCount;
    touch.pressure = touch.maximumPossiblePressure = 1;
    input.touches.push_back(touch);
}

void Input::MoveTouch(int finger, Vector2 position) {
    Touch* touch = FindTouch(finger);
    if (!touch || touch->position == position) return;
    // Several moves in a frame add up: 3 pixels and then 4 in the same direction give 7.
    touch->deltaPosition += position - touch->position;
    touch->position = touch->rawPosition = position;
    // A touch that began in this frame keeps that phase even if it has moved, or readers would
    // miss its start.
    if (touch->phase != TouchPhase::Began) touch->phase = TouchPhase::Moved;
}

// A touch that began in this frame stays visible as such until `BeginFrame` runs the waiting end.
// Ending a touch twice is harmless, because the second call finds none.
void Input::EndTouch(int finger, bool isCanceled) {
    Touch* touch = FindTouch(finger);
    if (!touch) return;
    if (touch->phase == TouchPhase::Began)
        input.waiting.push_back([=] { EndTouch(finger, isCanceled); });
    else
        touch->phase = isCanceled ? TouchPhase::Canceled : TouchPhase::Ended;
}

// The system repeats the event while a key is held. Repeats don't count as pressed, but each one
// is added to `typed`, so that a held key can go on editing a text.
void Input::PressKey(KeyCode key) {
    if (key == KeyCode::None) return;
    if (input.keysDown.insert(key).second) input.keysPressed.insert(key);
    input.typed.push_back({key, {}, IsControlDown()});
}

// Does nothing for a key that isn't down, such as one already released by the loss of focus. A key
// pressed and released within one frame counts as both, but not as down.
void Input::ReleaseKey(KeyCode key) {
    if (input.keysDown.erase(key) > 0) input.keysReleased.insert(key);
}

void Input::TypeText(const std::string& text) {
    if (!text.empty()) input.typed.push_back({KeyCode::None, text});
}

// This includes the mouse position and the tap count, so the next touch counts as 1.
void Input::Reset() { input = {}; }

void Touch::Describe() {
    DescribeEnum<TouchPhase>("TouchPhase", {{"Began", TouchPhase::Began},
                                            {"Moved", TouchPhase::Moved},
                                            {"Stationary", TouchPhase::Stationary},
                                            {"Ended", TouchPhase::Ended},
                                            {"Canceled", TouchPhase::Canceled}});
    Description<Touch>("Touch")
        .Variable("fingerId", &Touch::fingerId)
        .Variable("position", &Touch::position)
        .Variable("rawPosition", &Touch::rawPosition)
        .Variable("deltaPosition", &Touch::deltaPosition)
        .Variable("deltaTime", &Touch::deltaTime)
        .Variable("tapCount", &Touch::tapCount)
        .Variable("phase", &Touch::phase);
}

void DescribeInput() {
    DescribeKeyCodes();
    Touch::Describe();
    TouchGestures::Describe();
    // These names differ from ours: "GetKeyDown" is true only in the frame of the press, while
    // "GetKey" stays true as long as the key is held. The same goes for the mouse buttons.
    Description<Input>("Input")
        .StaticOnly()
        .StaticProperty("mousePosition", &Input::GetMousePosition)
        .StaticProperty("mouseScrollDelta", &Input::GetMouseScroll)
        .StaticProperty("touchCount", [] { return static_cast<int>(Input::GetTouches().size()); })
        .StaticProperty("touches", &Input::GetTouches)
        .Static("GetTouch", [](int index) { return ItemAt(Input::GetTouches(), index); })
        .Static("GetMouseButton", &Input::IsMouseButtonDown)
        .Static("GetMouseButtonDown", &Input::IsMouseButtonPressed)
        .Static("GetMouseButtonUp", &Input::IsMouseButtonReleased)
        .Static("GetKey", &Input::IsKeyDown)
        .Static("GetKeyDown", &Input::IsKeyPressed)
        .Static("GetKeyUp", &Input::IsKeyReleased);
}

}    // namespace engine
