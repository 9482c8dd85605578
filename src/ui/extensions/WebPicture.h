#pragma once

#include "core/Client.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

/// From the bytes of a PNG or JPEG file that others have made. Null when they are none, or when the picture has more than
/// 4096 pixels along a side: a file of a few bytes can claim any size.
Ref<Texture> ReadWebPicture(std::string_view encoded);

}    // namespace client
