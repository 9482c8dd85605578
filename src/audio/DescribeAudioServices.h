#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of the folders below. Calling it again changes nothing.
void DescribeAudioServices();

}    // namespace client
