#pragma once

#include "core/Client.h"

namespace client {

/// Describes all effects on graphics. Doing it again changes nothing.
void DescribeEffects();

}    // namespace client
