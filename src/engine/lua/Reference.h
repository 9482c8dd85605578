#pragma once

#include "engine/lua/Core.h"

namespace engine::lua {

/// Holds a value of the scripts for C++ code: the same function or table gives equal references. Once its state is
/// closed it reads as nothing and letting it go touches no script memory. Main thread only.
class Reference {
public:
    Reference() = default;
    /// Refers to the value at a place of the stack; nil gives an empty reference.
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
    /// Pushes the value, or nil when it is gone or belongs to another state.
    void Push(lua_State* lua) const;
    void Release();

    int Number() const { return *this ? number : 0; }
    Core* GetCore() const { return core; }
    friend bool operator==(const Reference& a, const Reference& b) {
        return a.Number() == b.Number() && (a.Number() == 0 || a.core == b.core);
    }

protected:
    Core* core = nullptr;
    int number = 0;    // place in the registry
};

}    // namespace engine::lua
