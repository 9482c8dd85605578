#pragma once

#include "engine/base/MainThread.h"
#include "engine/lua/Stack.h"

namespace engine::lua {

/// Restores the height of the stack at the end of a scope, also after an exception.
class StackGuard {
public:
    explicit StackGuard(lua_State* lua) : lua(lua), top(lua_gettop(lua)) {}
    StackGuard(const StackGuard&) = delete;
    ~StackGuard() { lua_settop(lua, top); }
    int Top() const { return top; }

private:
    lua_State* lua;
    int top;
};

/// The type as which an argument is passed: anything that converts to `const char*` is passed as text.
template <class T>
using Crossing = std::conditional_t<std::is_convertible_v<const T&, const char*>, const char*, std::decay_t<T>>;

/// A script function.
///     const int sum = add.Call<int>(1, 2);
/// A script error, or a result of the wrong type, throws a `LuaException`. If the function's state has closed, the call does
/// nothing and returns the zero value.
class Function : public Reference {
public:
    Function() = default;
    explicit Function(Reference reference) : Reference(std::move(reference)) {}

    template <class R = void, class... Args>
    R Call(const Args&... args) const {
        return CallWith<R>(nullptr, args...);
    }

    /// `self`, if given, is passed before the other arguments.
    template <class R, class... Args>
    R CallWith(const Reference* self, const Args&... args) const {
        if (!*this) {
            if constexpr (std::is_void_v<R>)
                return;
            else
                return R{};
        }
        if (!MainThread::IsCurrent() || core->depth > deepestCall) ThrowRefusal();
        lua_State* lua = core->running;
        const Scope scope(*core, lua);
        const StackGuard guard(lua);
        // Lua guarantees every C function room for 20 values.
        if (sizeof...(Args) > 8 && !lua_checkstack(lua, sizeof...(Args) + 8)) throw LuaException("The script stack is full");
        lua_rawgeti(lua, LUA_REGISTRYINDEX, core->traceback);
        const int handler = guard.Top() + 1;
        lua_rawgeti(lua, LUA_REGISTRYINDEX, number);
        if (self) self->Push(lua);
        (Stack<Crossing<Args>>::Push(lua, args), ...);
        constexpr int results = std::is_void_v<R> ? 0 : 1;
        // The call may release this function. Its number stays valid until the next `CollectReleased`.
        const int function = number;
        if (lua_pcall(lua, sizeof...(Args) + (self != nullptr), results, handler) != 0) ThrowError(lua, function);
        if constexpr (!std::is_void_v<R>) {
            try {
                return Stack<R>::Check(lua, -1);
            } catch (const std::runtime_error& error) {
                ThrowWrongResult(lua, function, error);
            }
        }
    }

    /// The result, or `otherwise` if the function is missing, fails (which is logged) or returns another type.
    template <class R, class... Args>
    R CallOr(R otherwise, const Args&... args) const {
        if (!*this) return otherwise;
        try {
            const Reference result = CallWith<Reference>(nullptr, args...);
            if (!result) return otherwise;
            lua_State* lua = result.GetCore()->running;    // the call may have released this function
            const Scope scope(*result.GetCore(), lua);
            const StackGuard guard(lua);
            result.Push(lua);
            return Stack<R>::Is(lua, -1) ? R(Stack<R>::Check(lua, -1)) : otherwise;
        } catch (const std::exception& exception) {
            Log::Exception("Script function", exception);
            return otherwise;
        }
    }

private:
    // Separate functions, so that the calls stay small enough to be inlined.
    [[noreturn]] void ThrowRefusal() const;
    [[noreturn]] static void ThrowError(lua_State* lua, int function);
    [[noreturn]] static void ThrowWrongResult(lua_State* lua, int function, const std::exception& error);
};

/// A script table.
class Table : public Reference {
public:
    Table() = default;
    explicit Table(Reference reference) : Reference(std::move(reference)) {}
};

template <>
struct Stack<Function> : Stack<Reference> {
    static bool Is(lua_State* lua, int index) { return lua_isfunction(lua, index) || lua_isnoneornil(lua, index); }
    static Function Check(lua_State* lua, int index) {
        if (!Is(lua, index)) throw ArgumentError(lua, index, "function");
        return Function(Reference(lua, index));
    }
};
template <>
struct Stack<Table> : Stack<Reference> {
    static bool Is(lua_State* lua, int index) { return IsTable(lua, index) || lua_isnoneornil(lua, index); }
    static Table Check(lua_State* lua, int index) {
        if (!Is(lua, index)) throw ArgumentError(lua, index, "table");
        return Table(Reference(lua, index));
    }
};

}    // namespace engine::lua
