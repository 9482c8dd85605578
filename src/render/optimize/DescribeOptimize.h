#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder. Calling it again changes nothing.
void DescribeOptimize();

}    // namespace client
