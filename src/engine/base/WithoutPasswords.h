#pragma once

#include <string>
#include <string_view>

namespace engine {

/// The text with what stands before the "@" taken out of its URLs: "http://ann:secret@host/news" becomes "http://host/news". For
/// logs and reports.
std::string WithoutPasswords(std::string_view text);

}    // namespace engine
