#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder, but for those of `DescribeHost`. Doing it again changes nothing.
void DescribeCore();

}    // namespace client
