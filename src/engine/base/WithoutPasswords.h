#pragma once

#include <string>
#include <string_view>

namespace engine {

/// Removes the user names and passwords from the URLs in a text: "http://ann:secret@host/news" becomes "http://host/news". For
/// logs and reports.
std::string WithoutPasswords(std::string_view text);

}    // namespace engine
