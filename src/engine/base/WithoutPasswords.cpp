#include "engine/base/WithoutPasswords.h"

namespace engine {

std::string WithoutPasswords(std::string_view text) {
    constexpr std::string_view start = "://";
    std::string out;
    for (std::size_t found = text.find(start); found != text.npos; found = text.find(start)) {
        out += text.substr(0, found + start.size());
        text.remove_prefix(found + start.size());
        const std::string_view host = text.substr(0, text.find_first_of("/?# \t\r\n\"<>"));
        if (const std::size_t at = host.rfind('@'); at != host.npos) text.remove_prefix(at + 1);
    }
    return out.append(text);
}

}    // namespace engine
