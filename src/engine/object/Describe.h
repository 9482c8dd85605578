#pragma once

#include <algorithm>

#include "engine/lua/Delegate.h"    // without it, callbacks would be passed to scripts as plain records
#include "engine/object/Component.h"
#include "engine/object/ValueType.h"

namespace engine {

/// Describes a class once for all uses: content files, cloning, settings and scripts. Write this in the class's .cpp:
///     void Follower::Describe() {
///         Description<Follower>("Follower")
///             .Base<Component>()
///             .Field("target", &Follower::target)
///             .Field("speed", &Follower::speed)
///             .Method("Jump", &Follower::Jump, 1.0f);    // the last parameter may be left out
///     }
/// A function in each folder calls all of these, in any order. Describing a class again changes nothing, but throws if the name
/// is another one. The described base must be the first base class.
template <class T>
class Description {
    using Kind = ScriptMember::Kind;

public:
    explicit Description(std::string name) : type(typeInfo<T>), isNew(type.Register(std::move(name))) {
        if (!isNew) return;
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
                          .animation = Overrides(&T::OnAnimate),
                          .lateFrame = Overrides(&T::OnLateFrame),
                          .application = Overrides(&T::OnFocus) || Overrides(&T::OnPause) || Overrides(&T::OnQuit),
                          .parentChanged = Overrides(&T::OnParentChanged),
                          .childrenChanged = Overrides(&T::OnChildrenChanged)};
        }
    }

    template <class B>
    Description& Base() {
        static_assert(std::is_base_of_v<B, T> && !std::is_same_v<B, T>, "The class does not derive from the one given to Base.");
        if (isNew) {
            // One untyped pointer to an object is used for all its classes, so the base must have the same address.
            T* const somewhere = reinterpret_cast<T*>(std::uintptr_t{4096});
            if (static_cast<void*>(static_cast<B*>(somewhere)) != static_cast<void*>(somewhere))
                throw std::logic_error(type.name + ": the described base must come first");
            type.SetBase(TypeOf<B>());
        }
        return *this;
    }

    /// Stored in content, copied by clones, read and written by scripts.
    template <class M>
    Description& Field(std::string_view name, M field) {
        if constexpr (IsStorable<M>()) Stored(name, field).Variable(name, field);
        return *this;
    }
    /// The same, but scripts write it through a function.
    template <class M, class S>
    Description& Field(std::string_view name, M field, S setter) {
        if constexpr (IsStorable<M>()) Stored(name, field).AddField(name, Kind::Getter, field);
        return Add<Kind::Setter>(name, setter);
    }
    /// Stored in content and copied by clones, but not for scripts.
    template <class M>
    Description& Stored(std::string_view name, M field) {
        if constexpr (IsStorable<M>())
            if (isNew) type.AddField(name, ValueTypeOf<TypeOfField<M>>(), OffsetOf(field));
        return *this;
    }
    /// For scripts alone, not stored.
    template <class M>
    Description& Variable(std::string_view name, M field) {
        if constexpr (IsField<M>()) AddField(name, Kind::Getter, field).AddField(name, Kind::Setter, field);
        return *this;
    }

    /// An event or a record that scripts change in place: `button.onClick:AddListener(f)`.
    template <class M>
    Description& Part(std::string_view name, M field) {
        static_assert(std::is_base_of_v<Object, T>,
                      "Only an Object can have a Part: scripts must notice when its owner is gone.");
        if constexpr (IsField<M>() && std::is_base_of_v<Object, T>)
            Add<Kind::Getter>(name, [field](T& self) { return lua::PartOf<TypeOfField<M>>{self.GetLife(), &(self.*field)}; });
        return *this;
    }

    // For scripts. A function may be a member or take `T&` first. Defaults are for the last parameters.
    template <class G>
    Description& Property(std::string_view name, G getter) {
        return Add<Kind::Getter>(name, getter);
    }
    template <class G, class S>
    Description& Property(std::string_view name, G getter, S setter) {
        Add<Kind::Getter>(name, getter);
        return Add<Kind::Setter>(name, setter);
    }
    template <class F, class... Defaults>
    Description& Method(std::string_view name, F function, Defaults... defaults) {
        return Add<Kind::Method>(name, function, std::move(defaults)...);
    }
    template <class F, class... Defaults>
    Description& Static(std::string_view name, F function, Defaults... defaults) {
        return Add<Kind::Static>(name, function, std::move(defaults)...);
    }
    template <class G>
    Description& StaticProperty(std::string_view name, G getter) {
        return Add<Kind::StaticGetter>(name, getter);
    }
    template <class G, class S>
    Description& StaticProperty(std::string_view name, G getter, S setter) {
        Add<Kind::StaticGetter>(name, getter);
        return Add<Kind::StaticSetter>(name, setter);
    }
    template <class F>
    Description& StaticVariable(std::string_view name, F* variable) {
        return StaticProperty(
            name, [variable] { return *variable; }, [variable](const F& value) { *variable = value; });
    }
    /// Scripts call the class to create an object: `Ray(origin, direction)`.
    template <class F, class... Defaults>
    Description& Constructor(F function, Defaults... defaults) {
        return Add<Kind::Constructor>(type.ShortName(), function, std::move(defaults)...);
    }
    /// "__add", "__eq", "__tostring" and so on.
    template <class F>
    Description& Operator(std::string_view name, F function) {
        return Add<Kind::Operator>(name, function);
    }

    /// Components get their frame calls in the order of this number, then by age. Derived classes inherit it, unless they set
    /// their own.
    Description& FrameOrder(int order) {
        if (isNew) type.frameOrder = order;
        return *this;
    }
    /// An object can have only one component of this class and its derived classes. A derived class that sets this itself is
    /// counted separately.
    Description& OnePerObject() {
        if (isNew) type.isOnePerObject = true;
        return *this;
    }
    /// Adding a component of this class, or of a derived one, adds a C first.
    template <class C>
    Description& Needs() {
        if (isNew) type.needs.push_back(&TypeOf<C>());
        return *this;
    }
    /// A class that only has static members.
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

    // Each mistake causes one `static_assert`. Code that would fail because of it is not compiled, so that no further errors
    // follow.
    template <class M>
    using TypeOfField = std::remove_reference_t<decltype(std::declval<T&>().*std::declval<M>())>;
    template <class M>
    static constexpr bool IsField() {
        constexpr bool isField = std::is_member_object_pointer_v<M> && std::is_invocable_v<M, T&>;
        static_assert(isField,
                      "A field is a data member of the class, like &Follower::speed; functions go to Property or Method.");
        return isField;
    }
    template <class M>
    static constexpr bool IsStorable() {
        if constexpr (IsField<M>()) {
            constexpr bool isStorable = detail::HasValueType<TypeOfField<M>>;
            static_assert(
                isStorable,
                "Content can't hold a field of this type: use a number, bool, text, enum, engine value, Ref or described "
                "record, or a std::vector (not of bool) or std::map by std::string of those.");
            return isStorable;
        }
        return false;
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
                           lua::FieldAccess<F>::Suits, 0, 0, BoundValue(OffsetOf(field)),
                           lua::FieldAccess<F>::FindNumbers(kind == Kind::Setter));
        return *this;
    }
    template <Kind kind, class F, class... Defaults>
    Description& Add(std::string_view name, F function, Defaults... defaults) {
        using Self = std::conditional_t<ScriptMember::HasSelf(kind), T, void>;
        if constexpr (lua::IsMember<Self, kind, F, sizeof...(Defaults)>())
            if (isNew) lua::Call<Self, F, Defaults...>::Add(type, name, kind, function, std::move(defaults)...);
        return *this;
    }

    TypeInfo& type;
    bool isNew;
};

/// Adds members for scripts to a class that another folder describes. An extension with the same name is added only once.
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

/// The described class with that name, full or short. Throws if there is none, or several.
const TypeInfo& FindType(std::string_view name);

/// Describes the classes of this folder and the basic records: vectors, colours, rectangles and so on.
void DescribeObjects();

}    // namespace engine
