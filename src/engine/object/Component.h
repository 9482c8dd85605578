#pragma once

#include "engine/base/Routine.h"
#include "engine/object/Object.h"

namespace engine {

class SceneObject;
class Transform;

/// A piece of behaviour on a scene object. Its life, as far as it is overridden:
///     OnCreated     once, when its object is first active in the scene
///     OnEnabled     each time it starts to count
///     OnStart       once, before its first frame call
///     OnFrame       every frame
///     OnAnimate     after all frame calls, routines and tweens: here clips move objects
///     OnLateFrame   after all of those
///     OnDisabled    each time it stops counting
///     OnDestroyed   once; a component that never was created gets neither this nor anything else
/// Both first calls run inside the call that causes them. An exception ends one call and is logged.
class Component : public Object {
public:
    static void Describe();

    SceneObject& owner;

    Transform& GetTransform() const;

    /// Its own switch; it counts when its object is active in the scene too.
    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return isCalled ? isRunning : IsOn(); }

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStart() {}
    virtual void OnFrame() {}
    virtual void OnAnimate() {}
    virtual void OnLateFrame() {}
    virtual void OnDisabled() {}
    virtual void OnParentChanged() {}      // its object, or one above, has another parent
    virtual void OnChildrenChanged() {}    // children of its object came, went or changed places
    virtual void OnFocus(bool /*hasFocus*/) {}
    virtual void OnPause(bool /*isPaused*/) {}
    virtual void OnQuit() {}

    /// Runs a function over several frames. It ends with the component, or when its object is deactivated.
    int StartRoutine(Routine routine);
    void StopRoutine(int handle);
    void StopAllRoutines();

protected:
    Component();
    ~Component() override;

private:
    friend class SceneObject;
    friend class FrameCalls;
    friend class Cloner;
    friend void Destroy(Object*);

    bool IsOn() const;
    void StopForDestroy();
    void Activate();    // created and enabled, as far as they are due
    void Deactivate();
    void TellDestroyed();

    std::unique_ptr<Routines> routines;
    Component* nextCalled = nullptr;    // on the same object
    const ComponentCalls hears;
    bool isCalled = false;    // hears of being switched; the others are simply on while their object is active
    bool isEnabled = true;
    bool isCreated = false;
    bool isRunning = false;    // between enabled and disabled
    bool isStarted = false;
    bool isDestroying = false;
    bool isListed = false;    // gets frame calls
};

}    // namespace engine
