#pragma once

#include "core/Client.h"

namespace client {

/// Describes the classes of this folder, and the settings that belong to the pipeline asset. Calling it again changes nothing.
void DescribePipeline();

}    // namespace client
