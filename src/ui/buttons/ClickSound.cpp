#include "ui/buttons/ClickSound.h"

#include "engine/object/Describe.h"

namespace client {

void ClickSound::Describe() {
    Description<ClickSound>("ClickSound").Base<Component>().Field("audioAsset", &ClickSound::audioAsset);
}

void ClickSound::OnPointerClick(PointerEventData&) {
    if (!audioAsset.IsEmpty()) OnClick(audioAsset.bundleName, audioAsset.assetName);
}

}    // namespace client
