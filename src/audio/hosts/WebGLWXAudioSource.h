#pragma once

#include <cstdint>
#include <string>

#include "audio/hosts/IAudioHandler.h"
#include "engine/object/Component.h"

namespace client {

/// The current time of a cutscene. Implemented by the component that plays the cutscene.
class CutsceneClock {
public:
    virtual float GetCurDirectorTime() const = 0;    // in seconds

protected:
    ~CutsceneClock() = default;
};

/// Plays a clip of the audio setting while it is enabled.
class WebGLWXAudioSource final : public Component {
public:
    static void Describe();

    std::string path;
    bool isLoop = false;
    // In seconds after the component was enabled. With 0, the sound starts at once and is not stopped.
    float startTime = 0, endTime = 0;
    bool autoSeek = false;    // a clip that starts at once continues at the time of the cutscene on this object
    // Used only by the tools of the designers.
    bool profDiffer = false;
    std::int32_t prof = 0;

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { StopClip(); }

private:
    void OnPlayStart();
    void SeekToCutscene();
    void StopClip();

    Ref<IAudioHandler> clipItem;
    bool isPlaying = false;
    bool hasBegun = false;    // since the component was enabled
    bool hasClipStarted = false;
    float cgEnableTime = 0;
};

}    // namespace client
