#pragma once

#include <algorithm>

#include "engine/lua/Delegate.h"    // without it callbacks would cross as plain records
#include "engine/object/Component.h"
#include "engine/object/ValueType.h"

namespace engine {

/// Describes a class once for everybody: content files, cloning, settings and scripts. It stands in the class's .cpp:
///     void Follower::Describe() {
///         Description<Follower>("Follower")
///             .Base<Component>()
///             .Field("target", &Follower::target)
///             .Field("speed", &Follower::speed)
///             .Method("Jump", &Follower::Jump, 1.0f);    // the last parameter may be left out
///     }
/// A list in each folder calls these; doing it again changes nothing. The first base class must be the described one.
template <class T>
class Description {
    using Kind = ScriptMember::Kind;

public:
    explicit Description(std::string name) : type(typeInfo<T>), isNew(!type.IsDescribed()) {
        if (!isNew) return;
        type.name = std::move(name);
        if constexpr (std::is_base_of_v<Object, T>) {
            if constexpr (std::is_default_constructible_v<T>)
                type.create = []() -> void* { return static_cast<Object*>(ObjectFactory::New<T>()); };
        } else if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>) {
            type.create = []() -> void* { return new T(); };
        }
        if constexpr (std::is_base_of_v<Component, T>) {
            type.calls = {.life = Overrides(&T::OnCreated) || Overrides(&T::OnEnabled) || Overrides(&T::OnDisabled) ||
                                  Overrides(&T::OnDestroyed),
                          .start = Overrides(&T::OnStart),
                          .frame = Overrides(&T::OnFrame),
                          .lateFrame = Overrides(&T::OnLateFrame),
                          .application = Overrides(&T::OnFocus) || Overrides(&T::OnPause) || Overrides(&T::OnQuit),
                          .parentChanged = Overrides(&T::OnParentChanged),
                          .childrenChanged = Overrides(&T::OnChildrenChanged)};
        }
        TypeInfo::Register(type);
    }

    template <class B>
    Description& Base() {
        static_assert(std::is_base_of_v<B, T>);
        if (isNew) {
            // Objects are found through one pointer, whatever class it is asked for.
            T* const somewhere = reinterpret_cast<T*>(std::uintptr_t{4096});
            if (static_cast<void*>(static_cast<B*>(somewhere)) != static_cast<void*>(somewhere))
                throw std::logic_error(type.name + ": the described base must come first");
            type.base = &TypeOf<B>();
            type.hasReferences |= type.base->hasReferences;
            type.needs.insert(type.needs.begin(), type.base->needs.begin(), type.base->needs.end());
        }
        return *this;
    }

    /// Stored in content, copied by clones, read and written by scripts.
    template <class F, class C>
    Description& Field(std::string_view name, F C::*field) {
        Stored(name, field);
        AddField(name, Kind::Getter, field);
        return AddField(name, Kind::Setter, field);
    }
    /// The same, but scripts write it through a function.
    template <class F, class C, class S>
    Description& Field(std::string_view name, F C::*field, S setter) {
        Stored(name, field);
        AddField(name, Kind::Getter, field);
        return Add(name, Kind::Setter, setter);
    }
    /// Stored in content and copied, but not for scripts.
    template <class F, class C>
    Description& Stored(std::string_view name, F C::*field) {
        if (isNew) {
            type.fields.push_back({std::string(name), &ValueTypeOf<F>(), OffsetOf(field)});
            type.hasReferences |= ValueTypeOf<F>().HasReferences();
        }
        return *this;
    }
    /// For scripts alone, not stored.
    template <class F, class C>
    Description& Variable(std::string_view name, F C::*field) {
        AddField(name, Kind::Getter, field);
        return AddField(name, Kind::Setter, field);
    }

    /// An event or a record that scripts work on in place: `button.onClick:AddListener(f)`.
    template <class F, class C>
    Description& Part(std::string_view name, F C::*field) {
        static_assert(std::is_base_of_v<Object, T>);
        return Add(name, Kind::Getter, [field](T& self) { return lua::PartOf<F>{self.GetLife(), &(self.*field)}; });
    }

