#pragma once

#include <cstdint>
#include <string>

#include "audio/hosts/IAudioHandler.h"
#include "audio/hosts/WebGLWXAudioSetting.h"
#include "engine/base/Callback.h"

namespace client {

/// A back end for hosts on which the game makes no sound.
class SilentAudio {
public:
    static void SetVolume(float /*volume*/, bool /*isBgm*/) {}
    static void PlayBgm(const std::string& /*path*/) {}
    static void PlayBgmInId(std::int32_t /*pathId*/) {}
    static void StopBgm() {}
    static Ref<IAudioHandler> PlayAudioClip(const std::string& /*path*/, bool /*isLoop*/,
                                            const Callback<void()>& /*playEndCallback*/ = {}) {
        return nullptr;
    }
    static Ref<IAudioHandler> PlayAudioClipInId(std::int32_t /*pathId*/, bool /*isLoop*/,
                                                const Callback<void()>& /*playEndCallback*/ = {}) {
        return nullptr;
    }
    static void StopAudioClip(const Ref<IAudioHandler>& /*item*/) {}
};

/// Huawei's quick games.
class WebGLHWQuickAudio : public SilentAudio {
public:
    static void Describe();
};

/// ByteDance's mini-games.
class WebGLByteGameAudio : public SilentAudio {
public:
    static void Describe();

    static void Initialize() {}
    static void Update() {}
    static void OnGameStop() {}
    static void SetAudioSetting(const WebGLWXAudioSetting* /*setting*/) {}
};

}    // namespace client
