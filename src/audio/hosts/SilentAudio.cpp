#include "audio/hosts/SilentAudio.h"

#include "audio/hosts/DescribeAudioHost.h"

namespace client {

void WebGLHWQuickAudio::Describe() { DescribeAudioHost<WebGLHWQuickAudio>("WebGLHWQuickAudio", Callback<void()>()); }

void WebGLByteGameAudio::Describe() {
    DescribeAudioHost<WebGLByteGameAudio>("WebGLByteGameAudio", Callback<void()>())
        .Static("Initialize", Initialize)
        .Static("Update", Update)
        .Static("OnGameStop", OnGameStop);
}

}    // namespace client
