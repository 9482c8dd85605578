/*
 * Delivers named events to listeners through one signal per name. Listening creates the signal,
 * and dispatching packs the parameter and the state into untyped arguments that each listener's
 * wrapper unpacks again. Waiting is built on listening: the callback form removes itself at the
 * first event, and the routine form uses that callback to raise a flag. The extension functions
 * add the dispatcher to the animator's object when it is needed.
 */
#include "actors/animation/AnimatorEventDispatcher.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void AnimatorEventDispatcher::Describe() {
    Description<AnimatorEventDispatcher>("Zolten.AnimatorEventDispatcher").Base<Component>().OnePerObject();
}

SignalHandle AnimatorEventDispatcher::ListenEvent(const std::string& eventName, const EventDelegate& eventDelegate) {
    return eventTable[eventName].Add([eventDelegate](const SignalArguments& arguments) {
        // Types and order must match what `DispatchEvent` packs, parameter first and then state; a
        // wrong type makes the cast throw.
        eventDelegate(std::any_cast<const std::string&>(arguments[0]), std::any_cast<const AnimatorStateInfo&>(arguments[1]));
    });
}

void AnimatorEventDispatcher::WaitEvent(const std::string& eventName, const EventDelegate& complete) {
    // The lambda needs its own handle, which exists only after `ListenEvent` returns. Both share
    // this object, so the handle assigned afterwards is the one the lambda disposes of.
    const auto handle = std::make_shared<SignalHandle>();
    *handle = ListenEvent(eventName, [handle, complete](const std::string& param, const AnimatorStateInfo& stateInfo) {
        const EventDelegate last = complete;    // a copy, as `Dispose` destroys this lambda
        // Removed before the callback runs, so that a callback which raises the same event again
        // is not called twice.
        handle->Dispose();
        last(param, stateInfo);
    });
}

Wait AnimatorEventDispatcher::WaitEvent(const std::string& eventName) {
    // Shared, because the listener and the waiting condition both outlive this call. The flag
    // stays true, so a routine that checks it later still sees the event.
    const auto isRaised = std::make_shared<bool>(false);
    WaitEvent(eventName, [isRaised](const std::string&, const AnimatorStateInfo&) { *isRaised = true; });
    return Until([isRaised] { return *isRaised; });
}

void AnimatorEventDispatcher::DispatchEvent(const std::string& eventName, const std::string& param,
                                            const AnimatorStateInfo& stateInfo) const {
    // A plain lookup, so that events nobody has listened for leave no empty signal in the table.
    if (const auto event = eventTable.find(eventName); event != eventTable.end()) event->second.Invoke({param, stateInfo});
}

void AnimatorExtensions::Describe() {
    Extension<Animator>("Zolten.AnimatorExtensions")
        .Method("ListenEvent", &ListenEvent)
        .Method("WaitEvent",
                [](Animator& self, const std::string& name, const EventDelegate& complete) { WaitEvent(self, name, complete); })
        .Method("GetAnimationClip", [](Animator& self, const std::string& name) { return GetAnimationClip(self, name); });
}

SignalHandle AnimatorExtensions::ListenEvent(Animator& animator, const std::string& eventName,
                                             const EventDelegate& eventDelegate) {
    return animator.owner.GetOrAddComponent<AnimatorEventDispatcher>()->ListenEvent(eventName, eventDelegate);
}

void AnimatorExtensions::WaitEvent(Animator& animator, const std::string& eventName, const EventDelegate& complete) {
    animator.owner.GetOrAddComponent<AnimatorEventDispatcher>()->WaitEvent(eventName, complete);
}

Wait AnimatorExtensions::WaitEvent(Animator& animator, const std::string& eventName) {
    return animator.owner.GetOrAddComponent<AnimatorEventDispatcher>()->WaitEvent(eventName);
}

AnimationClip* AnimatorExtensions::GetAnimationClip(const Animator& animator, const std::string& name) {
    if (!animator.controller) return nullptr;
    // The name is compared with the controller's own clip, not with the one that replaces it, and
    // the first match decides.
    for (const Ref<AnimationClip>& clip : animator.controller->GetClips())
        if (clip && clip->name == name) return animator.overrides ? animator.overrides->Find(clip.Get()) : clip.Get();
    return nullptr;
}

}    // namespace client
