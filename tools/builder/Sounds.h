#pragma once

#include "Content.h"

namespace builder {

/// The game's folder "sounds": clips that scripts play by their path in it, and players fetch when they are first heard.
/// "click.wav.json" beside a clip holds its further fields, "mixers.json" what each mixer adds to the volume.
/// Adds the audio setting to the content, and returns the files for the server by their names there.
std::map<std::string, std::string> AddSounds(Content& content, const Path& folder);

}    // namespace builder
