#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "engine/base/Ref.h"

namespace engine {

using ObjectId = std::int32_t;

/// Everything that can be destroyed while others still refer to it: scene objects, components, textures, settings. Refer to it
/// with a `Ref`. An asset is destroyed at the end of the frame in which its last `Ref` is released; scene objects exist until
/// they are destroyed. Create assets with `MakeAsset`. Main thread only.
class Object {
public:
    Object(const Object&) = delete;
    virtual ~Object();

    ObjectId GetId() const { return life->id; }
    const TypeInfo& GetType() const { return *life->type; }
    Life* GetLife() const { return life; }

    std::string name;

    /// Called when the described fields have been read from content or copied from another object.
    virtual void OnLoaded() {}
    /// Called when the object is destroyed; references still find it. Free everything large here: the memory of the object
    /// itself stays until the end of the frame, as one of its functions may still be running.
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

/// Creates an asset, which exists as long as something refers to it.
template <class T, class... Args>
Ref<T> MakeAsset(Args&&... args) {
    T* object = ObjectFactory::New<T>(std::forward<Args>(args)...);
    object->GetLife()->diesUnreferenced = true;
    return object;
}

/// Destroys an object at the end of the frame. Until then references still find it, but it gets no more calls except
/// `OnDisabled` and `OnDestroyed`. Destroying it twice, or destroying null, is harmless. What is moved out of a destroyed tree
/// before the end of the frame is destroyed all the same. A transform can only be destroyed with its object.
void Destroy(Object* object);
template <class T>
void Destroy(const Ref<T>& object) {
    Destroy(object.Get());
}
/// Destroys an object at once.
void DestroyNow(Object* object);
template <class T>
void DestroyNow(const Ref<T>& object) {
    DestroyNow(object.Get());
}

/// Destroys everything that waits for the end of the frame, and all assets that nothing refers to any more.
void FinishDestroys();

/// Where an interface is stored inside the objects of each class. `dynamic_cast` is slow, so it is called only once for each
/// class.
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
    static inline std::vector<std::int32_t> places;    // by the number of the class; all classes without a description share 0
};

/// The object as a T, or null if it is none. Works for interfaces and described classes alike.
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
