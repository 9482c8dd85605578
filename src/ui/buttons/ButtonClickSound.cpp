#include "ui/buttons/ButtonClickSound.h"

#include "audio/hosts/SilentAudio.h"
#include "audio/hosts/WebGLWXAudio.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "core/host/WebGLChannelAgent.h"
#include "engine/object/Describe.h"
#include "render/kernel/SystemInfos.h"

namespace client {

void ButtonClickSound::Describe() {
    Description<ButtonClickSound>("ButtonClickSound")
        .Base<Component>()
        .Stored("dataAttach", &ButtonClickSound::dataAttach)
        .Stored("pathStrId", &ButtonClickSound::pathStrId);
}

void ButtonClickSound::OnPointerClick(PointerEventData&) {
    if (!SystemInfos::s_isAssetBundle || !dataAttach) return;
    const std::string path = dataAttach->GetString(pathStrId);
    if (path.empty()) return;
    if (WebGLChannelAgent::IsWeixin())
        WebGLWXAudio::PlayAudioClip(path, false);
    else if (WebGLChannelAgent::IsHwQuick())
        WebGLHWQuickAudio::PlayAudioClip(path, false);
    else if (WebGLChannelAgent::IsByteGame())
        WebGLByteGameAudio::PlayAudioClip(path, false);
    else
        WebGLWebAudio::PlayAudioClip(path, false);
}

}    // namespace client
