#pragma once

#include <string>

namespace engine {

/// Shows a web page in the player's browser. Only http and https; false when that is not what the URL is, or nobody opens it.
bool OpenWebPage(const std::string& url);

}    // namespace engine
