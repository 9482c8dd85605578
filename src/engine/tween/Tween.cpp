/*
 * Turns a point in time into what a tween shows and which callbacks it calls. `MoveTo` takes the
 * absolute time, begins the tween once its delay is over, plays the loops up to that time and
 * passes positions to `ShowAt`, which applies the loop type and the ease and calls the subclass's
 * `Show`. Callbacks may kill the tween, so `MoveTo` checks `isEnded`, which `OnDestroyed` sets,
 * before it goes on.
 */
#include "engine/tween/Tween.h"

#include <algorithm>
#include <limits>

#include "engine/tween/TweenManager.h"

namespace engine {

namespace {

// In seconds. Shorter tweens get a duration of 0, or repeating them endlessly would take up the whole frame.
constexpr float shortestTween = 1e-4f;

/// Limits how many loops `MoveTo` plays one by one. Calls for nested tweens share the limit, because loops inside loops multiply.
class LoopBudget {
public:
    // The outermost `MoveTo` fills the budget. Calls inside it find `moves` above 0 and use up
    // what is left.
    LoopBudget() {
        if (moves++ == 0) left = 10000;    // as many as the shortest tween has in a second
    }
    LoopBudget(const LoopBudget&) = delete;
    ~LoopBudget() { --moves; }

    bool Take() { return left > 0 && left-- > 0; }

private:
    static inline int moves = 0, left = 0;
};

}    // namespace

Tween::Tween(float seconds)
    : duration(seconds >= shortestTween ? ClampSeconds(seconds) : 0), isRecyclable(TweenManager::isRecyclableByDefault) {}

// The order of arguments matters: `std::max(0.0f, NaN)` returns its first argument, so NaN becomes
// 0. Infinity becomes 1e9.
float Tween::ClampSeconds(float seconds) { return std::min(std::max(0.0f, seconds), 1e9f); }

Tween& Tween::SetEase(Ease newEase, float newAmplitude, float newPeriod) {
    ease = newEase;
    amplitude = newAmplitude;
    period = newPeriod;
    return *this;
}

Tween& Tween::SetEase(const EaseFunction& function) {
    ease = function ? Ease::Custom : Ease::Default;
    easeFunction = function;
    return *this;
}

Tween& Tween::SetDelay(float seconds) {
    delay = ClampSeconds(seconds);
    return *this;
}

Tween& Tween::SetLoops(int count, LoopType type) {
    loops = count < 0 ? -1 : std::max(1, count);
    loopType = type;
    return *this;
}

Tween& Tween::SetUnscaled(bool isByRealTime) {
    isUnscaled = isByRealTime;
    return *this;
}

Tween& Tween::SetRecyclable(bool mayBeUsedAgain) {
    isRecyclable = mayBeUsedAgain;
    return *this;
}

Tween& Tween::OnStart(const TweenCallback& callback) {
    onStart = callback;
    return *this;
}

Tween& Tween::OnUpdate(const TweenCallback& callback) {
    onUpdate = callback;
    return *this;
}

Tween& Tween::OnLoop(const TweenCallback& callback) {
    onLoop = callback;
    return *this;
}

Tween& Tween::OnComplete(const TweenCallback& callback) {
    onComplete = callback;
    return *this;
}

Tween& Tween::OnKill(const TweenCallback& callback) {
    onKill = callback;
    return *this;
}

// A delay of 1, a duration of 2 and 3 loops give 7. An endless tween in loop 4 gives 1 + 2 * 5 =
// 11.
double Tween::GetEnd() const { return delay + duration * (loops < 0 ? loop + 1.0 : loops); }

void Tween::ShowAt(double seconds) {
    double part = duration > 0 ? std::clamp(seconds / duration, 0.0, 1.0) : 1.0;
    // The ease is applied after this, so the way back passes through the same values in reverse.
    if (loopType == LoopType::BackAndForth && loop % 2 == 1) part = 1 - part;
    const Ease used = ease == Ease::Default ? TweenManager::defaultEase : ease;
    const float moved = used == Ease::Custom ? easeFunction(static_cast<float>(part * duration), GetDuration(), amplitude, period)
                                             : ApplyEase(used, static_cast<float>(part), amplitude, period);
    Show(loopType == LoopType::Incremental ? static_cast<float>(loop) + moved : moved);
}

void Tween::MoveTo(double newTime) {
    const bool isForward = newTime >= time;
    time = newTime;
    const double played = newTime - delay;
    if (!isBegun) {
        if (played < 0) return;
        isBegun = true;
        Begin();
        onStart();
        if (isEnded) return;
    }
    const int last = loops < 0 ? std::numeric_limits<int>::max() : loops - 1;
    // The clamp keeps the cast in range and holds the last loop at its end: at 6 seconds, 3 loops
    // of 2 seconds give loop 2, shown at 6 - 4 = 2 seconds.
    const int newLoop = duration > 0 ? static_cast<int>(std::clamp(played / duration, 0.0, static_cast<double>(last))) : 0;
    // Each loop is played to its end, so that no callback on the way is missed. Loops beyond the budget are skipped.
    LoopBudget budget;
    while (loop < newLoop && budget.Take()) {
        ShowAt(duration);
        if (isEnded) return;
        onLoop();
        if (isEnded) return;
        ++loop;
        ShowAt(0);
        if (isEnded) return;
    }
    // When time runs backwards, the loops are left through their start, without `onLoop`.
    while (loop > newLoop && budget.Take()) {
        ShowAt(0);
        if (isEnded) return;
        --loop;
    }
    loop = newLoop;
    ShowAt(played - loop * duration);
    if (isEnded) return;
    if (isForward && !isComplete) onUpdate();
    if (isEnded) return;

    const bool isAtEnd = loops > 0 && newTime >= GetEnd();
    // Moving back before the end clears `isComplete`, so reaching the end again reports it again.
    // The last loop gets its `onLoop` below, because the loop above stops at `newLoop`.
    const bool completesNow = isAtEnd && !isComplete;
    isComplete = isAtEnd;
    if (!completesNow) return;
    onLoop();
    if (!isEnded) onComplete();
}

void Tween::Kill(bool completes) {
    if (isEnded || (completes && isCompleting)) return;    // an outer `Kill` is already completing the tween
    if (completes && !isComplete) {
        isCompleting = true;
        MoveTo(GetEnd());
    }
    // A callback during `MoveTo` may have destroyed the tween already.
    if (!isEnded) DestroyNow(this);
}

void Tween::OnDestroyed() {
    // Set first, so that a `Kill` from within `onKill` returns at once.
    isEnded = true;
    try {
        onKill();
    } catch (const std::exception& exception) {
        Log::Exception("Tween killed", exception);
    }
}

}    // namespace engine
