#pragma once

#include "engine/object/Object.h"
#include "engine/tween/Ease.h"

namespace engine {

/// How a tween repeats: from the start again, back and forth, or onwards from the value that it has reached.
enum class LoopType { Restart, BackAndForth, Incremental };

using TweenCallback = Callback<void(), struct TweenCallbackTag>;

/// A change over some seconds: of one value (`TweenManager::To`), or a `Sequence` of several tweens.
///     TweenManager::To(getAlpha, setAlpha, 0.0f, 0.5f).SetEase(Ease::OutQuad).OnComplete([] { Close(); });
/// A tween begins with the next update, and is destroyed when it completes or is killed, so keep a `Ref`. Change its settings
/// before it begins. Callbacks may start and kill tweens, including their own.
class Tween : public Object {
public:
    static void Describe();

    /// For "Back" the amplitude is the overshoot, for the blinking eases the number of blinks. 0 means the default.
    Tween& SetEase(Ease newEase, float newAmplitude = 0, float newPeriod = 0);
    Tween& SetEase(const EaseFunction& function);
    Tween& SetDelay(float seconds);
    /// How often the tween runs; -1 repeats it until it is killed. When one update passes more than 10,000 loops, the rest get no
    /// callbacks.
    Tween& SetLoops(int count, LoopType type = LoopType::Restart);
    /// Uses real time, regardless of the game's time scale.
    Tween& SetUnscaled(bool isByRealTime = true);
    /// Whether the tween may be reused for another one later. We never do that, so scripts can safely keep any tween.
    Tween& SetRecyclable(bool mayBeUsedAgain = true);

    Tween& OnStart(const TweenCallback& callback);
    Tween& OnUpdate(const TweenCallback& callback);
    Tween& OnLoop(const TweenCallback& callback);    // after each loop, including the last one
    Tween& OnComplete(const TweenCallback& callback);
    Tween& OnKill(const TweenCallback& callback);    // always called, after all other callbacks

    void Play() { isPaused = false; }
    void Pause() { isPaused = true; }
    bool IsPlaying() const { return !isPaused; }
    float GetDuration() const { return static_cast<float>(duration); }

    /// Destroys the tween where it is or, if `completes` is set, first moves it to its end with all callbacks. Harmless when it
    /// has already ended.
    void Kill(bool completes = false);

    void OnDestroyed() override;

protected:
    explicit Tween(float seconds);
    /// Clamps a caller's time to a finite number of at least 0. Scripts that divide a distance by a speed of 0 pass infinity, and
    /// a part of that is NaN, which would make the tweened object disappear.
    static float ClampSeconds(float seconds);

    /// Called when the delay is over.
    virtual void Begin() {}
    /// `part` is 0 at the start and 1 at the end; incremental tweens continue to 2, 3 and so on.
    virtual void Show(float part) = 0;

    double duration;
    Ease ease = Ease::Default;

private:
    friend class TweenManager;
    friend class Sequence;

    void MoveTo(double newTime);
    void ShowAt(double seconds);    // in the current loop
    double GetEnd() const;          // in seconds; that of the current loop if the tween repeats forever

    EaseFunction easeFunction;
    float amplitude = 0, period = 0, delay = 0;
    int loops = 1;
    LoopType loopType = LoopType::Restart;
    bool isUnscaled = false, isRecyclable, isPaused = false;
    TweenCallback onStart, onUpdate, onLoop, onComplete, onKill;

    double time = 0;    // in seconds since the start, including the delay
    int loop = 0;
    bool isBegun = false;
    bool isCompleting = false, isComplete = false;
    bool isEnded = false;    // killed: no callback may be called any more
    bool isInSequence = false;
};

}    // namespace engine
