#pragma once

#include <cmath>
#include <string>
#include <unordered_map>

#include "audio/hosts/WebGLWXAudioSetting.h"

namespace client {

/// The audio setting, indexed for the back ends, and the volumes that players choose. Outlives a restart.
class AudioTable {
public:
    using Clip = WebGLWXAudioSetting::AudioCliptem;

    /// Replaces the previous setting; null removes it. Throws if a path or a mixer occurs twice, and then keeps only the entries
    /// before it.
    void Set(const WebGLWXAudioSetting* setting);
    /// Null for an unknown path.
    const Clip* Find(const std::string& path) const;

    void SetVolume(float volume, bool isBgm) { (isBgm ? bgmVoulme : audioClipVolume) = std::isnan(volume) ? 0 : volume; }
    bool IsMute(bool isBgm) const { return (isBgm ? bgmVoulme : audioClipVolume) <= 0; }
    /// The volume of a clip, including that of its mixer. May be above 1.
    float GetMixVolume(const std::string& path, bool isBgm) const;

private:
    std::unordered_map<std::string, WebGLWXAudioSetting::Mixer> audioMixerDic;
    std::unordered_map<std::string, Clip> audioSettingDic;
    float bgmVoulme = 1, audioClipVolume = 1;
};

}    // namespace client
