#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder.
void DescribeWater();

}    // namespace client
