#pragma once

#include "engine/lua/Core.h"

namespace engine::lua {

/// Holds a script value for C++ code. All references to the same function or table are equal. After its state has closed, a
/// reference is empty, and releasing it touches no script memory. Main thread only.
class Reference {
public:
    Reference() = default;
    /// Refers to the value at an index of the stack; nil gives an empty reference.
    Reference(lua_State* lua, int index);
    Reference(const Reference& other);
    Reference(Reference&& other) noexcept : core(std::exchange(other.core, nullptr)), number(std::exchange(other.number, 0)) {}
    Reference& operator=(Reference other) noexcept {
        std::swap(core, other.core);
        std::swap(number, other.number);
        return *this;
    }
    ~Reference() { Release(); }

    /// Whether there is a value and its state is still open.
    explicit operator bool() const { return number > 0 && core->main; }
    /// Pushes the value, or nil if it no longer exists or belongs to another state.
    void Push(lua_State* lua) const;
    void Release();

    int Number() const { return *this ? number : 0; }
    Core* GetCore() const { return core; }
    friend bool operator==(const Reference& a, const Reference& b) {
        return a.Number() == b.Number() && (a.Number() == 0 || a.core == b.core);
    }

protected:
    Core* core = nullptr;
    int number = 0;    // index in the registry
};

}    // namespace engine::lua
