#pragma once

#include "engine/base/Callback.h"
#include "engine/object/Describe.h"

namespace client {

/// Describes what the back ends of all hosts offer to scripts, who choose one and then call it alike. `callbacks` are those of a
/// play, which may be left out.
template <class T, class... Callbacks>
Description<T> DescribeAudioHost(const char* name, const Callbacks&... callbacks) {
    return Description<T>(name)
        .StaticOnly()
        .Static("SetVolume", T::SetVolume)
        .Static("PlayBgm", T::PlayBgm)
        .Static("PlayBgmInId", T::PlayBgmInId)
        .Static("StopBgm", T::StopBgm)
        .Static("PlayAudioClip", T::PlayAudioClip, callbacks...)
        .Static("PlayAudioClipInId", T::PlayAudioClipInId, callbacks...)
        .Static("StopAudioClip", T::StopAudioClip);
}

}    // namespace client
