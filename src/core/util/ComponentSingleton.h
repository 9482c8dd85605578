#pragma once

#include <string>

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// A component on a new object of its own that survives scene loads.
template <class T>
T& AddKeptComponent(std::string name) {
    SceneObject& object = SceneObject::Create(std::move(name));
    object.isKeptAcrossScenes = true;
    return *object.AddComponent<T>();
}

/// A service that must be a component. The first `Instance()` creates it, on an object named after the class. After that
/// object has been destroyed, the next call creates another.
///     class AudioManager final : public ComponentSingleton<AudioManager> { ... };
/// An override of `OnDestroyed` or `OnQuit` must call the one here.
template <class T>
class ComponentSingleton : public Component {
public:
    static T& Instance() {
        if (!instance) instance = &AddKeptComponent<T>(std::string(TypeOf<T>().ShortName()));
        return *instance;
    }
    /// Does not create the instance.
    static bool InstanceExisted() { return static_cast<bool>(instance); }

    void OnDestroyed() override { instance = nullptr; }
    void OnQuit() override {
        if (instance) DestroyNow(&instance->owner);
    }

private:
    static inline Ref<T> instance;
};

}    // namespace client
