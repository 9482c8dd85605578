#include "audio/hosts/WebGLWXAudioSource.h"

#include "audio/hosts/HostAudio.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void WebGLWXAudioSource::Describe() {
    Description<WebGLWXAudioSource>("WebGLWXAudioSource")
        .Base<Component>()
        .Field("path", &WebGLWXAudioSource::path)
        .Field("isLoop", &WebGLWXAudioSource::isLoop)
        .Field("startTime", &WebGLWXAudioSource::startTime)
        .Field("endTime", &WebGLWXAudioSource::endTime)
        .Field("autoSeek", &WebGLWXAudioSource::autoSeek)
        .Field("profDiffer", &WebGLWXAudioSource::profDiffer)
        .Field("prof", &WebGLWXAudioSource::prof);
}

void WebGLWXAudioSource::OnEnabled() {
    cgEnableTime = SRPTime::GetFrameTime();
    isPlaying = hasBegun = startTime <= 0;
    if (!isPlaying) return;
    hasClipStarted = false;
    clipItem = HostAudio::PlayAudioClip(path, isLoop, nullptr, [self = Ref<WebGLWXAudioSource>(this)] {
        if (self) self->OnPlayStart();
    });
    // A clip that is already loaded starts during the call, before there is a handle to seek with.
    if (hasClipStarted) SeekToCutscene();
}

void WebGLWXAudioSource::OnPlayStart() {
    hasClipStarted = true;
    SeekToCutscene();
}

void WebGLWXAudioSource::OnFrame() {
    const float time = SRPTime::GetFrameTime() - cgEnableTime;
    if (!hasBegun && time >= startTime) {
        isPlaying = hasBegun = true;
        clipItem = HostAudio::PlayAudioClip(path, isLoop);
    }
    if (isPlaying && endTime > 0 && time >= endTime) StopClip();
}

void WebGLWXAudioSource::SeekToCutscene() {
    const CutsceneClock* clock = autoSeek && clipItem ? owner.GetComponent<CutsceneClock>() : nullptr;
    if (!clock) return;
    Log::Error("Seek CG Audio {0}", clock->GetCurDirectorTime());
    clipItem->Seek(clock->GetCurDirectorTime());
}

void WebGLWXAudioSource::StopClip() {
    isPlaying = false;
    if (clipItem) HostAudio::StopAudioClip(std::exchange(clipItem, {}));
}

}    // namespace client
