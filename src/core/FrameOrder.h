#pragma once

#include "core/Client.h"

/// The order in which components get their frame calls: lower numbers first. Classes that are not listed here have 0.
///     Description<GameRoot>("GameRoot").Base<Component>().FrameOrder(frameOrder::gameRoot);
namespace client::frameOrder {

// The schedulers run first, so that work delayed by the root or by a script waits for the next frame.
inline constexpr int scheduler = -500;
inline constexpr int sdkScheduler = -400;
inline constexpr int renderEngine = -300;
inline constexpr int gameRoot = -200;
inline constexpr int eventSystem = -100;       // set by the engine, like -110 for gestures; listed here for the overview
inline constexpr int timelineDirector = -1;    // likewise; before the animators whose parameters it changes

// Screens show figures with the materials that these have chosen in the same frame.
inline constexpr int figureStage = 5;

// Lists follow scroll views: they show the items that the view has scrolled into sight.
inline constexpr int list = 10;

// Movers run before the riders that they carry. Hair and skirts swing after the animation. Followers are objects attached to
// a figure, so they come after both, and cameras follow all of them. Observers come last: they face a camera or cast a shadow.
inline constexpr int mover = 20;
inline constexpr int rider = 30;
inline constexpr int swaychain = 40;
inline constexpr int follower = 50;
inline constexpr int camera = 100;
inline constexpr int attachedCamera = 120;    // follows another camera, or only turns in place
inline constexpr int shake = 140;             // shakes the picture of a camera that is in place
inline constexpr int observer = 150;
inline constexpr int particles = 300;    // set by the engine: particles and trails start where their objects end up in this frame

}    // namespace client::frameOrder
