#include "ui/buttons/ButtonClickSound.h"

#include "audio/hosts/HostAudio.h"
#include "core/host/SystemInfos.h"
#include "engine/object/Describe.h"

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
    if (!path.empty()) HostAudio::PlayAudioClip(path, false);
}

}    // namespace client
