#pragma once

#include "core/Client.h"
#include "engine/audio/AudioSource.h"

namespace client {

/// Plays a source once: after a delay, with a fade-in, and with a fade-out when it is stopped.
class AudioItemPlayer {
public:
    // In seconds.
    float delay = 0;
    float fadeinTime = 0;    // starts with `Play`, and so runs during the delay
    float fadeoutTime = 0;

    void Play(const Ref<AudioSource>& newSource);
    /// Fades out from the current volume, and then stops. Calling this again restarts the fade-out.
    void Stop();
    /// Starts the fade-out at the end of a clip. A fade-in that is still running goes on.
    void FadeOut();
    /// Updates the volume. Call it every frame.
    void Update();

    bool IsPlaying() const { return source && source->IsPlaying(); }
    bool IsFadeout() const { return stopTime >= 0; }
    float GetLeftTime() const;

private:
    void StopNow();

    Ref<AudioSource> source;    // null after it has stopped
    float volume = 0;           // the full volume, between the fades
    // Start times of the fades in `Clock::Seconds`; -1 while there is no fade.
    double startTime = -1, stopTime = -1;
};

}    // namespace client
