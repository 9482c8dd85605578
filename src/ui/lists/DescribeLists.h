#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder. Doing it again changes nothing.
void DescribeLists();

}    // namespace client
