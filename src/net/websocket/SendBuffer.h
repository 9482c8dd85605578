#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// What a web socket has to send: a frame, or the wish to close.
struct SendBuffer {
    std::string stream;
    bool isClose = false;
};

}    // namespace client
