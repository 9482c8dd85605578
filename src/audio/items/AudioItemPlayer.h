#pragma once

#include "core/Client.h"
#include "engine/audio/AudioSource.h"

namespace client {

/// Plays one source once: after a delay, with its volume rising at the beginning and falling when it is stopped.
class AudioItemPlayer {
public:
    // In seconds.
    float delay = 0;
    float fadeinTime = 0;    // from `Play` on, also through the delay
    float fadeoutTime = 0;

    void Play(const Ref<AudioSource>& newSource);
    /// With a fade-out it plays on until that is over; once more begins the fade-out anew.
    void Stop();
    /// Every frame: moves the volume.
    void Update();

    bool IsPlaying() const { return source && source->IsPlaying(); }
    bool IsFadeout() const { return stopTime >= 0; }
    float GetLeftTime() const;

private:
    void StopNow();

    Ref<AudioSource> source;    // until it has been stopped
    float volume = 0;           // to which the fades lead and from which they start
    // By the clock; -1 while there is no fade.
    double startTime = -1, stopTime = -1;
};

}    // namespace client
