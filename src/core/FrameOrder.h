#pragma once

#include "core/Client.h"

/// The order in which components get their frame calls: lower numbers first. Classes that are not named here have 0.
///     Description<GameRoot>("GameRoot").Base<Component>().FrameOrder(frameOrder::gameRoot);
namespace client::frameOrder {

// What the root or a script delays must wait for the next frame, so the schedulers come before them.
inline constexpr int scheduler = -500;
inline constexpr int sdkScheduler = -400;
inline constexpr int renderEngine = -300;
inline constexpr int gameRoot = -200;
inline constexpr int eventSystem = -100;       // the engine's own number, as -110 for gestures; here to be seen among the others
inline constexpr int timelineDirector = -1;    // likewise: before the animators whose figures it moves

// Lists show what the scroll views, which they follow, have brought into sight.
inline constexpr int list = 10;

// Who walks comes first, and then who rides on him. Hair and skirts swing after the animation, what hangs on a figure follows
// both, and cameras follow all of them. Last comes what always faces a camera, and what throws the shadow of a figure.
inline constexpr int mover = 20;
inline constexpr int rider = 30;
inline constexpr int swaychain = 40;
inline constexpr int follower = 50;
inline constexpr int camera = 100;
inline constexpr int attachedCamera = 120;    // goes by another camera, or only turns where it is
inline constexpr int shake = 140;             // of a picture whose camera has its place
inline constexpr int observer = 150;
inline constexpr int particles = 300;    // the engine's own number: they and trails begin where their things are by now

}    // namespace client::frameOrder
