#include "audio/hosts/AudioTable.h"

#include <stdexcept>

#include "core/host/WebGLDevice.h"

namespace client {

void AudioTable::Set(const WebGLWXAudioSetting* setting) {
    const auto fill = [](auto& table, const auto& list, auto key) {
        for (const auto& entry : list)
            if (!table.emplace(entry.*key, entry).second)
                throw std::invalid_argument("The audio setting has two entries named " + entry.*key);
    };
    audioSettingDic.clear();
    if (setting) fill(audioSettingDic, setting->audioList, &Clip::path);
    audioMixerDic.clear();
    if (setting) fill(audioMixerDic, setting->mixerList, &WebGLWXAudioSetting::Mixer::name);
}

const AudioTable::Clip* AudioTable::Find(const std::string& path) const {
    const auto found = audioSettingDic.find(path);
    return found == audioSettingDic.end() ? nullptr : &found->second;
}

float AudioTable::GetMixVolume(const std::string& path, bool isBgm) const {
    float volume = isBgm ? bgmVoulme : audioClipVolume;
    const Clip* clip = Find(path);
    if (const auto mixer = clip ? audioMixerDic.find(clip->mixerGroup) : audioMixerDic.end(); mixer != audioMixerDic.end()) {
        volume += mixer->second.volume;
        if (volume < 0 || IsMute(isBgm)) return 0;
    }
    return volume > 1 && WebGLDevice::IsWindowsWx() ? 1 : volume;
}

}    // namespace client
