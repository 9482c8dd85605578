#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// An entry of a web socket's send queue: a frame, or a request to close.
struct SendBuffer {
    std::string stream;
    bool isClose = false;
};

}    // namespace client
