#pragma once

/// The order in which components get their frame calls: lower numbers first. Classes without a number have 0.
///     Description<EventSystem>("EventSystem").Base<Component>().FrameOrder(frameOrder::eventSystem);
namespace engine::frameOrder {

inline constexpr int gestures = -110;          // before the UI handles the touch, which may remove the touched element
inline constexpr int eventSystem = -100;       // before the frame calls of the game
inline constexpr int timelineDirector = -1;    // before the animators, which must pause for figures that it moves
inline constexpr int list = 10;                // after the scroll view, so that lists show what it has scrolled into sight
inline constexpr int particles = 300;          // after their objects have reached their positions for this frame; trails, too

}    // namespace engine::frameOrder
