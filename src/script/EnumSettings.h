#pragma once

#include <map>

#include "core/Client.h"
#include "engine/lua/State.h"

namespace client {

/// The numbers of the enumerations that scripts see. An enumeration's key plus a value is the id of that value, as
/// scripts that were made by tools write it.
class EnumSettings {
public:
    static constexpr int EnumValueInterval = 10000;
    static const std::map<int, const EnumInfo*>& KeyToType();
    static const std::map<const EnumInfo*, int>& TypeToKey();

    /// The one script object of a value. An unknown id throws `std::out_of_range`.
    static lua::Reference GetEnumObj(lua::State& state, int id);
    /// The same for a value whose type is known only now; a type without a key is logged.
    static lua::Reference GetEnumObj(lua::State& state, const EnumInfo& type, int value);
};

}    // namespace client
