#include "engine/lua/State.h"

#include "engine/base/Text.h"
#include "engine/lua/Integers.h"
#include "engine/lua/Prelude.h"

namespace engine::lua {
namespace {

int AddTraceback(lua_State* lua) {
    if (!lua_isstring(lua, 1)) {
        if (luaL_callmeta(lua, 1, "__tostring") == 0) lua_pushfstring(lua, "(a %s as error)", luaL_typename(lua, 1));
        lua_replace(lua, 1);
    }
    luaL_traceback(lua, lua, lua_tostring(lua, 1), 1);
    return 1;
}

// Parts of objects get a new userdata each time, so compare their addresses.
int IsSameObject(lua_State* lua) {
    const Box *a = FindBox(lua, 1), *b = FindBox(lua, 2);
    lua_pushboolean(lua, a && b && (a->IsThere() ? b->IsThere() && a->object == b->object : !b->IsThere()));
    return 1;
}

int Print(lua_State* lua) {
    std::string line;
    for (int i = 1; i <= lua_gettop(lua); ++i) {
        lua_getglobal(lua, "tostring");
        lua_pushvalue(lua, i);
        lua_call(lua, 1, 1);
        if (i > 1) line += '\t';
        if (const char* text = lua_tostring(lua, -1)) line += text;
        lua_pop(lua, 1);
    }
    Log::Info(line);
    return 0;
}

/// Adds the place of the called function, which is on top of the stack, to an error that lacks it: a function that ends with
/// `return object:Method()` is missing in the traceback.
std::string WithPlace(lua_State* lua, std::string error) {
    lua_Debug called{};
    if (lua_isfunction(lua, -1)) lua_getinfo(lua, ">S", &called);
    if (called.linedefined <= 0) return error;    // functions of the libraries have no line
    const std::string place = Format("function <{0}:{1}>", called.short_src, called.linedefined);
    return error.find(place) == error.npos ? error + "\n\tin a call of " + place : error;
}

int ReportRoutineError(lua_State* lua) {
    Log::Write(LogType::Exception, "Script routine: " + WithPlace(lua, luaL_checkstring(lua, 1)));
    return 0;
}

// Called for an error outside of all protected calls, when C++ code works on the stack directly.
int ThrowUncaught(lua_State* lua) {
    const char* text = lua_tostring(lua, -1);
    throw LuaException(text ? text : "A script error without a text");
}

int FindGlobal(lua_State* lua) {
    lua_settop(lua, 1);    // scripts find this function with `debug`, and can call it without a name
    lua_gettable(lua, LUA_GLOBALSINDEX);
    return 1;
}

// A protected call, as scripts may make it an error to read a global that was never set.
bool PushGlobalFunction(lua_State* lua, std::string_view name) {
    lua_pushcfunction(lua, FindGlobal);
    lua_pushlstring(lua, name.data(), name.size());
    return lua_pcall(lua, 1, 1, 0) == 0 && lua_isfunction(lua, -1);
}

/// Scripts are downloaded, so they must not start programs, load native code or reach arbitrary memory. `debug` shows them the
/// registry, upvalues and environments, so nothing there may refer to a forbidden function.
void CloseUnsafeFunctions(lua_State* lua) {
    // A number like 1LL opens `ffi` if it is not open yet, so open it here. The interpreter then needs two of its tables to
    // stay in memory.
    lua_pushcfunction(lua, luaopen_ffi);
    lua_call(lua, 0, 1);
    for (const char* user : {"metatype", "gc"}) {
        lua_getfield(lua, -1, user);
        lua_getfenv(lua, -1);
        luaL_ref(lua, LUA_REGISTRYINDEX);
        lua_pop(lua, 1);
    }
    lua_pop(lua, 1);
    // Where LuaJIT is built with the names of Lua 5.2, "searchers" are the original `package.loaders`, which load native code.
    constexpr std::pair<const char*, const char*> closed[] = {
        {"io", "popen"}, {"os", "execute"}, {"package", "loadlib"}, {"package", "searchers"}};
    for (const auto& [library, function] : closed) {
        lua_getglobal(lua, library);
        lua_pushnil(lua);
        lua_setfield(lua, -2, function);
        lua_pop(lua, 1);
    }
    // "string.buffer" is removed too, because its buffers give scripts raw pointers.
    for (const char* module : {"ffi", "string.buffer"})
        for (const char* holder : {"loaded", "preload"}) {
            lua_getglobal(lua, "package");
            lua_getfield(lua, -1, holder);
            lua_pushnil(lua);
            lua_setfield(lua, -2, module);
            lua_pop(lua, 2);
        }
}

std::uint32_t lastSerial = 0;

}    // namespace

State::State(ScriptReader& reader) : core(new Core), reader(reader) {
    core->Hold();
    lua_State* lua = luaL_newstate();
    if (!lua) throw std::runtime_error("There is no memory for the scripts");
    core->main = core->running = lua;
    core->serial = ++lastSerial;
    lua_atpanic(lua, ThrowUncaught);
    const Scope scope(*core, lua);
    DescribeIntegers();

    luaL_openlibs(lua);
    CloseUnsafeFunctions(lua);
    lua_pushcfunction(lua, Print);
    lua_setglobal(lua, "print");

    lua_pushcfunction(lua, AddTraceback);
    core->traceback = luaL_ref(lua, LUA_REGISTRYINDEX);
    const auto makeWeakTable = [&](const char* mode) {
        lua_newtable(lua);
        lua_createtable(lua, 0, 1);
        lua_pushstring(lua, mode);
        lua_setfield(lua, -2, "__mode");
        lua_setmetatable(lua, -2);
        return luaL_ref(lua, LUA_REGISTRYINDEX);
    };
    core->objects = makeWeakTable("v");
    core->functions = makeWeakTable("k");

    Load(compilerScript, "=compiler");
    ProtectedCall(*core, lua, 0, 0);

    Load(metatableScript, "=classes");
    lua_pushcfunction(lua, IsSameObject);
    ProtectedCall(*core, lua, 1, 1);
    core->makeMetatable = luaL_ref(lua, LUA_REGISTRYINDEX);

    Load(routineScript, "=routines");
    lua_pushcfunction(lua, ReportRoutineError);
    ProtectedCall(*core, lua, 1, 2);
    looper = Function(Reference(lua, -2));
    stopRoutines = Function(Reference(lua, -1));
    lua_pop(lua, 2);

    // After the preloaded modules, our reader is the only place where `require` looks.
    lua_getglobal(lua, "package");
    lua_getfield(lua, -1, "loaders");
    lua_createtable(lua, 2, 0);
    lua_rawgeti(lua, -2, 1);
    lua_rawseti(lua, -2, 1);
    lua_pushlightuserdata(lua, this);
    lua_pushcclosure(lua, LoadForRequire, 1);
    lua_rawseti(lua, -2, 2);
    lua_setfield(lua, -3, "loaders");
    lua_pop(lua, 2);
}

State::~State() {
    Close();
    core->Drop();
}

void State::Close() {
    lua_State* lua = core->main;
    if (!lua) return;
    looper = stopRoutines = {};
    {
        const Scope scope(*core, lua);
        core->main = nullptr;    // objects that are freed now must not call scripts
        lua_close(lua);
    }
    core->running = nullptr;
    for (Life* life : std::exchange(core->releasedObjects, {})) life->DropReference();
    core->releasedShared.clear();
    core->callbacks.clear();
    core->lazyClasses.clear();
    core->functionsOfModules.clear();
}

void State::StopUpdates() {
    if (!IsOpen()) return;
    isStopped = true;
    stopRoutines.Call();
}

void State::Load(std::string_view text, const std::string& chunkName) {
    lua_State* lua = core->running;
    if (luaL_loadbuffer(lua, text.data(), text.size(), chunkName.c_str()) == 0) return;
    LuaException exception(lua_tostring(lua, -1));
    lua_pop(lua, 1);
    throw exception;
}

void State::Run(std::string_view text, const std::string& chunkName) {
    const Scope scope(*core, core->running);
    Load(text, "@" + chunkName);
    ProtectedCall(*core, core->running, 0, 0);
}

void State::RunFile(const std::string& name) {
    const std::optional<std::string_view> text = reader.ReadFile(name);
    if (!text) throw LuaException("cannot open " + name + reader.FindFileError(name));
    const Scope scope(*core, core->running);
    Load(*text, ChunkName(name));
    ProtectedCall(*core, core->running, 0, 0);
}

Reference State::Require(const std::string& name) {
    lua_State* lua = core->running;
    const Scope scope(*core, lua);
    const StackGuard guard(lua);
    lua_getglobal(lua, "require");
    lua_pushlstring(lua, name.data(), name.size());
    ProtectedCall(*core, lua, 1, 1);
    return Reference(lua, -1);
}

int State::LoadForRequire(lua_State* lua) {
    {
        State& state = *static_cast<State*>(lua_touserdata(lua, lua_upvalueindex(1)));
        const Scope scope(*state.core, lua);
        try {
            const std::string file = Replace(luaL_checkstring(lua, 1), ".", "/") + ".lua";
            const std::optional<std::string_view> text = state.reader.ReadFile(file);
            if (!text) {
                const std::string why = state.reader.FindFileError(file);
                lua_pushlstring(lua, why.data(), why.size());
                return 1;
            }
            if (luaL_loadbuffer(lua, text->data(), text->size(), state.ChunkName(file).c_str()) == 0) return 1;
        } catch (const std::exception& exception) {
            PushFailure(lua, "require", exception);
        }
    }
    return lua_error(lua);
}

Function State::GetFunction(const std::string& name) {
    if (!IsOpen()) return {};
    lua_State* lua = core->running;
    const Scope scope(*core, lua);
    const StackGuard guard(lua);
    if (PushGlobalFunction(lua, name)) return Function(Reference(lua, -1));
    Log::Warning("The scripts have no function {0}", name);
    return {};
}

bool State::HasFunction(const std::string& name) const {
    if (!IsOpen()) return false;
    const Scope scope(*core, core->running);
    const StackGuard guard(core->running);
    return PushGlobalFunction(core->running, name);
}

void State::Update(float frameTime, float unscaledFrameTime) {
    if (!IsOpen() || isStopped) return;
    looper.Call(frameTime);
    if (isStopped) return;    // by a routine
    lua_State* lua = core->running;
    const Scope scope(*core, lua);
    const StackGuard guard(lua);
    if (!PushGlobalFunction(lua, "LooperUpdate")) return;
    lua_pushnumber(lua, frameTime);
    lua_pushnumber(lua, unscaledFrameTime);
    ProtectedCall(*core, lua, 2, 0);
}

void State::CollectReleased() {
    if (!IsOpen()) return;
    for (const int number : std::exchange(core->released, {})) {
        if (core->counts[number] != 0) continue;
        core->counts[number] = -1;    // it may be in the list twice
        const Scope scope(*core, core->running);
        lua_rawgeti(core->running, LUA_REGISTRYINDEX, core->functions);
        lua_rawgeti(core->running, LUA_REGISTRYINDEX, number);
        if (lua_isfunction(core->running, -1) || lua_istable(core->running, -1)) {
            lua_pushnil(core->running);
            lua_rawset(core->running, -3);
            lua_pop(core->running, 1);
        } else {
            lua_pop(core->running, 2);
        }
        luaL_unref(core->running, LUA_REGISTRYINDEX, number);
        // Also remove its callback records, or the list would grow with every screen that is opened.
        core->callbacks.erase(core->callbacks.lower_bound({number, -1, nullptr}),
                              core->callbacks.lower_bound({number + 1, -1, nullptr}));
    }
    for (Life* life : std::exchange(core->releasedObjects, {})) life->DropReference();
    std::exchange(core->releasedShared, {}).clear();
}

std::size_t State::UsedBytes() const {
    if (!IsOpen()) return 0;
    return static_cast<std::size_t>(lua_gc(core->main, LUA_GCCOUNT, 0)) * 1024 + lua_gc(core->main, LUA_GCCOUNTB, 0);
}

void State::CollectGarbage() {
    if (!IsOpen()) return;
    const Scope scope(*core, core->running);
    lua_gc(core->running, LUA_GCCOLLECT, 0);
    lua_gc(core->running, LUA_GCCOLLECT, 0);
}

void Function::ThrowRefusal() const {
    if (!MainThread::IsCurrent()) throw LuaException("Only the main thread calls scripts");
    // Events log this at once. Only an error that passes through a script gets a traceback by itself.
    lua_State* lua = core->running;
    const StackGuard guard(lua);
    luaL_traceback(lua, lua, "stack overflow: scripts and callbacks call each other without end", 0);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, number);
    throw LuaException(WithPlace(lua, lua_tostring(lua, -2)));
}

void Function::ThrowWrongResult(lua_State* lua, int function, const std::exception& error) {
    lua_Debug found{};
    lua_rawgeti(lua, LUA_REGISTRYINDEX, function);
    lua_getinfo(lua, ">S", &found);
    const bool hasLine = found.linedefined > 0;    // functions of the libraries have none
    const std::string name =
        hasLine ? Format("the script function at {0}:{1}", found.short_src, found.linedefined) : "a script function";
    throw LuaException(Format("Result of {0}: {1}", name, error.what()));
}

void Function::ThrowError(lua_State* lua, int function) {
    std::size_t length = 0;
    const char* text = lua_tolstring(lua, -1, &length);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, function);
    throw LuaException(WithPlace(lua, text ? std::string(text, length) : "A script error without a text"));
}

}    // namespace engine::lua
