#pragma once

#include "Content.h"

namespace builder {

/// Reads the game's folder "sounds". Scripts play the clips by their path in it, and clients download them on first use.
/// "click.wav.json" beside a clip has its further fields, "mixers.json" what each mixer adds to the volume.
/// Adds the audio setting to the content, and returns the files for the server by their names there.
std::map<std::string, std::string> AddSounds(Content& content, const Path& folder);

}    // namespace builder
