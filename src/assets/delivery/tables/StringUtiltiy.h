#pragma once

#include <string_view>

#include "core/Client.h"

namespace client {

class StringUtiltiy {
public:
    /// Counts how often `matchStr` occurs in `content`, without overlaps.
    static int GetMatchStrCount(std::string_view content, std::string_view matchStr) {
        int count = 0;
        if (matchStr.empty()) return count;
        for (std::size_t place = 0; (place = content.find(matchStr, place)) != std::string_view::npos; place += matchStr.size())
            ++count;
        return count;
    }
};

}    // namespace client
