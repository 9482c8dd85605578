#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// A sound that somebody has started.
class IAudioPlayer : public Object {
public:
    static void Describe();

    virtual bool IsPlaying() const = 0;
    virtual void Stop() = 0;
};

/// A sound with everything that keeps it going. Who plays an item without the `AudioManager` has to drive it:
///     local sound = item:Play(pool)
///     sound:SetTransform(mill.transform)
///     sound:Play()
///     while sound.IsPlaying do sound:Update() WaitFrames() end
///     sound:FinshAudio()    -- gives the source back, and makes room for the next play
class IAudioController : public IAudioPlayer {
public:
    static void Describe();

    virtual bool IsStopping() const = 0;      // it fades out
    virtual float GetLeftTime() const = 0;    // of the clip, in seconds
    /// Without a place of its own it is heard where the sources of its pool lie.
    virtual void SetPosition(Vector3 position) = 0;
    /// Goes there, and follows it with each `Update`. Once that is gone, the sound stays where it is.
    virtual void SetTransform(const Ref<Transform>& transform) = 0;
    virtual void Play() = 0;
    virtual void Update() = 0;
    virtual void FinshAudio() = 0;
};

/// What a refused play gets.
class AudioDummyController final : public IAudioController {
public:
    static void Describe();
    static const Ref<AudioDummyController>& Default();

    bool IsPlaying() const override { return false; }
    void Stop() override {}
    bool IsStopping() const override { return false; }
    float GetLeftTime() const override { return 0; }
    void SetPosition(Vector3) override {}
    void SetTransform(const Ref<Transform>&) override {}
    void Play() override {}
    void Update() override {}
    void FinshAudio() override {}
};

}    // namespace client
