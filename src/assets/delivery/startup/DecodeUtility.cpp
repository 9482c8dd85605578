#include "assets/delivery/startup/DecodeUtility.h"

#include <algorithm>
#include <charconv>
#include <vector>

#include "engine/base/Base64.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace client {

std::string DecodeUtility::DecodeBase64(std::string_view base64Str, std::string_view key) {
    const std::u16string keyUnits = ToUtf16(key);
    std::u16string units = ToUtf16(FromBase64(Trim(base64Str)).value_or(""));
    const int filler = units.empty() ? -1 : units[0] - u'0';
    if (filler < 0 || filler > 9 || keyUnits.empty()) {
        Log::Error("Base64Decode fail:{0}", FromUtf16(units.substr(0, 1)));
        return {};
    }
    units.erase(0, filler + 1);
    for (std::size_t i = 0; i < units.size(); ++i) units[i] ^= keyUnits[i % keyUnits.size()];
    return FromUtf16(units);
}

std::string DecodeUtility::UrlDecode(std::string text) {
    struct Code {
        std::string digits;
        std::string character;
    };
    std::vector<Code> codes;    // in order of first appearance
    for (std::size_t place = text.find('%'); place != std::string::npos; place = text.find('%', place + 1)) {
        const std::string digits = text.substr(place + 1, 2);
        unsigned number = 0;
        const char* const end = digits.data() + digits.size();
        if (digits.size() < 2 || std::from_chars(digits.data(), end, number, 16).ptr != end) continue;
        if (std::any_of(codes.begin(), codes.end(), [&](const Code& code) { return code.digits == digits; })) continue;
        AppendCharacter(codes.emplace_back(Code{digits, {}}).character, static_cast<char32_t>(number));
    }
    for (const Code& code : codes) text = Replace(text, "%" + code.digits, code.character);
    return text;
}

}    // namespace client
