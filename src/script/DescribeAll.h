#pragma once

#include "core/Client.h"

namespace client {

/// Describes all classes of the engine and the client; each folder that has classes has a line in it. Every program that reads
/// content or runs scripts calls it first. Further calls do nothing.
void DescribeAll();

}    // namespace client
