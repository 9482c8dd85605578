#pragma once

#include "core/Client.h"

namespace client {

/// Describes all classes of the engine and the client: each folder with classes of its own has a line here. It comes
/// first thing in every program that reads content or runs scripts; doing it again changes nothing.
void DescribeAll();

}    // namespace client
