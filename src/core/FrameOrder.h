#pragma once

#include "core/Client.h"
#include "engine/object/FrameOrder.h"

/// The client's part of the order in which components get their frame calls; the engine's numbers can be used like these.
///     Description<GameRoot>("GameRoot").Base<Component>().FrameOrder(frameOrder::gameRoot);
namespace client::frameOrder {

using namespace engine::frameOrder;

// The schedulers run first, so that work delayed by the root or by a script waits for the next frame.
inline constexpr int scheduler = -500;
inline constexpr int sdkScheduler = -400;
inline constexpr int renderEngine = -300;
inline constexpr int gameRoot = -200;

// Screens show figures with the materials that these have chosen in the same frame.
inline constexpr int figureStage = 5;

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

}    // namespace client::frameOrder
