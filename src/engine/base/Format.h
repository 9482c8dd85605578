#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/base/EnumInfo.h"

namespace engine {

/// One argument of `Format`, with its type erased.
class FormatArgument {
public:
    FormatArgument(std::string_view value) : kind(Kind::Text), text(value) {}
    FormatArgument(const std::string& value) : FormatArgument(std::string_view(value)) {}
    FormatArgument(const char* value) : FormatArgument(std::string_view(value ? value : "")) {}
    FormatArgument(bool value) : FormatArgument(std::string_view(value ? "True" : "False")) {}
    FormatArgument(char value) : kind(Kind::Character), signedNumber(value) {}
    FormatArgument(float value) : kind(Kind::Single), number(value) {}
    FormatArgument(double value) : kind(Kind::Double), number(value) {}
    template <std::signed_integral N>
    FormatArgument(N value) : kind(Kind::Signed), signedNumber(value) {}
    template <std::unsigned_integral N>
    FormatArgument(N value) : kind(Kind::Unsigned), unsignedNumber(value) {}
    template <class E, class = std::enable_if_t<std::is_enum_v<E>>>
    FormatArgument(E value) : kind(Kind::Owned), owned(EnumOf<E>().NameOf(static_cast<int>(value))) {}

    void AppendTo(std::string& out, std::string_view pattern) const;

private:
    enum class Kind { Text, Owned, Character, Signed, Unsigned, Single, Double };
    Kind kind;
    std::string_view text;
    std::string owned;
    union {
        std::int64_t signedNumber = 0;
        std::uint64_t unsignedNumber;
        double number;
    };
};

std::string FormatArguments(std::string_view text, const FormatArgument* arguments, std::size_t count);

/// Fills in a text: `Format("{0}: {1:0.00} s", name, 1.5f)` returns "door: 1.50 s". "{{" and "}}" stand for single braces.
/// Patterns: "0.0", "0.00" and so on (halves are rounded away from zero), with any letters after them; "000" pads with zeros;
/// "X2" is hexadecimal. Booleans are printed as "True" and "False". A float has seven digits, "0.04"; the pattern "R" prints the
/// shortest text that is read back as the same value, "0.040000003".
template <class... Arguments>
std::string Format(std::string_view text, const Arguments&... arguments) {
    if constexpr (sizeof...(Arguments) == 0) {
        return FormatArguments(text, nullptr, 0);
    } else {
        const FormatArgument list[] = {FormatArgument(arguments)...};
        return FormatArguments(text, list, sizeof...(Arguments));
    }
}

/// Prints a value like `Format`.
std::string ToText(const FormatArgument& value);

}    // namespace engine
