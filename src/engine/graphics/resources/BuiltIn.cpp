/*
 * Keeps shared objects in a table by name; asking for an unknown name adds a null entry, which the
 * caller fills through the returned reference.
 */
#include "engine/graphics/resources/BuiltIn.h"

#include <map>
#include <string>

namespace engine {
namespace {

auto& BuiltInTable() {
    static auto* const table = new std::map<std::string, Ref<Object>, std::less<>>;
    return *table;
}

}    // namespace

Ref<Object>& BuiltIns::Get(std::string_view name) {
    const auto known = BuiltInTable().find(name);
    return known != BuiltInTable().end() ? known->second : BuiltInTable()[std::string(name)];
}

void BuiltIns::Clear() { BuiltInTable().clear(); }

}    // namespace engine
