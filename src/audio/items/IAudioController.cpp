#include "audio/items/IAudioController.h"

#include "engine/object/Describe.h"

namespace client {

void IAudioPlayer::Describe() {
    Description<IAudioPlayer>("IAudioPlayer")
        .Base<Object>()
        .Property("IsPlaying", &IAudioPlayer::IsPlaying)
        .Method("Stop", &IAudioPlayer::Stop);
}

void IAudioController::Describe() {
    Description<IAudioController>("IAudioController")
        .Base<IAudioPlayer>()
        .Property("LeftTime", &IAudioController::GetLeftTime)
        .Method("SetPosition", &IAudioController::SetPosition)
        .Method("SetTransform", &IAudioController::SetTransform)
        .Method("Play", &IAudioController::Play)
        .Method("Update", &IAudioController::Update)
        .Method("FinshAudio", &IAudioController::FinshAudio);
}

void AudioDummyController::Describe() { Description<AudioDummyController>("AudioDummyController").Base<IAudioController>(); }

const Ref<AudioDummyController>& AudioDummyController::Default() {
    static Ref<AudioDummyController> dummyDefault;
    if (!dummyDefault) dummyDefault = MakeAsset<AudioDummyController>();
    return dummyDefault;
}

}    // namespace client
