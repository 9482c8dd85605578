#pragma once

#include <cmath>
#include <string>
#include <unordered_map>

#include "audio/hosts/WebGLWXAudioSetting.h"

namespace client {

/// The audio setting as a back end looks it up, and the volumes that its players choose. Outlives a restart.
class AudioTable {
public:
    using Clip = WebGLWXAudioSetting::AudioCliptem;

    /// Takes the place of what was there; nothing empties it. Throws for a path or a mixer that is there twice, and keeps what
    /// stands before it.
    void Set(const WebGLWXAudioSetting* setting);
    /// Null for an unknown path.
    const Clip* Find(const std::string& path) const;

    void SetVolume(float volume, bool isBgm) { (isBgm ? bgmVoulme : audioClipVolume) = std::isnan(volume) ? 0 : volume; }
    bool IsMute(bool isBgm) const { return (isBgm ? bgmVoulme : audioClipVolume) <= 0; }
    /// How loud a clip is, with what its mixer adds. Callers may ask for more than 1.
    float GetMixVolume(const std::string& path, bool isBgm) const;

private:
    std::unordered_map<std::string, WebGLWXAudioSetting::Mixer> audioMixerDic;
    std::unordered_map<std::string, Clip> audioSettingDic;
    float bgmVoulme = 1, audioClipVolume = 1;
};

}    // namespace client
