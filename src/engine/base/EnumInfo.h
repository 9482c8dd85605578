#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

/// The names of an enumeration: the same table serves content files, the log and the scripts.
struct EnumInfo {
    std::string name;    // with its namespaces and classes: "WebGLLoadUtility.LoadResult"
    std::vector<std::pair<std::string, int>> values;

    bool IsDescribed() const { return !name.empty(); }
    std::string_view ShortName() const { return std::string_view(name).substr(name.rfind('.') + 1); }

    /// The name of a value, or its number when it has none.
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

    /// All described enumerations by full name; for a short name the first one described so. Null when unknown.
    static const EnumInfo* Find(std::string_view name);
    static const std::vector<const EnumInfo*>& All();
    static void Register(const EnumInfo& info);
};

template <class E>
inline EnumInfo enumInfo{};

template <class E>
const EnumInfo& EnumOf() {
    return enumInfo<E>;
}

/// Names an enumeration. Doing it again changes nothing.
///     DescribeEnum<LogType>("LogType", {{"Error", LogType::Error}, {"Warning", LogType::Warning}});
template <class E>
void DescribeEnum(std::string name, std::initializer_list<std::pair<const char*, E>> values) {
    EnumInfo& info = enumInfo<E>;
    if (info.IsDescribed()) return;
    info.name = std::move(name);
    for (const auto& [text, value] : values) info.values.emplace_back(text, static_cast<int>(value));
    EnumInfo::Register(info);
}

}    // namespace engine
