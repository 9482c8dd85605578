#pragma once

#include <unordered_set>

#include "core/Client.h"
#include "engine/lua/Delegate.h"

namespace client {

/// Turns functions of the scripts into callbacks of the types that scripts know.
class DelegateFactory {
public:
    /// Once for each game start, after the classes have been bound.
    static void Init() { Register(); }
    static void Register();

    /// Nothing, or a function that has been released, gives the callback of this type that does nothing.
    template <lua::IsCallback T>
    static T CreateDelegate(const lua::Function& function) {
        if (!dict.contains(&TypeOf<T>())) throw lua::LuaException("No callback type " + TypeOf<T>().name);
        return lua::MakeCallback<T>(function);
    }
    /// `callback` without its first entry that calls the same script function as `removed`.
    template <lua::IsCallback T>
    static T RemoveDelegate(const T& callback, const T& removed) {
        return lua::RemoveCallback(callback, removed);
    }

    static std::size_t Count() { return dict.size(); }

private:
    static std::unordered_set<const TypeInfo*> dict;
};

}    // namespace client
