#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// The sounds that can be played by path. All hosts share one asset, "wxaudiosetting.asset".
class WebGLWXAudioSetting final : public Object {
public:
    static void Describe();

    /// A group of clips with a common change of volume.
    struct Mixer {
        std::string name;
        float volume = 0;    // added to the volume of each clip; may be negative
    };

    struct AudioCliptem {
        std::string path;    // the path that callers pass
        std::string md5;
        std::string ext;    // ".mp3" or ".wav"
        std::int32_t size = 0;
        float length = 0;                              // in seconds
        bool isUnloadNow = false;                      // unload soon after the last use, even if there is enough memory
        std::string lowQualityPath, minQualityPath;    // smaller clips for hosts that need them
        std::string mixerGroup;                        // name of a mixer, or empty
    };

    std::vector<Mixer> mixerList;
    std::vector<AudioCliptem> audioList;
};

}    // namespace client
