#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder, but for those of `DescribeHost`, and the few of `ui` and `profiling`. Doing it again
/// changes nothing.
void DescribeCore();

}    // namespace client
