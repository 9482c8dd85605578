#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder, except those in `DescribeHost`. Repeated calls have no effect.
void DescribeCore();

}    // namespace client
