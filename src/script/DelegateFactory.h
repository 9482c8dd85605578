#pragma once

#include <unordered_set>

#include "core/Client.h"
#include "engine/lua/Delegate.h"

namespace client {

/// Converts script functions to the callback types that scripts can use.
class DelegateFactory {
public:
    /// Call it once for each game start, after `LuaBinder::Bind`.
    static void Init() { Register(); }
    static void Register();

    /// Returns a callback that does nothing if the function is empty or has been released.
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
