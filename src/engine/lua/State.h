#pragma once

#include "engine/lua/Delegate.h"
#include "engine/lua/ScriptReader.h"

namespace engine::lua {

/// One script interpreter with the standard libraries (without what is unsafe), routines and the classes that were described.
///     State state(reader);
///     state.Run("print(1 + 2)", "greeting");
///     state.GetFunction("GameStart").Call();
/// Script errors throw a `LuaException` with the traceback. Call `Update` once a frame. Main thread only.
class State {
public:
    explicit State(ScriptReader& reader);
    State(const State&) = delete;
    ~State();

    /// Ends the scripts. References, callbacks and values that C++ code still holds are harmless from now on.
    void Close();
    bool IsOpen() const { return core->main; }
    lua_State* Raw() const { return core->main; }
    Core& GetCore() const { return *core; }

    void Run(std::string_view text, const std::string& chunkName);
    void RunFile(const std::string& name);
    /// `require name`, with what the script returned.
    Reference Require(const std::string& name);

    /// A global function; when missing a warning is logged and the result is empty.
    Function GetFunction(const std::string& name);
    /// For one that scripts may leave out.
    bool HasFunction(const std::string& name) const;
    template <class T>
    void SetGlobal(const std::string& name, const T& value) {
        const Scope scope(*core, core->running);
        lua_pushlstring(core->running, name.data(), name.size());
        Stack<T>::Push(core->running, value);
        lua_rawset(core->running, LUA_GLOBALSINDEX);
    }

    /// Steps the script routines and calls the global function "LooperUpdate" with both times, if there is one.
    void Update(float frameTime, float unscaledFrameTime);
    /// Lets go of what C++ code no longer refers to. Once a frame, before `Update`.
    void CollectReleased();

    /// Scripts are named after their files: as they were asked for, or with the full path, for a debugger.
    static inline bool usesFullNames = false;

    /// Memory of the scripts in bytes, and a full collection.
    std::size_t UsedBytes() const;
    void CollectGarbage();

private:
    Core* core;
    ScriptReader& reader;
    Function looper;

    void Load(std::string_view text, const std::string& chunkName);
    std::string ChunkName(const std::string& file) const { return "@" + (usesFullNames ? reader.FullName(file) : file); }
    static int LoadForRequire(lua_State* lua);
};

}    // namespace engine::lua
