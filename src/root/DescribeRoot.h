#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder. Repeated calls have no effect.
void DescribeRoot();

}    // namespace client
