#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder. Further calls do nothing.
void DescribePools();

}    // namespace client
