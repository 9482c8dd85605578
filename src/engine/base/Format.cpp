#include "engine/base/Format.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>

namespace engine {
namespace {

template <class Number>
std::string ShortestText(Number value) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    if (value == 0) return std::signbit(value) ? "-0" : "0";
    return fmt::format("{}", value);
}

/// A float represents any number of up to seven digits, so more digits would be noise.
std::string GeneralText(float value) {
    return std::isfinite(value) && value != 0 ? fmt::format("{:.7G}", value) : ShortestText(value);
}

// Rounds the shortest text of the value, not its exact binary value. So 0.125f and 2.675 are rounded as a reader of the printed
// number expects, halves away from zero.
std::string FixedText(double value, bool isSingle, int decimals) {
    if (!std::isfinite(value)) return ShortestText(value);
    std::string digits = isSingle ? fmt::format("{:.9f}", value) : fmt::format("{:.12f}", value);
    if (std::abs(value) < 1e9) {
        const std::string shortest = isSingle ? fmt::format("{}", static_cast<float>(value)) : fmt::format("{}", value);
        if (shortest.find('e') == std::string::npos) digits = shortest;
    }
    std::size_t point = digits.find('.');
    if (point == std::string::npos) {
        point = digits.size();
        digits += '.';
    }
    const std::size_t end = point + 1 + decimals;
    if (digits.size() <= end) {
        digits.append(end - digits.size(), '0');
    } else {
        const bool isUp = digits[end] >= '5';
        digits.resize(end);
        for (std::size_t i = end; isUp && i-- > 0;) {
            if (digits[i] == '.') continue;
            if (digits[i] == '-') {
                digits.insert(1, "1");
                break;
            }
            if (digits[i] != '9') {
                ++digits[i];
                break;
            }
            digits[i] = '0';
            if (i == 0) digits.insert(0, "1");
        }
    }
    if (digits.back() == '.') digits.pop_back();
    if (digits[0] == '-' && digits.find_first_of("123456789") == std::string::npos) digits.erase(0, 1);
    return digits;
}

}    // namespace

void FormatArgument::AppendTo(std::string& out, std::string_view pattern) const {
    const bool isNumber = kind >= Kind::Signed;
    if (isNumber && !pattern.empty() && (pattern[0] == 'X' || pattern[0] == 'x')) {
        int width = 0;
        std::from_chars(pattern.data() + 1, pattern.data() + pattern.size(), width);
        const std::uint64_t bits = kind == Kind::Signed ? static_cast<std::uint64_t>(signedNumber) : unsignedNumber;
        out += pattern[0] == 'X' ? fmt::format("{:0{}X}", bits, width) : fmt::format("{:0{}x}", bits, width);
        return;
    }
    if (isNumber && !pattern.empty() && pattern[0] == '0') {
        const std::size_t end = std::min(pattern.find_first_not_of("0."), pattern.size());
        const std::size_t point = std::min(pattern.find('.'), end);
        const int decimals = point < end ? static_cast<int>(end - point - 1) : 0;
        const double value = kind == Kind::Signed     ? static_cast<double>(signedNumber)
                             : kind == Kind::Unsigned ? static_cast<double>(unsignedNumber)
                                                      : number;
        std::string digits = FixedText(value, kind == Kind::Single, decimals);
        const std::size_t sign = digits[0] == '-';
        const std::size_t whole = std::min(digits.find('.'), digits.size()) - sign;
        if (whole < point) digits.insert(sign, point - whole, '0');
        out += digits;
        out += pattern.substr(end);
        return;
    }
    switch (kind) {
        case Kind::Text:
            out += text;
            break;
        case Kind::Owned:
            out += owned;
            break;
        case Kind::Character:
            out += static_cast<char>(signedNumber);
            break;
        case Kind::Signed:
            out += fmt::format_int(signedNumber).c_str();
            break;
        case Kind::Unsigned:
            out += fmt::format_int(unsignedNumber).c_str();
            break;
        case Kind::Single:
            out += pattern == "R" ? ShortestText(static_cast<float>(number)) : GeneralText(static_cast<float>(number));
            break;
        case Kind::Double:
            out += ShortestText(number);
            break;
    }
}

std::string FormatArguments(std::string_view text, const FormatArgument* arguments, std::size_t count) {
    std::string out;
    out.reserve(text.size() + 16 * count);
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if ((c == '{' || c == '}') && i + 1 < text.size() && text[i + 1] == c) {
            out += c;
            ++i;
            continue;
        }
        const std::size_t end = c == '{' ? text.find('}', i) : std::string_view::npos;
        std::size_t index = 0;
        if (end != std::string_view::npos) {
            const auto [rest, error] = std::from_chars(text.data() + i + 1, text.data() + end, index);
            const bool isPlain = rest == text.data() + end;
            if (error == std::errc() && index < count && (isPlain || *rest == ':')) {
                arguments[index].AppendTo(out, isPlain ? std::string_view() : std::string_view(rest + 1, text.data() + end));
                i = end;
                continue;
            }
        }
        out += c;    // a single brace, or one without a valid argument, is plain text
    }
    return out;
}

std::string ToText(const FormatArgument& value) {
    std::string out;
    value.AppendTo(out, {});
    return out;
}

}    // namespace engine
