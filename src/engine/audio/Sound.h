#pragma once

#include "engine/base/Files.h"

namespace engine {

class AudioClip;
class AudioSource;

/// Start here. Makes the playing sources heard:
///     Sound::OpenCard();
///     while (running) { ...; Sound::Update(); }
///     Sound::Close();
/// A source keeps its own time, so all of this may be left out, and the game goes the same way. When more play than a device can mix,
/// loops go on and the loudest others are heard with them. Main thread only.
class Sound {
public:
    /// Without a card the log says so, once.
    static void OpenCard();
    /// Writes what would be heard into a WAV file instead, as the clock goes on. False when that can't be written.
    static bool OpenFile(const Path& path);
    static void Close();

    /// Once a frame, when all things stand in their places.
    static void Update();

    /// How many sources are heard at the same time, at most.
    static constexpr std::size_t mostVoices = 128;
    static std::size_t CountVoices();

private:
    friend class AudioSource;
    friend class AudioClip;
    static void Add(AudioSource& source);    // it begins to play
    static void Drop(AudioClip& clip);       // its memory goes, once who plays it has faded
};

}    // namespace engine
