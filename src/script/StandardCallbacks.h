#pragma once

#include "core/Client.h"

namespace client {

/// Describes the callbacks that no class owns: `Std.Callback_int` is a `Callback<void(int)>`.
void DescribeStandardCallbacks();

}    // namespace client
