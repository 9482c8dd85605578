#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Flags.h"
#include "engine/base/Named.h"

namespace engine {

/// The names of an enumeration, used by content files, the log and scripts.
struct EnumInfo : Named<EnumInfo> {
    explicit EnumInfo(const std::type_info& pointerType) : Named(pointerType) {}

    std::vector<std::pair<std::string, int>> values;
    bool takesAnyNumber = false;

    /// Whether scripts and content may pass this value. Usually only values with a name are accepted, so that code may use one as
    /// an index. Flags accept any value, and so does an enumeration with this function beside it:
    ///     constexpr bool AllowsUnnamedValues(LoadPriority) { return true; }
    bool Takes(int value) const {
        for (const auto& named : values)
            if (named.second == value) return true;
        return takesAnyNumber;
    }

    /// The name of a value, or its number if it has no name.
    std::string NameOf(int value) const {
        for (const auto& [text, number] : values)
            if (number == value) return text;
        return std::to_string(value);
    }
    std::optional<int> ValueOf(std::string_view text) const {
        for (const auto& [known, number] : values)
            if (known == text) return number;
        return std::nullopt;
    }
};

template <class E>
inline EnumInfo enumInfo{typeid(E*)};

template <class E>
const EnumInfo& EnumOf() {
    return enumInfo<E>;
}

/// Names the values of an enumeration. Calling it again changes nothing.
///     DescribeEnum<LogType>("LogType", {{"Error", LogType::Error}, {"Warning", LogType::Warning}});
template <class E>
void DescribeEnum(std::string name, std::initializer_list<std::pair<const char*, E>> values) {
    EnumInfo& info = enumInfo<E>;
    if (!info.Register(std::move(name))) return;
    info.takesAnyNumber = Flags<E> || requires { requires AllowsUnnamedValues(E{}); };
    for (const auto& [text, value] : values) info.values.emplace_back(text, static_cast<int>(value));
}

}    // namespace engine
