#pragma once

#include <string>

#include "engine/base/Callback.h"
#include "engine/base/Maths.h"
#include "engine/input/KeyCode.h"

namespace engine {

/// Labels and buttons for developer tools, without objects to manage. Call these in every frame in which they should be
/// visible:
///     ImmediateUI::Label({10, 10, 200, 30}, "Lua: 12 MB");
///     if (ImmediateUI::Button({10, 40, 200, 30}, "Collect")) Collect();
/// An element disappears in the first frame without its call. Places are x, y, width and height in screen pixels, from the top
/// left. Elements are drawn over the game's UI, later ones over earlier ones, and block presses on what is below.
class ImmediateUI {
public:
    static void Label(const Rectangle& place, const std::string& text);
    /// True once for each press, at the latest in the frame after it.
    static bool Button(const Rectangle& place, const std::string& text);
    static void Box(const Rectangle& place, const std::string& text = {});

    /// Stacks elements from top to bottom, each as wide as the area.
    ///     ImmediateUI::Area area({0, 0, 100, 100});
    ///     area.Label("高度：");
    ///     if (area.Button("上升")) ...
    class Area {
    public:
        explicit Area(const Rectangle& place, float rowHeight = 25) : next(place.x, place.y, place.width, rowHeight) {}
        void Label(const std::string& text) { ImmediateUI::Label(TakeRow(), text); }
        bool Button(const std::string& text) { return ImmediateUI::Button(TakeRow(), text); }

    private:
        Rectangle TakeRow();
        Rectangle next;
    };

    /// Raised for each key that is released, one after the other. During the event, `GetKey` returns the key.
    static Event<>& KeyReleased();
    static KeyCode GetKey();

    /// For `UI::Update`: hides elements that were not called for in this frame.
    static void FinishFrame();
};

}    // namespace engine
