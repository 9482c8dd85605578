#pragma once

#include <map>

#include "core/Client.h"
#include "engine/lua/State.h"

namespace client {

/// Ids for the values of the enumerations that scripts see: the enumeration's key plus the value. Scripts made by tools contain
/// these ids.
class EnumSettings {
public:
    static constexpr int EnumValueInterval = 10000;
    static const std::map<int, const EnumInfo*>& KeyToType();
    static const std::map<const EnumInfo*, int>& TypeToKey();

    /// The script object of a value; always the same one for the same value. Throws `std::out_of_range` for an unknown id.
    static lua::Reference GetEnumObj(lua::State& state, int id);
    /// For a type known only at run time. Logs an error if the type has no key.
    static lua::Reference GetEnumObj(lua::State& state, const EnumInfo& type, int value);
};

}    // namespace client
