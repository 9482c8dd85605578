/*
 * Drives one source and derives its volume from two start times, one for each fade. Play reads the
 * full volume from the source, so the source must be set up before. Dropping the source marks the
 * end of the play.
 */
#include "audio/items/AudioItemPlayer.h"

#include "engine/base/Clock.h"

namespace client {

void AudioItemPlayer::Play(const Ref<AudioSource>& newSource) {
    source = newSource;
    if (!source) return;
    startTime = Clock::Seconds();
    stopTime = -1;
    volume = source->GetVolume();
    source->PlayDelayed(delay > 0 ? delay : 0);
    Update();    // otherwise a sound with a fade-in would start at full volume until the next frame
}

void AudioItemPlayer::Stop() {
    // The sound may still be fading in.
    if (source) volume = source->GetVolume();
    // A fade-in that is still active would overwrite the volume of the fade-out in Update.
    startTime = -1;
    FadeOut();
}

void AudioItemPlayer::FadeOut() {
    if (fadeoutTime > 0)
        stopTime = Clock::Seconds();
    else
        StopNow();
}

void AudioItemPlayer::StopNow() {
    if (source) source->Stop();
    source = nullptr;
}

void AudioItemPlayer::Update() {
    if (!source) return;
    const double now = Clock::Seconds();
    if (stopTime >= 0) {
        const double left = fadeoutTime - (now - stopTime);
        if (left <= 0) return StopNow();
        // With a fade-out of 2 seconds and a full volume of 0.8, this gives 0.6 after half a
        // second.
        source->SetVolume(static_cast<float>(left / fadeoutTime) * volume);
    }
    if (startTime >= 0) {
        const double left = fadeinTime - (now - startTime);
        // Comes after the fade-out, and so decides the volume while both are active. Without a
        // fade-in, left is at most 0 and nothing is divided.
        source->SetVolume(left > 0 ? static_cast<float>(1 - left / fadeinTime) * volume : volume);
        if (left <= 0) startTime = -1;
    }
}

float AudioItemPlayer::GetLeftTime() const {
    return source && source->GetClip() ? source->GetClip()->length - source->GetTime() : 0;
}

}    // namespace client
