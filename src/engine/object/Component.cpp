/*
 * Turns the enabled switch and the state of the owner into paired callbacks. `Activate` and
 * `Deactivate` are the two transitions: they set the state flags before they call out, so code
 * that re-enters from a callback sees the new state. While it runs, a component is registered with
 * `FrameCalls` if it has timed calls or routines.
 */
#include "engine/object/Component.h"

#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

template <auto call>
void CallGuarded(Component& component, const char* what) {
    try {
        (component.*call)();
    } catch (const std::exception& exception) {
        Log::Exception(component.GetType().name + " " + what, exception);
    }
}

}    // namespace

SceneObject* pendingOwner = nullptr;    // owner of the component that is being constructed

void Component::Describe() {
    Description<Component>("Component")
        .Base<Object>()
        .Stored("enabled", &Component::isEnabled)
        .Property("enabled", &Component::IsEnabled, &Component::SetEnabled)
        .Property("isActiveAndEnabled", &Component::IsActiveAndEnabled)
        .Property("sceneObject", [](Component& self) { return &self.owner; })
        .Property("transform", [](Component& self) { return &self.GetTransform(); });
}

Component::Component() : owner(*pendingOwner), overriddenCalls(GetType().calls) {}

Component::~Component() = default;

Transform& Component::GetTransform() const { return owner.GetTransform(); }

bool Component::IsOn() const { return isEnabled && owner.IsActive(); }

// The flag changes first because `Activate` reads it. Switching on under an inactive owner only
// stores the flag.
void Component::SetEnabled(bool enabled) {
    if (isEnabled == enabled || isDestroying) return;
    isEnabled = enabled;
    if (enabled && owner.IsActive())
        Activate();
    else if (!enabled)
        Deactivate();
}

void Component::Activate() {
    const auto isDue = [&] { return isCalled && !isRunning && !isDestroying && !owner.isDestroying && owner.IsActive(); };
    if (!isDue()) return;
    // The flag is set before the call, so a nested `Activate` can't repeat `OnCreated`. A disabled
    // component gets this far too: it is created, but not enabled.
    if (!std::exchange(isCreated, true) && overriddenCalls.life) {
        CallGuarded<&Component::OnCreated>(*this, "created");
        if (!isDue()) return;    // that call may have switched it on already, or destroyed it
    }
    if (!isEnabled) return;
    isRunning = true;
    if (overriddenCalls.IsTimed() || routines) FrameCalls::Add(*this);
    if (overriddenCalls.life) CallGuarded<&Component::OnEnabled>(*this, "enabled");
}

void Component::Deactivate() {
    if (!isRunning) return;
    isRunning = false;
    FrameCalls::Remove(*this);
    if (overriddenCalls.life) CallGuarded<&Component::OnDisabled>(*this, "disabled");
}

void Component::TellDestroyed() {
    // A component that was never created has nothing to end here, and a second call does nothing.
    if (std::exchange(isCreated, false) && overriddenCalls.life) CallGuarded<&Component::OnDestroyed>(*this, "destroyed");
}

// `isRunning` stays as it is, so a `Deactivate` that follows still calls `OnDisabled`.
void Component::StopForDestroy() {
    if (isDestroying) return;
    isDestroying = true;
    FrameCalls::Remove(*this);
}

int Component::StartRoutine(Routine routine) {
    // Inside `OnCreated` the component is not running yet; this test lets it start routines there
    // all the same. A result of 0 means that nothing was started.
    const bool isBeingCreated = isCreated && !isDestroying && IsOn();
    if (!IsActiveAndEnabled() && !isBeingCreated) return 0;
    if (!isCalled) {
        owner.AddCalled(*this);    // so that its routines end when it is disabled
        Activate();
    }
    if (!routines) {
        routines = std::make_unique<Routines>();
        if (isRunning) FrameCalls::AddRoutines(*this);    // otherwise `Activate` does it
    }
    return routines->Start(std::move(routine));
}

void Component::StopRoutine(int handle) {
    if (routines) routines->Stop(handle);
}

void Component::StopAllRoutines() {
    if (routines) routines->StopAll();
}

}    // namespace engine
