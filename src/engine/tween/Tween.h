#pragma once

#include "engine/object/Object.h"
#include "engine/tween/Ease.h"

namespace engine {

/// What a tween does when it has come to its end and has loops left: start over, go back and forth, or go on from there.
enum class LoopType { Restart, BackAndForth, Incremental };

using TweenCallback = Callback<void(), struct TweenCallbackTag>;

/// Something that goes from a start to an end over some seconds: a value (`TweenManager::To`) or a `Sequence` of tweens.
///     TweenManager::To(getAlpha, setAlpha, 0.0f, 0.5f).SetEase(Ease::OutQuad).OnComplete([] { Close(); });
/// It begins with the next update, and is destroyed when it is complete or killed: keep a `Ref`. Its settings count from
/// the beginning, so they are made before. Callbacks may start and kill tweens, also their own.
class Tween : public Object {
public:
    static void Describe();

    /// The amplitude is that of elastic eases, the overshoot of "Back", and 0 the usual one.
    Tween& SetEase(Ease newEase, float newAmplitude = 0, float newPeriod = 0);
    Tween& SetEase(const EaseFunction& function);
    Tween& SetDelay(float seconds);
    /// How often it runs; -1 goes on until it is killed. Of more than 10,000 loops at once the rest get no callbacks.
    Tween& SetLoops(int count, LoopType type = LoopType::Restart);
    /// Goes by real time, whatever the scale of the game's.
    Tween& SetUnscaled(bool isByRealTime = true);
    /// Whether its memory may serve another tween later. We never do that, so a script can safely keep any tween.
    Tween& SetRecyclable(bool mayBeUsedAgain = true);

    Tween& OnStart(const TweenCallback& callback);
    Tween& OnUpdate(const TweenCallback& callback);
    Tween& OnLoop(const TweenCallback& callback);    // a loop has ended, the last one too
    Tween& OnComplete(const TweenCallback& callback);
    Tween& OnKill(const TweenCallback& callback);    // in any case, last of all

    void Play() { isPaused = false; }
    void Pause() { isPaused = true; }
    bool IsPlaying() const { return !isPaused; }
    bool IsRecyclable() const { return isRecyclable; }
    float GetDuration() const { return static_cast<float>(duration); }

    /// Ends it where it is, or at its end with all callbacks. Harmless when it has ended.
    void Kill(bool completes = false);

    void OnDestroyed() override;

protected:
    explicit Tween(float seconds);
    /// A time as callers give it: none lies before the start, and none is endless, as scripts divide ways by a speed of 0.
    /// Half of an endless time is no number, and whatever is moved by that is gone.
    static float Limited(float seconds);

    /// The delay is over.
    virtual void Begin() {}
    /// `part` is 0 at the start and 1 at the end; an incremental one goes on to 2, 3 and so on.
    virtual void Show(float part) = 0;

    double duration;
    Ease ease = Ease::Default;

private:
    friend class TweenManager;
    friend class Sequence;

    void MoveTo(double newTime);
    void ShowAt(double seconds);    // in the present loop
    double GetEnd() const;          // of the present loop, when they never end

    EaseFunction easeFunction;
    float amplitude = 0, period = 0, delay = 0;
    int loops = 1;
    LoopType loopType = LoopType::Restart;
    bool isUnscaled = false, isRecyclable, isPaused = false;
    TweenCallback onStart, onUpdate, onLoop, onComplete, onKill;

    double time = 0;    // since it was made, with the delay
    int loop = 0;
    bool isBegun = false;
    bool isCompleting = false, isComplete = false;
    bool isEnded = false;    // killed: nothing may be called any more
    bool isInSequence = false;
};

}    // namespace engine
