#pragma once

#include <string>
#include <unordered_map>

#include "core/util/Signal.h"
#include "engine/animation/Animator.h"

namespace client {

/// Passes the events of an animator's states on to listeners, by name. The component is added beside the animator with the first
/// listener; see `AnimatorExtensions`.
class AnimatorEventDispatcher final : public Component {
public:
    static void Describe();

    /// Gets the parameter of the event, and the state that sent it.
    using EventDelegate = Callback<void(const std::string&, const AnimatorStateInfo&)>;

    SignalHandle ListenEvent(const std::string& eventName, const EventDelegate& eventDelegate);
    /// Calls `complete` for the next event only.
    void WaitEvent(const std::string& eventName, const EventDelegate& complete);
    /// For a routine: `co_await dispatcher.WaitEvent("exit")`.
    Wait WaitEvent(const std::string& eventName);
    void DispatchEvent(const std::string& eventName, const std::string& param, const AnimatorStateInfo& stateInfo) const;

private:
    std::unordered_map<std::string, Signal> eventTable;
};

/// Calls the dispatcher of an animator, which is added first if there is none:
///     AnimatorExtensions::WaitEvent(animator, "exit", [=](const std::string&, const AnimatorStateInfo&) { Close(); });
class AnimatorExtensions {
public:
    static void Describe();

    using EventDelegate = AnimatorEventDispatcher::EventDelegate;
    static SignalHandle ListenEvent(Animator& animator, const std::string& eventName, const EventDelegate& eventDelegate);
    static void WaitEvent(Animator& animator, const std::string& eventName, const EventDelegate& complete);
    static Wait WaitEvent(Animator& animator, const std::string& eventName);
    /// The clip that plays in place of the controller's clip of that name; null if there is none.
    static AnimationClip* GetAnimationClip(const Animator& animator, const std::string& name);
};

}    // namespace client
