#pragma once

#include "engine/lua/Delegate.h"
#include "engine/lua/ScriptReader.h"

namespace engine::lua {

/// One script interpreter with the standard libraries (without their unsafe functions), routines and the described classes.
///     State state(reader);
///     state.Run("print(1 + 2)", "greeting");
///     state.GetFunction("GameStart").Call();
/// Script errors throw a `LuaException` with the traceback. Call `Update` once a frame. Main thread only.
class State {
public:
    explicit State(ScriptReader& reader);
    State(const State&) = delete;
    ~State();

    /// Stops the scripts. References, callbacks and values that C++ code still holds become harmless.
    void Close();
    /// Ends all routines and the frame calls. For a state that can't be closed yet, because one of its scripts is running.
    void StopUpdates();
    bool IsOpen() const { return core->main; }
    lua_State* Raw() const { return core->main; }
    Core& GetCore() const { return *core; }

    void Run(std::string_view text, const std::string& chunkName);
    void RunFile(const std::string& name);
    /// Calls `require name` and returns its result.
    Reference Require(const std::string& name);

    /// A global function. If it is missing, a warning is logged and the result is empty.
    Function GetFunction(const std::string& name);
    /// For a function that scripts may leave out.
    bool HasFunction(const std::string& name) const;
    template <class T>
    void SetGlobal(const std::string& name, const T& value) {
        const Scope scope(*core, core->running);
        lua_pushlstring(core->running, name.data(), name.size());
        Stack<T>::Push(core->running, value);
        lua_rawset(core->running, LUA_GLOBALSINDEX);
    }

    /// Continues the script routines, then calls the global function "LooperUpdate" with both times, if there is one.
    void Update(float frameTime, float unscaledFrameTime);
    /// Releases script values that C++ code no longer refers to. Call it once a frame, before `Update`.
    void CollectReleased();

    /// Whether errors and debuggers see scripts by their full paths, not by the names that were asked for.
    static inline bool usesFullNames = false;

    /// The memory of the scripts in bytes, and a full garbage collection.
    std::size_t UsedBytes() const;
    void CollectGarbage();

private:
    Core* core;
    ScriptReader& reader;
    Function looper, stopRoutines;
    bool isStopped = false;    // by `StopUpdates`

    void Load(std::string_view text, const std::string& chunkName);
    std::string ChunkName(const std::string& file) const { return "@" + (usesFullNames ? reader.FullName(file) : file); }
    static int LoadForRequire(lua_State* lua);
};

}    // namespace engine::lua
