#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// A sound that was started.
class IAudioPlayer : public Object {
public:
    static void Describe();

    virtual bool IsPlaying() const = 0;
    virtual void Stop() = 0;
};

/// A sound with everything that is needed to keep it playing. Without `AudioManager`, the caller must update it:
///     local sound = item:Play(pool)
///     sound:SetTransform(mill.transform)
///     sound:Play()
///     while sound.IsPlaying do sound:Update() WaitFrames() end
///     sound:FinshAudio()    -- returns the source, and makes room for the next play
class IAudioController : public IAudioPlayer {
public:
    static void Describe();

    virtual bool IsStopping() const = 0;      // whether it is fading out
    virtual float GetLeftTime() const = 0;    // of the clip, in seconds
    /// Without a position, the sound plays where the sources of the pool are.
    virtual void SetPosition(Vector3 position) = 0;
    /// Moves the sound to this transform and follows it with each `Update`. If the transform is destroyed, the sound stays at its
    /// last position.
    virtual void SetTransform(const Ref<Transform>& transform) = 0;
    virtual void Play() = 0;
    virtual void Update() = 0;
    virtual void FinshAudio() = 0;
};

/// The result of a play that was refused.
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
