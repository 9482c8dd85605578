#pragma once

#include <functional>
#include <stdexcept>
#include <type_traits>
#include <utility>

#include "engine/base/Lifetime.h"

namespace engine {

/// Thrown when a reference is used after its object was destroyed.
class MissingObject : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// The only kind of reference to an `Object`. It counts references, and reads as null once the object is destroyed.
///     if (target) owner.position = target->position;
/// Two null references are equal, whatever they once referred to. Main thread only.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    Ref(U* object) : life(object ? object->GetLife() : nullptr), pointer(object) {
        if (life) life->AddReference();
    }
    /// A reference to an interface or a part of an object; it becomes null when `owner` is destroyed.
    template <class Owner>
    Ref(T* part, Owner& owner) : life(owner.GetLife()), pointer(part) {
        life->AddReference();
    }
    Ref(const Ref& other) : life(other.life), pointer(other.pointer) {
        if (life) life->AddReference();
    }
    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    Ref(const Ref<U>& other) : Ref(other.Get()) {}
    Ref(Ref&& other) noexcept : life(std::exchange(other.life, nullptr)), pointer(other.pointer) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(life, other.life);
        std::swap(pointer, other.pointer);
        return *this;
    }
    ~Ref() {
        if (life) life->DropReference();
    }

    /// The object, or null if it is destroyed or there never was one.
    T* Get() const { return life && life->object ? pointer : nullptr; }
    explicit operator bool() const { return life && life->object; }
    T* operator->() const { return &Checked(); }
    T& operator*() const { return Checked(); }

    /// The id of the object, even after its destruction; 0 if there never was one.
    std::int32_t GetId() const { return life ? life->id : 0; }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

private:
    T& Checked() const {
        if (!life || !life->object) throw MissingObject(life ? "The object has been destroyed" : "The reference is null");
        return *pointer;
    }

    Life* life = nullptr;
    T* pointer = nullptr;
};

}    // namespace engine
