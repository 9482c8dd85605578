/*
 * Plays a script by reporting its steps to `Input` as if a player had caused them. The constructor
 * parses and checks all lines, so a bad script fails before anything is played. `Update` then runs
 * the current step through `Run`, which returns true once the step is over, and moves on by at
 * most one step a call. An unfinished step runs again with the seconds since its start, so its
 * code has to bear repetition.
 */
#include "engine/input/InputScript.h"

#include <sstream>

#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"

namespace engine {
namespace {

Vector2 ToPixels(float x, float y) {
    return {x * static_cast<float>(Screen::GetWidth()), y * static_cast<float>(Screen::GetHeight())};
}

// Also finds a touch that ended in this frame, unlike the search inside `Input`, so that steps can
// wait until it's gone.
const Touch* FindTouchInFrame(int finger) {
    for (const Touch& touch : Input::GetTouches())
        if (touch.fingerId == finger) return &touch;
    return nullptr;
}

bool IsForFinger(std::string_view action) {
    return action == "hold" || action == "move" || action == "release" || action == "cancel";
}

}    // namespace

InputScript::InputScript(std::string_view text, Finder finder) : finder(std::move(finder)) {
    int number = 0;
    for (const std::string& raw : Split(text, '\n')) {
        // Skipped lines count too, so that the number in the error matches the text.
        ++number;
        const std::string line(Trim(raw));
        if (line.empty() || line.starts_with('#')) continue;
        Step step{line, line.substr(0, line.find(' '))};
        step.target = Trim(line.substr(step.action.size()));
        std::istringstream words(step.target);
        // Stops at the first word that isn't a number: "0.5 0.1" gives two numbers, a path none.
        for (float value = 0; words >> value;) step.numbers.push_back(value);
        const std::size_t count = step.numbers.size();
        const bool isGood =
            (IsForFinger(step.action) && ReadFinger(step)) || (step.action == "wait" && count == 1) ||
            (step.action == "tap" && (count == 2 || (count == 0 && !step.target.empty()))) ||
            (step.action == "see" && count == 0 && !step.target.empty()) ||
            ((step.action == "drag" || step.action == "pinch") && count == 5) || (step.action == "scroll" && count == 3) ||
            (step.action == "use" && (step.target == "fingers" || step.target == "mouse")) ||
            (step.action == "type" && !step.target.empty()) || (step.action == "key" && EnumOf<KeyCode>().ValueOf(step.target));
        if (!isGood) throw std::runtime_error(Format("Line {0} of the input makes no sense: {1}", number, line));
        steps.push_back(std::move(step));
    }
}

// Refuses 0 and 1, which taps, drags and pinches use. For "move 2 Bag 0.4", `numbers` starts as
// {2} and ends as {0.4}, with "Bag" as the target; "move 2 0.2 0.5 0.4" ends as {0.2, 0.5, 0.4}.
// The seconds come last either way.
bool InputScript::ReadFinger(Step& step) {
    const std::vector<std::string> words = Split(step.target, ' ');
    const std::optional<int> finger = ParseNumber<int>(words.front());
    if (!finger || *finger < 2 || *finger > 9) return false;
    step.finger = *finger;
    step.target = Trim(std::string_view(step.target).substr(words.front().size()));
    step.numbers.erase(step.numbers.begin());
    if (step.action == "release" || step.action == "cancel") return step.target.empty();
    const bool isMove = step.action == "move";
    if (!step.numbers.empty()) return step.numbers.size() == (isMove ? 3 : 2);
    if (isMove) {
        const std::optional<float> seconds = ParseNumber<float>(words.back());
        if (!seconds) return false;
        step.numbers = {*seconds};
        step.target = Trim(std::string_view(step.target).substr(0, step.target.size() - words.back().size()));
    }
    return !step.target.empty();
}

void InputScript::Update() {
    // Each step gets at least one frame, so that the program sees them one after the other.
    if (IsFinished()) return;
    const float now = Clock::GameTime();
    // Negative means that the step hasn't run yet, so its first run gets 0 seconds.
    if (startTime < 0) startTime = now;
    const Step& step = steps[next];
    if (!Run(step, now - startTime)) {
        if (!hasLoggedWait && step.action != "wait" && now - startTime > 10) {
            hasLoggedWait = true;
            Log::Info("The input still waits for: {0}", step.line);
        }
        return;
    }
    ++next;
    startTime = -1;
    hasLoggedWait = false;
}

// A "wait" never counts as stuck, however long it takes. For other steps, the message in `Update`
// comes well before this limit.
bool InputScript::IsStuck() const {
    constexpr float patience = 120;
    return !IsFinished() && startTime >= 0 && steps[next].action != "wait" && Clock::GameTime() - startTime > patience;
}

bool InputScript::Run(const Step& step, float seconds) {
    const std::vector<float>& numbers = step.numbers;
    if (step.finger > 0) return RunFinger(step, seconds);
    if (step.action == "wait") return seconds >= numbers[0];
    if (step.action == "see") return finder(step.target).has_value();
    if (step.action == "tap") {
        // Wait if the previous tap ends in this frame, because it may change the screen.
        if (Input::IsMouseButtonReleased(0) || FindTouchInFrame(0)) return false;
        const std::optional<Vector2> place = FindPlace(step);
        if (!place) return false;
        // `Input` holds the release back until the next frame, so the press is seen first.
        Press(*place);
        Release();
    } else if (step.action == "drag") {
        // Without a positive duration, the drag is at its end at once and nothing is divided by
        // zero. From 0.2 to 0.8 in 0.3 seconds, x is 0.5 after 0.15 seconds.
        const float part = numbers[4] > 0 ? Clamp01(seconds / numbers[4]) : 1;
        // Once the button or finger is down, further calls only move it.
        Press(ToPixels(Lerp(numbers[0], numbers[2], part), Lerp(numbers[1], numbers[3], part)));
        if (part < 1) return false;
        Release();
    } else if (step.action == "pinch") {
        const float part = numbers[4] > 0 ? Clamp01(seconds / numbers[4]) : 1;
        // Halfway from 0.1 to 0.4 the distance is 0.25, so around a middle of 0.5 the fingers are
        // at 0.375 and 0.625 of the width.
        const float half = Lerp(numbers[2], numbers[3], part) / 2;
        for (const int finger : {0, 1}) {
            const Vector2 place = ToPixels(numbers[0] + (finger == 0 ? -half : half), numbers[1]);
            Input::BeginTouch(finger, place);
            Input::MoveTouch(finger, place);
            if (part == 1) Input::EndTouch(finger);
        }
        return part == 1;
    } else if (step.action == "scroll") {
        Input::MoveMouse(ToPixels(numbers[0], numbers[1]));
        Input::Scroll({0, numbers[2]});
    } else if (step.action == "use") {
        usesFingers = step.target == "fingers";
    } else if (step.action == "type") {
        Input::TypeText(step.target);
    } else if (step.action == "key") {
        // The constructor has checked the name, so there is a value.
        const auto key = static_cast<KeyCode>(*EnumOf<KeyCode>().ValueOf(step.target));
        Input::PressKey(key);
        Input::ReleaseKey(key);
    }
    return true;
}

bool InputScript::RunFinger(const Step& step, float seconds) {
    if (step.action == "hold") {
        // Wait while the finger's previous touch still exists.
        const std::optional<Vector2> place = FindTouchInFrame(step.finger) ? std::nullopt : FindPlace(step);
        if (place) Input::BeginTouch(step.finger, *place);
        return place.has_value();
    }
    if (step.action != "move") {
        Input::EndTouch(step.finger, step.action == "cancel");
        return true;
    }
    // Both ends are fixed once, so the finger moves in a straight line even if the target object
    // moves meanwhile. Until the touch and the target exist, the step waits.
    if (!way) {
        const Touch* touch = FindTouchInFrame(step.finger);
        const std::optional<Vector2> end = FindPlace(step);
        if (!touch || !end) return false;
        way = {touch->position, *end};
    }
    const float wanted = step.numbers.back();
    const float part = wanted > 0 ? Clamp01(seconds / wanted) : 1;
    Input::MoveTouch(step.finger, glm::mix(way->first, way->second, part));
    if (part < 1) return false;
    // Otherwise the next "move" would follow this path again.
    way.reset();
    return true;
}

std::optional<Vector2> InputScript::FindPlace(const Step& step) const {
    // A single number is the duration of a "move" to an object. Of three, the first two are the
    // place.
    return step.numbers.size() < 2 ? finder(step.target) : ToPixels(step.numbers[0], step.numbers[1]);
}

void InputScript::Press(Vector2 place) const {
    if (usesFingers) {
        Input::BeginTouch(0, place);
        Input::MoveTouch(0, place);
    } else {
        // The mouse moves first, because its touch begins where the mouse is.
        Input::MoveMouse(place);
        Input::PressMouse(0);
    }
}

void InputScript::Release() const { usesFingers ? Input::EndTouch(0) : Input::ReleaseMouse(0); }

}    // namespace engine
