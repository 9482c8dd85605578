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

/// A service that has to be a component. The first `Instance()` makes it, on an object named after the class; once that
/// is destroyed the next one makes another.
///     class AudioManager final : public ComponentSingleton<AudioManager> { ... };
/// An override of `OnDestroyed` or `OnQuit` calls the one here.
template <class T>
class ComponentSingleton : public Component {
public:
    static T& Instance() {
        if (!instance) instance = &AddKeptComponent<T>(std::string(TypeOf<T>().ShortName()));
        return *instance;
    }
    /// Makes none.
    static bool InstanceExisted() { return static_cast<bool>(instance); }

    void OnDestroyed() override { instance = nullptr; }
    void OnQuit() override {
        if (instance) DestroyNow(&instance->owner);
    }

private:
    static inline Ref<T> instance;
};

}    // namespace client
