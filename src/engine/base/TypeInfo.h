#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <new>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Named.h"

struct lua_State;

namespace engine {

class ValueType;

/// A stored field of a class, used by templates, cloning, settings, scene files and scripts.
struct FieldInfo {
    std::string name;
    const ValueType* value;
    std::size_t offset;
};

/// Holds a value with its type erased. Small plain values are stored inside, which saves the code of a smart pointer for each of
/// thousands of bound functions.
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

/// Lets animation clips access a member without a script, as a row of up to four numbers.
struct NumberAccess {
    int count;
    bool isRotation;
    void (*run)(void* object, const struct ScriptMember& member, float* numbers);    // a getter writes `numbers`
};

/// A member of a class that scripts can use. `call` reads its arguments from the script stack and pushes its results.
struct ScriptMember {
    enum class Kind : std::uint8_t { Method, Getter, Setter, Static, StaticGetter, StaticSetter, Constructor, Operator };
    static constexpr bool HasSelf(Kind kind) { return kind == Kind::Method || kind == Kind::Getter || kind == Kind::Setter; }

    std::string name;
    Kind kind = Kind::Method;
    int (*call)(lua_State* lua, const ScriptMember& member) = nullptr;
    /// Whether the arguments on the stack match this member; used to choose between members with the same name. Members with the
    /// same parameters share this function.
    bool (*suits)(lua_State* lua, const ScriptMember& member) = nullptr;
    int fewest = 0, most = 0;    // number of arguments, not counting the object itself
    BoundValue target;           // data for `call`: a member pointer, a function, default values
    const struct TypeInfo* owner = nullptr;
    const NumberAccess* numbers = nullptr;    // null if the member uses other types than numbers
};

/// The calls of a component that its class overrides; the others are skipped.
struct ComponentCalls {
    bool life = false;    // OnCreated, OnEnabled, OnDisabled, OnDestroyed
    bool start = false, frame = false, animation = false, lateFrame = false, application = false;
    bool parentChanged = false, childrenChanged = false;
    bool IsTimed() const { return start || frame || animation || lateFrame || application; }
};

/// The record of a class. `Description` fills it, once in a process. It contains only what the class's own description says.
/// Anything that depends on other classes is looked up when needed, so that classes can be described in any order.
struct TypeInfo : Named<TypeInfo> {
    explicit TypeInfo(const std::type_info& pointerType);
    ~TypeInfo();

    const TypeInfo* base = nullptr;
    std::vector<FieldInfo> fields;          // without those of the base
    std::deque<ScriptMember> members;       // without those of the base; scripts keep their addresses
    std::vector<std::string> extensions;    // names of the extensions that have added members
    void* (*create)() = nullptr;            // null for abstract classes
    std::vector<const TypeInfo*> needs;     // component types that must be on the same object
    std::optional<int> frameOrder;          // components with lower numbers are updated first
    ComponentCalls calls;
    bool isOnePerObject = false;
    bool isStatic = false;          // a library of functions without instances
    bool takesFunctions = false;    // a callback type, for which scripts may pass a function

    // The metatable of this type in the script state with this number.
    mutable std::uint32_t scriptState = 0;
    mutable int scriptTable = 0;

    // Cached result of `HasReferences`, and the edition of all fields and bases for which it is valid.
    inline static int edition = 1;
    mutable int searchedEdition = 0;
    mutable bool hasReferences = false;

    bool Is(const TypeInfo& other) const {
        for (const TypeInfo* type = this; type; type = type->base)
            if (type == &other) return true;
        return false;
    }
    /// The order of this class or of the nearest base that has one; otherwise 0.
    int GetFrameOrder() const;
    /// The class of which an object can have only one instance: this one or its nearest such base. Null if there is no limit.
    const TypeInfo* FindOnePerObject() const;

    void SetBase(const TypeInfo& type);
    /// Throws if there is a field with this name.
    void AddField(std::string_view fieldName, const ValueType& value, std::size_t offset);
    /// Not a template, as every bound function calls it.
    void AddMember(std::string_view memberName, ScriptMember::Kind kind, int (*call)(lua_State*, const ScriptMember&),
                   bool (*suits)(lua_State*, const ScriptMember&), int fewest, int most, const BoundValue& target,
                   const NumberAccess* numbers = nullptr);
};

/// The only record of class T. It is empty until T is described.
template <class T>
inline TypeInfo typeInfo{typeid(T*)};

template <class T>
const TypeInfo& TypeOf() {
    return typeInfo<std::remove_cv_t<T>>;
}

}    // namespace engine
