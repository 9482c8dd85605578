/*
 * Each controller ties one play of an item to a source borrowed from the pool: the constructor
 * takes the source, Setup prepares it for a clip, an AudioItemPlayer drives it, and FinshAudio
 * gives it back. The single controller prepares its clip on construction, the sequence prepares
 * each clip just before playing it. Update has to run every frame, because fades advance and a
 * sequence moves on only there.
 */
#include "audio/items/AudioControllers.h"

#include "engine/object/Describe.h"

namespace client {

AudioSourceController::AudioSourceController(AudioItem& item, AudioSourcePool& pool)
    : item(&item), source(pool.Allocate(item.name)), group(item.audioGroup), pool(&pool) {
    name = item.name;
}

void AudioSourceController::SetPosition(Vector3 newPosition) {
    position = newPosition;
    if (source) source->GetTransform().SetPosition(newPosition);
}

void AudioSourceController::SetTransform(const Ref<Transform>& transform) {
    trans3D = transform;
    Follow();    // otherwise the sound would start at the wrong position
}

void AudioSourceController::Setup(const AudioSubItem& subItem) {
    item->SetupAudioSource(*source, subItem);
    // SetupAudioSource has just reset the local transform, so the chosen position must be applied
    // again. Follow comes last because a transform takes precedence over a fixed position.
    if (position) source->GetTransform().SetPosition(*position);
    Follow();
    player.delay = item->delay + subItem.GetDelay();
    player.fadeinTime = subItem.fadeInTime;
    player.fadeoutTime = subItem.fadeOutTime;
}

void AudioSourceController::Follow() {
    if (!trans3D || !source) return;
    Transform& place = source->GetTransform();
    position = trans3D->GetPosition();
    place.SetPosition(*position);
    place.SetRotation(trans3D->GetRotation());
    place.SetLocalScale(trans3D->GetLocalScale());
}

// The pool may lend the source to another sound, so this drops all references.
void AudioSourceController::FinshAudio() {
    // Each reference is cleared before it is used, so a second call neither lowers a count again
    // nor frees the source twice.
    const Ref<AudioSource> finished = std::exchange(source, {});
    player = {};
    if (const Ref<AudioItem> played = std::exchange(item, {})) played->ReducePlayingCount();
    if (const Ref<AudioGroup> family = std::exchange(group, {})) family->StopPlaying(this);
    if (const Ref<AudioSourcePool> lender = std::exchange(pool, {})) lender->Free(finished);
}

void AudioSingleController::Describe() { Description<AudioSingleController>("AudioSingleController").Base<IAudioController>(); }

AudioSingleController::AudioSingleController(AudioItem& item, AudioSourcePool& pool, const AudioSubItem& subItem, bool isLoop)
    : AudioSourceController(item, pool) {
    source->SetLooping(isLoop);
    Setup(subItem);
}

void AudioSingleController::Update() {
    Follow();
    player.Update();
}

void AudioSequenceController::Describe() {
    Description<AudioSequenceController>("AudioSequenceController").Base<IAudioController>();
}

void AudioSequenceController::Play() {
    stopped = false;
    playIndex = 0;
    PlayCurrent();
}

void AudioSequenceController::PlayCurrent() {
    if (!item || !source || item->subItems.empty()) return;
    // A looping source would not end by itself, and the sequence moves on only when its clip has
    // ended.
    source->SetLooping(false);
    // The index keeps growing: with 3 clips, index 3 plays clip 0 again.
    Setup(item->subItems[playIndex % item->subItems.size()]);
    player.Play(source);
}

void AudioSequenceController::Stop() {
    stopped = true;
    player.Stop();
}

void AudioSequenceController::Update() {
    if (!IsPlaying()) return;
    Follow();
    player.Update();
    // With a fade-out of 2 seconds, a clip of 10 seconds starts to fade at second 8. The check of
    // IsFadeout keeps later frames from restarting the fade.
    if (player.fadeoutTime >= player.GetLeftTime() && !player.IsFadeout() && !source->IsDelayed()) player.FadeOut();
    if (stopped || player.IsPlaying()) return;
    ++playIndex;
    PlayCurrent();
}

}    // namespace client
