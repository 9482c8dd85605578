#pragma once

#include <string>

#include "audio/hosts/IAudioHandler.h"
#include "engine/base/Callback.h"

namespace client {

/// Plays sounds by path through the back end of the host that the client runs in.
class HostAudio {
public:
    /// Returns null if nothing will be heard.
    static Ref<IAudioHandler> PlayAudioClip(const std::string& path, bool isLoop, const Callback<void()>& playEndCallback = {},
                                            const Callback<void()>& playStartCallback = {});
    static void StopAudioClip(const Ref<IAudioHandler>& item);
};

}    // namespace client
