#pragma once

#include "engine/lua/State.h"

namespace engine::lua {

/// Sets up the names that scripts find: modules with classes, functions, constants and enumerations inside.
///     Modules modules(state);
///     modules.Begin("Zolten");
///     modules.AddClass<ListView>();
///     modules.End();
/// `Begin` with the name of an existing class adds to that class. The state's `rename` changes the names of members and
/// functions; modules, classes and enumerations keep theirs.
class Modules {
public:
    explicit Modules(State& state);
    Modules(const Modules&) = delete;
    ~Modules();

    void Begin(const std::string& name);
    void End();

    void AddClass(const TypeInfo& type, const std::string& name = {});
    template <class T>
    void AddClass(const std::string& name = {}) {
        AddClass(TypeOf<T>(), name);
    }
    void AddEnum(const EnumInfo& info, const std::string& name = {});
    template <class E>
    void AddEnum(const std::string& name = {}) {
        AddEnum(EnumOf<E>(), name);
    }
    template <class F, class... Defaults>
    void AddFunction(const std::string& name, F function, Defaults... defaults) {
        AddMember(name, Call<void, F, Defaults...>::Make(name, function, defaults...));
    }
    /// Adds the function that creates callbacks of this type.
    void AddCallback(const TypeInfo& type, const std::string& name = {});
    template <IsCallback T>
    void AddCallback(const std::string& name = {}) {
        AddCallback(TypeOf<T>(), name);
    }
    /// Adds a function that reads its arguments from the stack itself.
    void AddRaw(const std::string& name, int (*function)(lua_State*, const ScriptMember&)) {
        AddMember(name, {.name = name, .kind = ScriptMember::Kind::Static, .call = function});
    }
    /// Registers the class in the current module when `require` asks for its name, or when its first value reaches a script.
    void AddLazyClass(const std::string& requireName, const TypeInfo& type);

private:
    void AddMember(const std::string& name, ScriptMember member);
    void SetField(const std::string& name);
    std::string Renamed(const std::string& name) const;

    State& state;
    int height;
};

}    // namespace engine::lua
