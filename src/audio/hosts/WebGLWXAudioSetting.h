#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// The sounds that are played by path: one asset for all hosts, "wxaudiosetting.asset".
class WebGLWXAudioSetting final : public Object {
public:
    static void Describe();

    /// A family of clips that is louder or quieter than the others.
    struct Mixer {
        std::string name;
        float volume = 0;    // added to that of each clip; may be negative
    };

    struct AudioCliptem {
        std::string path;    // what callers play
        std::string md5;
        std::string ext;    // ".mp3" or ".wav"
        std::int32_t size = 0;
        float length = 0;                              // in seconds
        bool isUnloadNow = false;                      // soon after its last use, even while there is memory to spare
        std::string lowQualityPath, minQualityPath;    // lighter clips for the host that wants them
        std::string mixerGroup;                        // name of a mixer, or empty
    };

    std::vector<Mixer> mixerList;
    std::vector<AudioCliptem> audioList;
};

}    // namespace client
