#pragma once

#include "engine/base/Routine.h"
#include "engine/object/Object.h"

namespace engine {

class SceneObject;
class Transform;

/// A piece of behaviour on a scene object. The scene calls these functions if they are overridden:
///     OnCreated     once, when its object is first active in the scene
///     OnEnabled     each time it becomes enabled and active
///     OnStart       once, before its first frame call
///     OnFrame       every frame
///     OnAnimate     after all frame calls, routines and tweens: here clips move objects
///     OnLateFrame   after all of those
///     OnDisabled    each time that ends
///     OnDestroyed   once; left out, like all others, if the object was never active
/// `OnCreated` and `OnEnabled` run inside the call that causes them. An exception is logged and ends one call only.
class Component : public Object {
public:
    static void Describe();

    SceneObject& owner;

    Transform& GetTransform() const;

    /// Its own switch. The component only runs while its object is active in the scene, too.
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
    virtual void OnParentChanged() {}      // its object, or one above, has a new parent
    virtual void OnChildrenChanged() {}    // children of its object were added, removed, reordered or switched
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
    void Activate();    // calls `OnCreated` and `OnEnabled` if they are due
    void Deactivate();
    void TellDestroyed();

    std::unique_ptr<Routines> routines;
    Component* nextCalled = nullptr;    // in the list that begins with `SceneObject::firstCalled`
    const ComponentCalls overriddenCalls;
    bool isCalled = false;    // whether it is in that list; others are simply on while their object is active
    bool isEnabled = true;
    bool isCreated = false;
    bool isRunning = false;    // between `OnEnabled` and `OnDisabled`
    bool isStarted = false;
    bool isDestroying = false;
    bool isListed = false;    // whether `FrameCalls` has it
};

}    // namespace engine
