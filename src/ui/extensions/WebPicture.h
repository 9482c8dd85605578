#pragma once

#include "core/Client.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

/// Reads an untrusted PNG or JPEG file. Null if it is neither, or if the picture has more than 4096 pixels along a side: a file
/// of a few bytes can claim any size.
Ref<Texture> ReadWebPicture(std::string_view encoded);

}    // namespace client
