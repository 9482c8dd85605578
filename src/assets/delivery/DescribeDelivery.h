#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder. Further calls do nothing.
void DescribeDelivery();

}    // namespace client
