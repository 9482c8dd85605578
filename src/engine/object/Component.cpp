#include "engine/object/Component.h"

#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

void CallGuarded(Component& component, const char* what, void (Component::*call)()) {
    try {
        (component.*call)();
    } catch (const std::exception& exception) {
        Log::Exception(component.GetType().name + " " + what, exception);
    }
}

}    // namespace

SceneObject* pendingOwner = nullptr;    // of the component that is being constructed

void Component::Describe() {
    Description<Component>("Component")
        .Base<Object>()
        .Stored("enabled", &Component::isEnabled)
        .Property("enabled", &Component::IsEnabled, &Component::SetEnabled)
        .Property("isActiveAndEnabled", &Component::IsActiveAndEnabled)
        .Property("gameObject", [](Component& self) { return &self.owner; })
        .Property("transform", [](Component& self) { return &self.GetTransform(); });
}

Component::Component() : owner(*pendingOwner) {}

Component::~Component() = default;

Transform& Component::GetTransform() const { return owner.GetTransform(); }

void Component::SetEnabled(bool enabled) {
    if (isEnabled == enabled || isDestroying) return;
    isEnabled = enabled;
    if (enabled && owner.IsActive())
        Activate();
    else if (!enabled)
        Deactivate();
}

void Component::Activate() {
    if (isRunning || isDestroying || !owner.IsActive()) return;
    if (!isCreated) {
        isCreated = true;
        CallGuarded(*this, "created", &Component::OnCreated);
    }
    // The call above may have switched it off, or destroyed it.
    if (!isEnabled || isRunning || isDestroying || !owner.IsActive() || !GetLife()->object) return;
    isRunning = true;
    FrameCalls::Add(*this);
    CallGuarded(*this, "enabled", &Component::OnEnabled);
}

void Component::Deactivate() {
    if (!isRunning) return;
    isRunning = false;
    FrameCalls::Remove(*this);
    CallGuarded(*this, "disabled", &Component::OnDisabled);
}

bool Component::StopForDestroy() {
    if (isDestroying) return false;
    isDestroying = true;
    FrameCalls::Remove(*this);
    return true;
}

int Component::StartRoutine(Routine routine) {
    if (!isRunning) return 0;
    if (!routines) {
        routines = std::make_unique<Routines>();
        FrameCalls::AddRoutines(*this);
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