    // For scripts. A function may be a member or take `T&` first; defaults serve the last parameters.
    template <class G>
    Description& Property(std::string_view name, G getter) {
        return Add(name, Kind::Getter, getter);
    }
    template <class G, class S>
    Description& Property(std::string_view name, G getter, S setter) {
        Add(name, Kind::Getter, getter);
        return Add(name, Kind::Setter, setter);
    }
    template <class F, class... Defaults>
    Description& Method(std::string_view name, F function, Defaults... defaults) {
        return Add(name, Kind::Method, function, std::move(defaults)...);
    }
    template <class F, class... Defaults>
    Description& Static(std::string_view name, F function, Defaults... defaults) {
        return AddStatic(name, Kind::Static, function, std::move(defaults)...);
    }
    template <class G>
    Description& StaticProperty(std::string_view name, G getter) {
        return AddStatic(name, Kind::StaticGetter, getter);
    }
    template <class G, class S>
    Description& StaticProperty(std::string_view name, G getter, S setter) {
        AddStatic(name, Kind::StaticGetter, getter);
        return AddStatic(name, Kind::StaticSetter, setter);
    }
    template <class F>
    Description& StaticVariable(std::string_view name, F* variable) {
        return StaticProperty(name, [variable] { return *variable; }, [variable](const F& value) { *variable = value; });
    }
    /// Scripts make one by calling the class: `Ray(origin, direction)`.
    template <class F, class... Defaults>
    Description& Constructor(F function, Defaults... defaults) {
        return AddStatic(type.ShortName(), Kind::Constructor, function, std::move(defaults)...);
    }
    /// "__add", "__eq", "__tostring" and so on.
    template <class F>
    Description& Operator(std::string_view name, F function) {
        return AddStatic(name, Kind::Operator, function);
    }

    /// Frame calls come by this number, then by age.
    Description& FrameOrder(int order) {
        if (isNew) type.frameOrder = order;
        return *this;
    }
    Description& OnePerObject() {
        if (isNew) type.isOnePerObject = true;
        return *this;
    }
    /// Adding the component, or one of a derived class, adds this one first.
    template <class C>
    Description& Needs() {
        if (isNew) type.needs.push_back(&TypeOf<C>());
        return *this;
    }
    /// A library of functions.
    Description& StaticOnly() {
        if (isNew) type.isStatic = true;
        return *this;
    }

protected:
    Description(TypeInfo& type, bool isNew) : type(type), isNew(isNew) {}

private:
    template <class C, class R, class... Args>
    static constexpr bool Overrides(R (C::*)(Args...)) {
        return !std::is_base_of_v<C, Component>;
    }

    template <class F, class C>
    static std::size_t OffsetOf(F C::*field) {
        alignas(T) static char room[sizeof(T)];
        const T* object = reinterpret_cast<const T*>(room);
        return static_cast<std::size_t>(reinterpret_cast<const char*>(&(object->*field)) - room);
    }
    template <class F, class C>
    Description& AddField(std::string_view name, Kind kind, F C::*field) {
        if (isNew)
            type.AddMember(name, kind, kind == Kind::Getter ? lua::FieldAccess<F>::Get : lua::FieldAccess<F>::Set,
                           lua::FieldAccess<F>::Suits, 0, 0, BoundValue(OffsetOf(field)));
        return *this;
    }
    template <class F, class... Defaults>
    Description& Add(std::string_view name, Kind kind, F function, Defaults... defaults) {
        if (isNew) lua::Call<T, F, Defaults...>::Add(type, name, kind, function, std::move(defaults)...);
        return *this;
    }
    template <class F, class... Defaults>
    Description& AddStatic(std::string_view name, Kind kind, F function, Defaults... defaults) {
        if (isNew) lua::Call<void, F, Defaults...>::Add(type, name, kind, function, std::move(defaults)...);
        return *this;
    }

    TypeInfo& type;
    bool isNew;
};

/// Puts other functions behind a property that a class already offers to scripts.
template <class T, class G, class S>
void ReplaceProperty(const std::string& name, G getter, S setter) {
    TypeInfo& type = typeInfo<T>;
    for (ScriptMember& member : type.members) {
        if (member.name != name) continue;
        if (member.kind == ScriptMember::Kind::Getter) member = lua::Call<T, G>::Make(name, member.kind, &type, getter);
        if (member.kind == ScriptMember::Kind::Setter) member = lua::Call<T, S>::Make(name, member.kind, &type, setter);
    }
}

/// Gives the scripts more members of a class that another folder describes. Under one name it is done once.
///     Extension<Transform>("TransformExtensions").Method("FindByName", &FindByName);
template <class T>
class Extension : public Description<T> {
public:
    explicit Extension(const std::string& name) : Description<T>(typeInfo<T>, IsNew(name)) {}

private:
    static bool IsNew(const std::string& name) {
        std::vector<std::string>& known = typeInfo<T>.extensions;
        if (std::find(known.begin(), known.end(), name) != known.end()) return false;
        known.push_back(name);
        return true;
    }
};

/// The described class with that name, short or full; throws when there is none.
const TypeInfo& FindType(std::string_view name);

/// Describes the classes of this folder and the basic records: vectors, colours, rectangles and so on.
void DescribeObjects();

}    // namespace engine
