#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

struct StringUtil {
    static void Describe();

    /// In 16-bit units, as the scripts and the server count: an emoji is two.
    static int GetCharacterCount(std::string_view text);
    static std::string ToBase64Str(std::string_view text);
};

}    // namespace client
