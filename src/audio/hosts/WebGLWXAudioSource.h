#pragma once

#include <cstdint>
#include <string>

#include "audio/hosts/IAudioHandler.h"
#include "engine/object/Component.h"

namespace client {

/// Knows how far a cutscene has come. For the component that plays it.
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
    // Seconds after it was enabled; 0 begins at once, and never ends.
    float startTime = 0, endTime = 0;
    bool autoSeek = false;    // a clip that begins at once goes to the time of the cutscene on this object
    // For the tools of the designers.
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
    bool hasBegun = false;    // since it was enabled
    bool hasClipStarted = false;
    float cgEnableTime = 0;
};

}    // namespace client
