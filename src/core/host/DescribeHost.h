#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes between the client and its host: the phone, a web page or a mini-game host.
void DescribeHost();

}    // namespace client
