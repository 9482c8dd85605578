#pragma once

#include "core/Client.h"

namespace client {

/// Describes what stands between the client and its host: the phone, a web page or a mini-game host.
void DescribeHost();

}    // namespace client
