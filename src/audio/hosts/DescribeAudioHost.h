#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Describe.h"

namespace client {

/// Describes the functions that the back ends of all hosts offer to scripts, so that scripts call each of them in the same way.
/// `callbacks` are the default values of a play's callbacks.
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
