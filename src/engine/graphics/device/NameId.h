#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {

/// A name that is stored once for the whole process, so that shader properties, pass tags and keywords compare as numbers.
///     static const PropertyId mainTexture = "_MainTex";
class NameId {
public:
    NameId() = default;
    NameId(std::string_view name);
    NameId(const std::string& name) : NameId(std::string_view(name)) {}
    NameId(const char* name) : NameId(std::string_view(name)) {}
    explicit NameId(int number) : number(number) {}    // a number from `GetNumber`

    int GetNumber() const { return number; }
    const std::string& GetName() const;

    friend auto operator<=>(NameId a, NameId b) = default;

private:
    int number = 0;    // 0 is the empty name
};

using PropertyId = NameId;
using PassTag = NameId;
using Keyword = NameId;

}    // namespace engine

template <>
struct std::hash<engine::NameId> {
    std::size_t operator()(engine::NameId id) const { return static_cast<std::size_t>(id.GetNumber()); }
};
