#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "engine/base/Ref.h"

namespace engine {

using ObjectId = std::int32_t;

/// Everything that can be destroyed while others still hold it: scene objects, components, textures, settings.
/// Others hold a `Ref`. An asset dies at the end of the frame in which its last `Ref` went; scene objects live until
/// they are destroyed. Make assets with `MakeAsset`. Main thread only.
class Object {
public:
    Object(const Object&) = delete;
    virtual ~Object();

    ObjectId GetId() const { return life->id; }
    const TypeInfo& GetType() const { return *life->type; }
    Life* GetLife() const { return life; }

    std::string name;

    /// Its described fields have been read from content or copied from another object.
    virtual void OnLoaded() {}
    /// It is being destroyed; references still find it. Give back what is large here: the memory of the object itself
    /// stays until the end of the frame, as somebody may be in the middle of a call.
    virtual void OnDestroyed() {}

    static int CountAlive();
    static std::map<std::string, int> CountByType();

protected:
    Object();

private:
    friend class ObjectFactory;
    Life* life;
    Object* next = nullptr;
    Object* previous = nullptr;
};

/// Constructs objects with the type that they were described as.
class ObjectFactory {
public:
    template <class T, class... Args>
    static T* New(Args&&... args) {
        pendingType = &TypeOf<T>();
        return new T(std::forward<Args>(args)...);
    }

private:
    friend class Object;
    static const TypeInfo* pendingType;
};

/// A new asset: it lives as long as somebody refers to it.
template <class T, class... Args>
Ref<T> MakeAsset(Args&&... args) {
    T* object = ObjectFactory::New<T>(std::forward<Args>(args)...);
    object->GetLife()->diesUnreferenced = true;
    return object;
}

/// Destroys at the end of the frame. Until then references still find the object, but it gets no more calls except
/// "disabled" and "destroyed". Doing it twice, or to nothing, is harmless. What is moved out of the tree meanwhile goes all
/// the same. A transform only goes with its object.
void Destroy(Object* object);
template <class T>
void Destroy(const Ref<T>& object) {
    Destroy(object.Get());
}
/// The same at once.
void DestroyNow(Object* object);
template <class T>
void DestroyNow(const Ref<T>& object) {
    DestroyNow(object.Get());
}

/// Carries out what waits for the end of the frame: destroys, and assets that nobody refers to any more.
void FinishDestroys();

/// Where the objects of each class hold an interface. The search through their bases is slow, so it is done once a class.
template <class Interface>
class InterfacePlaces {
public:
    static Interface* In(Object& object) {
        const std::size_t number = static_cast<std::size_t>(object.GetType().number);
        if (number >= places.size()) places.resize(number + 1, unknown);
        std::int32_t& place = places[number];
        if (place == unknown || number == 0) {
            auto* found = dynamic_cast<Interface*>(&object);
            place = found ? static_cast<std::int32_t>(reinterpret_cast<char*>(found) - reinterpret_cast<char*>(&object)) : none;
        }
        return place == none ? nullptr : reinterpret_cast<Interface*>(reinterpret_cast<char*>(&object) + place);
    }

private:
    static constexpr std::int32_t none = -1, unknown = -2;
    static inline std::vector<std::int32_t> places;    // by number of the class; 0 is for all without a description
};

/// Whether the object is, or derives from, a T. For interfaces and described classes alike.
template <class T>
T* As(Object* object) {
    if (!object) return nullptr;
    if constexpr (!std::is_base_of_v<Object, T>)
        return InterfacePlaces<T>::In(*object);
    else if constexpr (std::is_final_v<T>)
        return &object->GetType() == &TypeOf<T>() ? static_cast<T*>(object) : nullptr;
    else
        return object->GetType().Is(TypeOf<T>()) ? static_cast<T*>(object) : nullptr;
}

}    // namespace engine
