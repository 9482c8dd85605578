#include "audio/hosts/HostAudio.h"

#include "audio/hosts/WebGLWXAudio.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "core/host/WebGLChannelAgent.h"

namespace client {
namespace {

bool IsSilentHost() { return WebGLChannelAgent::IsHwQuick() || WebGLChannelAgent::IsByteGame(); }

}    // namespace

Ref<IAudioHandler> HostAudio::PlayAudioClip(const std::string& path, bool isLoop, const Callback<void()>& playEndCallback,
                                            const Callback<void()>& playStartCallback) {
    if (WebGLChannelAgent::IsWeixin()) return WebGLWXAudio::PlayAudioClip(path, isLoop, playEndCallback, playStartCallback);
    if (IsSilentHost()) return nullptr;
    return WebGLWebAudio::PlayAudioClip(path, isLoop, playEndCallback, playStartCallback);
}

void HostAudio::StopAudioClip(const Ref<IAudioHandler>& item) {
    if (WebGLChannelAgent::IsWeixin())
        WebGLWXAudio::StopAudioClip(As<WebGLWXAudio::ClipItem>(item.Get()));
    else if (!IsSilentHost())
        WebGLWebAudio::StopAudioClip(As<AudioSourceItem>(item.Get()));
}

}    // namespace client
