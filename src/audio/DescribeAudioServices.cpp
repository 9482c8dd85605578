#include "audio/DescribeAudioServices.h"

#include "audio/hosts/SilentAudio.h"
#include "audio/hosts/WebGLWXAudio.h"
#include "audio/hosts/WebGLWXAudioSource.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "audio/items/AudioControllers.h"
#include "audio/items/AudioManager.h"

namespace client {

void DescribeAudioServices() {
    IAudioHandler::Describe();
    AudioSourceItem::Describe();
    WebGLWXAudioSetting::Describe();
    WebGLWebAudio::Describe();
    WebGLWXAudio::Describe();
    WebGLWXAudio::ClipItem::Describe();
    WebGLByteGameAudio::Describe();
    WebGLHWQuickAudio::Describe();
    WebGLWXAudioSource::Describe();

    AudioSubItem::Describe();
    AudioItem::Describe();
    AudioGroup::Describe();
    AudioSourcePool::Describe();
    IAudioPlayer::Describe();
    IAudioController::Describe();
    AudioDummyController::Describe();
    AudioSingleController::Describe();
    AudioSequenceController::Describe();
    AudioManager::Describe();
}

}    // namespace client
