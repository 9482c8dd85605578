#pragma once

#include "engine/lua/State.h"

namespace engine::lua {

/// Lays out what scripts find by name: modules with classes, functions, constants and enumerations inside.
///     Modules modules(state);
///     modules.Begin("Zolten");
///     modules.AddClass<ListView>();
///     modules.End();
/// Opening a name that a class already has goes on in that class. The names of members and functions pass through
/// the state's `rename`; the names of modules, classes and enumerations stay.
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
    /// The function that makes callbacks of this type.
    void AddCallback(const TypeInfo& type, const std::string& name = {});
    template <IsCallback T>
    void AddCallback(const std::string& name = {}) {
        AddCallback(TypeOf<T>(), name);
    }
    /// A function that reads its arguments from the stack itself.
    void AddRaw(const std::string& name, int (*function)(lua_State*, const ScriptMember&)) {
        AddMember(name, {.name = name, .kind = ScriptMember::Kind::Static, .call = function});
    }
    /// Registers the class in the current module when `require` asks for its name or its first value comes.
    void AddLazyClass(const std::string& requireName, const TypeInfo& type);

private:
    void AddMember(const std::string& name, ScriptMember member);
    void SetField(const std::string& name);
    std::string Renamed(const std::string& name) const;

    State& state;
    int height;
};

}    // namespace engine::lua
