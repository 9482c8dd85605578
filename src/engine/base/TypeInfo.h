#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <new>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

struct lua_State;

namespace engine {

class ValueType;

/// A stored field of a class: templates, cloning, settings, scene files and scripts all go through it.
struct FieldInfo {
    std::string name;
    const ValueType* value;
    std::size_t offset;
};

/// Holds a value without its type. Small plain ones lie inside; that spares the code of a smart pointer for each of
/// the thousands of bound functions.
class BoundValue {
public:
    BoundValue() = default;
    template <class T>
    explicit BoundValue(T value) {
        if constexpr (isSmall<T>)
            new (room) T(std::move(value));
        else
            large = std::make_shared<T>(std::move(value));
    }
    template <class T>
    const T& Get() const {
        if constexpr (isSmall<T>)
            return *std::launder(reinterpret_cast<const T*>(room));
        else
            return *static_cast<const T*>(large.get());
    }

private:
    template <class T>
    static constexpr bool isSmall = std::is_trivially_copyable_v<T> && sizeof(T) <= 48;
    alignas(16) unsigned char room[48];
    std::shared_ptr<const void> large;
};

/// Something that scripts see of a class. `call` reads its arguments from the script stack and pushes its results.
struct ScriptMember {
    enum class Kind : std::uint8_t { Method, Getter, Setter, Static, StaticGetter, StaticSetter, Constructor, Operator };
    std::string name;
    Kind kind = Kind::Method;
    int (*call)(lua_State* lua, const ScriptMember& member) = nullptr;
    /// Whether the arguments on the stack suit this member; decides between members of one name.
    bool (*suits)(lua_State* lua, const ScriptMember& member) = nullptr;
    int fewest = 0, most = 0;                // arguments, without the object itself
    BoundValue target;                       // what `call` needs: a member pointer, a function, defaults
    const struct TypeInfo* owner = nullptr;
};

/// Which calls of a component its class overrides; the others cost nothing.
struct ComponentCalls {
    bool life = false;    // created, enabled, disabled, destroyed
    bool start = false, frame = false, lateFrame = false, application = false;
    bool parentChanged = false, childrenChanged = false;
    bool IsTimed() const { return start || frame || lateFrame || application; }
};

/// What the program knows about one of its classes. `Description` fills it, once a process.
struct TypeInfo {
    std::string name;    // with its namespaces: "Zolten.ListView"
    int number = 0;      // from 1, in the order of description
    const TypeInfo* base = nullptr;
    std::vector<FieldInfo> fields;          // its own, without those of the base
    std::deque<ScriptMember> members;       // likewise; the scripts keep their addresses
    std::vector<std::string> extensions;    // names of those who added members
    void* (*create)() = nullptr;            // none for abstract classes
    std::vector<const TypeInfo*> needs;     // component types that it needs beside it
    int frameOrder = 0;                     // lower numbers get their frame call first
    ComponentCalls calls;
    bool hasReferences = false;             // one of its fields, or of its bases', may refer to other objects
    bool isOnePerObject = false;
    bool isStatic = false;                  // a library of functions; nobody makes one
    bool takesFunctions = false;            // a callback type: scripts may pass a function where one is taken

    // Where the script state with this number keeps the metatable of this type.
    mutable std::uint32_t scriptState = 0;
    mutable int scriptTable = 0;

    bool Is(const TypeInfo& other) const {
        for (const TypeInfo* type = this; type; type = type->base)
            if (type == &other) return true;
        return false;
    }
    /// The name without its namespaces.
    std::string_view ShortName() const { return std::string_view(name).substr(name.rfind('.') + 1); }
    bool IsDescribed() const { return !name.empty(); }

    /// All described types by full name; for a short name the first one described so. Null when unknown.
    static const TypeInfo* Find(std::string_view name);
    static const std::vector<const TypeInfo*>& All();
    static void Register(TypeInfo& type);

    /// Out of line, as every bound function comes by here.
    void AddMember(std::string_view memberName, ScriptMember::Kind kind, int (*call)(lua_State*, const ScriptMember&),
                   bool (*suits)(lua_State*, const ScriptMember&), int fewest, int most, const BoundValue& target);
};

/// The one record of class T. It is empty until T has been described.
template <class T>
inline TypeInfo typeInfo{};

template <class T>
const TypeInfo& TypeOf() {
    return typeInfo<std::remove_cv_t<T>>;
}

}    // namespace engine
