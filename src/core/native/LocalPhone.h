#pragma once

#include "core/Client.h"

namespace client {

/// Replaces the phone's native code on other machines: the program can quit, show web pages and has a device id of its own.
/// Answers listed under "bridge" in the setting file take precedence.
void UseLocalPhone();

}    // namespace client
