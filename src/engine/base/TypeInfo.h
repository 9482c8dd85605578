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

/// How clips reach a member, without a script: what it gives or takes is a row of up to four numbers.
struct NumberAccess {
    int count;
    bool isRotation;
    void (*run)(void* object, const struct ScriptMember& member, float* numbers);    // a getter fills them, others take them
};

/// Something that scripts see of a class. `call` reads its arguments from the script stack and pushes its results.
struct ScriptMember {
    enum class Kind : std::uint8_t { Method, Getter, Setter, Static, StaticGetter, StaticSetter, Constructor, Operator };
    static constexpr bool HasSelf(Kind kind) { return kind == Kind::Method || kind == Kind::Getter || kind == Kind::Setter; }

    std::string name;
    Kind kind = Kind::Method;
    int (*call)(lua_State* lua, const ScriptMember& member) = nullptr;
    /// Whether the arguments on the stack suit this member; decides between members of one name. Members with the same
    /// parameters share it.
    bool (*suits)(lua_State* lua, const ScriptMember& member) = nullptr;
    int fewest = 0, most = 0;    // arguments, without the object itself
    BoundValue target;           // what `call` needs: a member pointer, a function, defaults
    const struct TypeInfo* owner = nullptr;
    const NumberAccess* numbers = nullptr;    // none when it deals with anything else
};

/// Which calls of a component its class overrides; the others cost nothing.
struct ComponentCalls {
    bool life = false;    // created, enabled, disabled, destroyed
    bool start = false, frame = false, animation = false, lateFrame = false, application = false;
    bool parentChanged = false, childrenChanged = false;
    bool IsTimed() const { return start || frame || animation || lateFrame || application; }
};

/// What the program knows about one of its classes. `Description` fills it, once a process. It holds only what the class's own
/// description says: what follows from other classes is looked up when it is needed, so that they may be described in any order.
struct TypeInfo : Named<TypeInfo> {
    explicit TypeInfo(const std::type_info& pointerType);
    ~TypeInfo();

    const TypeInfo* base = nullptr;
    std::vector<FieldInfo> fields;          // its own, without those of the base
    std::deque<ScriptMember> members;       // likewise; the scripts keep their addresses
    std::vector<std::string> extensions;    // names of those who added members
    void* (*create)() = nullptr;            // none for abstract classes
    std::vector<const TypeInfo*> needs;     // component types that it needs beside it
    std::optional<int> frameOrder;          // lower numbers get their frame call first
    ComponentCalls calls;
    bool isOnePerObject = false;
    bool isStatic = false;          // a library of functions; nobody makes one
    bool takesFunctions = false;    // a callback type: scripts may pass a function where one is taken

    // Where the script state with this number keeps the metatable of this type.
    mutable std::uint32_t scriptState = 0;
    mutable int scriptTable = 0;

    // What `HasReferences` has found, and for which edition of all fields and bases.
    inline static int edition = 1;
    mutable int searchedEdition = 0;
    mutable bool hasReferences = false;

    bool Is(const TypeInfo& other) const {
        for (const TypeInfo* type = this; type; type = type->base)
            if (type == &other) return true;
        return false;
    }
    /// Its own, or that of the nearest base that has one; else 0.
    int GetFrameOrder() const;
    /// The class of which an object can have only one, itself or the nearest such base; null when it can have many.
    const TypeInfo* FindOnePerObject() const;

    void SetBase(const TypeInfo& type);
    /// Throws when it has one of that name.
    void AddField(std::string_view fieldName, const ValueType& value, std::size_t offset);
    /// Out of line, as every bound function comes by here.
    void AddMember(std::string_view memberName, ScriptMember::Kind kind, int (*call)(lua_State*, const ScriptMember&),
                   bool (*suits)(lua_State*, const ScriptMember&), int fewest, int most, const BoundValue& target,
                   const NumberAccess* numbers = nullptr);
};

/// The one record of class T. It is empty until T has been described.
template <class T>
inline TypeInfo typeInfo{typeid(T*)};

template <class T>
const TypeInfo& TypeOf() {
    return typeInfo<std::remove_cv_t<T>>;
}

}    // namespace engine
