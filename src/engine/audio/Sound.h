#pragma once

#include "engine/base/Files.h"

namespace engine {

class AudioClip;
class AudioSource;

/// Start here. Plays the sound of all audio sources:
///     Sound::OpenCard();
///     while (running) { ...; Sound::Update(); }
///     Sound::Close();
/// Sources keep their own time, so the game behaves the same without any of these calls. When more than `mostVoices` sources
/// play, loops are heard first, then the loudest others. Main thread only.
class Sound {
public:
    /// Logs a warning when there is no working sound card.
    static void OpenCard();
    /// Writes the sound to a WAV file instead, in step with the clock. False when the file can't be written.
    static bool OpenFile(const Path& path);
    static void Close();

    /// Call it once a frame, after all objects have moved.
    static void Update();

    /// The largest number of sources that are heard at the same time.
    static constexpr std::size_t mostVoices = 128;
    static std::size_t CountVoices();

private:
    friend class AudioSource;
    friend class AudioClip;
    static void Add(AudioSource& source);    // when the source begins to play
    static void Drop(AudioClip& clip);       // frees the decoded sound, once the voices that play it have faded out
};

}    // namespace engine
