#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder to scripts and content. Calling it again changes nothing.
void DescribeScene();

}    // namespace client
