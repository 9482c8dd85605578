#pragma once

#include "core/Client.h"

namespace client {

/// Takes the place of the phone's own code on a machine that is none: the program can quit, show web pages and tell one
/// player's device from another's. What "bridge" in the setting file answers goes before that.
void UseLocalPhone();

}    // namespace client
