#pragma once

#include "core/Client.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/web/Web.h"

namespace client {

/// Asks a web server for a picture. In a routine:
///     WebCall call(PictureRequest(url));
///     const WebAnswer answer = co_await call;
///     const Ref<Texture> texture = answer ? ReadWebPicture(answer.body) : nullptr;
WebRequest PictureRequest(const std::string& url);

/// From the bytes of a PNG or JPEG file that others have made. Null when they are none, or when the picture has more than
/// 4096 pixels along a side: a file of a few bytes can claim any size.
Ref<Texture> ReadWebPicture(std::string_view encoded);

}    // namespace client
