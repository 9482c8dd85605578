#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <typeinfo>
#include <unordered_map>
#include <vector>

extern "C" {
#include <lauxlib.h>
#include <lua.h>
#include <lualib.h>
}

#include "engine/base/CallbackList.h"
#include "engine/base/EnumInfo.h"
#include "engine/base/Lifetime.h"

namespace engine::lua {

/// A script error, thrown to the C++ code that called the scripts. The text ends with the script's traceback.
class LuaException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// The internal data of a script state, shared with everything that refers to it. References may outlive the state: after it has
/// closed, `main` is null and they do nothing. The last one frees this struct. Main thread only.
struct Core {
    lua_State* main = nullptr;       // null once closed
    lua_State* running = nullptr;    // the coroutine that has called C++ code, or otherwise `main`
    std::uint32_t serial = 0;        // different for each state in the process, never 0
    int holders = 0;
    static inline int openReferences = 0;    // for all states, open and closed; it keeps growing if references leak
    int depth = 0;                           // of calls between C++ and scripts

    // Indices in the registry.
    int traceback = 0;    // message handler of protected calls
    int objects = 0;      // object id, or address of a shared object -> its userdata, weak
    int functions = 0;    // function or table -> its number, weak
    int makeMetatable = 0;

    // How many C++ references hold each entry of the registry. `CollectReleased` frees those that have none left.
    std::vector<int> counts;
    std::vector<int> released;
    std::vector<Life*> releasedObjects;
    std::vector<std::shared_ptr<void>> releasedShared;
    bool isReleaseDelayed = true;

    /// The callbacks that were created for script functions, by function, self argument (-1 for none, 0 for nil) and signature.
    std::map<std::tuple<int, int, const std::type_info*>, std::weak_ptr<const CallbackTarget>> callbacks;
    std::map<std::pair<const EnumInfo*, int>, int> enums;    // value -> registry index of its userdata
    std::function<std::string(std::string_view)> rename;     // the name under which scripts find a member

    /// A type that scripts hold as a table; see `Vectors.h`.
    struct VectorType {
        const TypeInfo* type;
        int size;               // number of components
        const void* address;    // of its metatable
        const void* reader;     // the "__index" function, which copies of the metatable share
        int metatable;          // index in the registry
    };
    std::vector<VectorType> vectorTypes;    // the types that have been used so far

    std::vector<std::unique_ptr<ScriptMember>> functionsOfModules;
    /// Functions that register a class just before its first value reaches a script.
    std::unordered_map<const TypeInfo*, std::function<void(lua_State*)>> lazyClasses;

    void Hold() {
        ++openReferences;
        ++holders;
    }
    void Drop() {
        --openReferences;
        if (--holders == 0) delete this;
    }

    /// The state whose scripts run now, or that C++ code works on.
    static Core& Current() { return *current; }
    static Core* current;
};

/// How deep scripts and C++ may call each other: far more than correct code needs, and far less than the stack allows.
inline constexpr int deepestCall = 400;

/// Makes a state current while C++ code works on it.
class Scope {
public:
    Scope(Core& core, lua_State* running) : outer(Core::current), core(core), outerRunning(core.running) {
        Core::current = &core;
        core.running = running;
        ++core.depth;
    }
    Scope(const Scope&) = delete;
    ~Scope() {
        --core.depth;
        core.running = outerRunning;
        Core::current = outer;
    }

private:
    Core* outer;
    Core& core;
    lua_State* outerRunning;
};

/// Calls the function that is on the stack below its arguments. A script error becomes a `LuaException`; function and arguments
/// are removed in any case.
void ProtectedCall(Core& core, lua_State* lua, int arguments, int results);

}    // namespace engine::lua
