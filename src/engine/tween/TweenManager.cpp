/*
 * Holds the enlisted tweens and moves those that are neither paused nor part of a sequence by the
 * time of the frame. A tween that completes or fails is killed right after its move; entries that
 * are empty or now belong to a sequence are dropped once all have moved.
 */
#include "engine/tween/TweenManager.h"

#include "engine/base/MainThread.h"

namespace engine {
namespace {

std::vector<Ref<Tween>> activeTweens;
bool areTweensMoving = false;

}    // namespace

void TweenManager::Enlist(Tween& tween) { activeTweens.emplace_back(&tween); }

void TweenManager::Update(float seconds, float unscaledSeconds) {
    areTweensMoving = true;
    // Tweens that a callback starts begin with the next update.
    for (std::size_t i = 0, count = activeTweens.size(); i < count; ++i) {
        // A copy, because a callback can enlist tweens, and the growing vector would invalidate a
        // reference.
        const Ref<Tween> tween = activeTweens[i];
        if (!tween || tween->isPaused || tween->isInSequence) continue;
        const double time = tween->time + (tween->isUnscaled ? unscaledSeconds : seconds);
        const bool isSound = Guarded("Tween", [&] { tween->MoveTo(time); });
        if (tween && (!isSound || tween->isComplete)) tween->Kill();
    }
    areTweensMoving = false;
    std::erase_if(activeTweens, [](const Ref<Tween>& tween) { return !tween || tween->isInSequence; });
}

void TweenManager::KillAll(bool completes) {
    const std::vector<Ref<Tween>> tweens = activeTweens;
    for (const Ref<Tween>& tween : tweens) {
        if (!tween || tween->isInSequence) continue;
        if (!Guarded("Tween", [&] { tween->Kill(completes); }) && tween) tween->Kill();
    }
    // `Update` walks the list by index, so erasing during its run would shift entries. It cleans
    // up itself afterwards.
    if (!areTweensMoving) std::erase_if(activeTweens, [](const Ref<Tween>& tween) { return !tween; });
}

int TweenManager::CountActive() {
    int count = 0;
    for (const Ref<Tween>& tween : activeTweens) count += tween && !tween->isInSequence;
    return count;
}

}    // namespace engine
