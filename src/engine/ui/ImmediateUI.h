#pragma once

#include <string>

#include "engine/base/Callback.h"
#include "engine/base/Maths.h"
#include "engine/input/KeyCode.h"

namespace engine {

/// Labels and buttons without objects of one's own, for the tools of developers. Say in every frame call what shows in this frame:
///     ImmediateUI::Label({10, 10, 200, 30}, "Lua: 12 MB");
///     if (ImmediateUI::Button({10, 40, 200, 30}, "Collect")) Collect();
/// What is not said again is gone. Places are x, y, width and height in pixels of the screen, from its top left. All of it lies
/// over the game's UI, later things over earlier ones, and keeps presses from what lies below.
class ImmediateUI {
public:
    static void Label(const Rectangle& place, const std::string& text);
    /// True once for each press; at the latest in the frame behind it.
    static bool Button(const Rectangle& place, const std::string& text);
    static void Box(const Rectangle& place, const std::string& text = {});

    /// Things one below the other, each as wide as the area.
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

    /// Comes for each key that is let go, one after the other. Meanwhile `GetKey` names it.
    static Event<>& KeyReleased();
    static KeyCode GetKey();

    /// For `UI::Update`: the frame has said all.
    static void FinishFrame();
};

}    // namespace engine
