#pragma once

#include <string>

namespace engine {

/// Shows a web page in the player's browser. False when the URL is not http or https, or when no browser can be started.
bool OpenWebPage(const std::string& url);

}    // namespace engine
