#include "audio/hosts/WebGLWXAudioSetting.h"

#include "engine/object/Describe.h"

namespace client {

void WebGLWXAudioSetting::Describe() {
    Description<Mixer>("WebGLWXAudioSetting.Mixer").Field("name", &Mixer::name).Field("volume", &Mixer::volume);
    Description<AudioCliptem>("WebGLWXAudioSetting.AudioCliptem")
        .Field("path", &AudioCliptem::path)
        .Field("md5", &AudioCliptem::md5)
        .Field("ext", &AudioCliptem::ext)
        .Field("size", &AudioCliptem::size)
        .Field("length", &AudioCliptem::length)
        .Field("isUnloadNow", &AudioCliptem::isUnloadNow)
        .Field("lowQualityPath", &AudioCliptem::lowQualityPath)
        .Field("minQualityPath", &AudioCliptem::minQualityPath)
        .Field("mixerGroup", &AudioCliptem::mixerGroup);
    Description<WebGLWXAudioSetting>("WebGLWXAudioSetting")
        .Base<Object>()
        .Field("mixerList", &WebGLWXAudioSetting::mixerList)
        .Field("audioList", &WebGLWXAudioSetting::audioList);
}

}    // namespace client
