#include "audio/hosts/SilentAudio.h"

#include "engine/object/Describe.h"

namespace client {
namespace {

template <class T>
Description<T> DescribeSilence(const char* name) {
    return Description<T>(name)
        .StaticOnly()
        .Static("SetVolume", T::SetVolume)
        .Static("PlayBgm", T::PlayBgm)
        .Static("PlayBgmInId", T::PlayBgmInId)
        .Static("StopBgm", T::StopBgm)
        .Static("PlayAudioClip", T::PlayAudioClip, Callback<void()>())
        .Static("PlayAudioClipInId", T::PlayAudioClipInId, Callback<void()>())
        .Static("StopAudioClip", T::StopAudioClip);
}

}    // namespace

void WebGLHWQuickAudio::Describe() { DescribeSilence<WebGLHWQuickAudio>("WebGLHWQuickAudio"); }

void WebGLByteGameAudio::Describe() {
    DescribeSilence<WebGLByteGameAudio>("WebGLByteGameAudio")
        .Static("Initialize", Initialize)
        .Static("Update", Update)
        .Static("OnGameStop", OnGameStop);
}

}    // namespace client
