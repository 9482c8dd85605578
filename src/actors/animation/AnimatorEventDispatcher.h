#pragma once

#include <string>
#include <unordered_map>

#include "core/util/Signal.h"
#include "engine/animation/Animator.h"

namespace client {

/// Who hears what the states of an animator tell, by the names of the events. It stands beside the animator once somebody
/// listens; see `AnimatorExtensions`.
class AnimatorEventDispatcher final : public Component {
public:
    static void Describe();

    /// The parameter of the event, and the state that told it.
    using EventDelegate = Callback<void(const std::string&, const AnimatorStateInfo&)>;

    SignalHandle ListenEvent(const std::string& eventName, const EventDelegate& eventDelegate);
    /// Only the next time.
    void WaitEvent(const std::string& eventName, const EventDelegate& complete);
    /// For a routine: `co_await dispatcher.WaitEvent("exit")`.
    Wait WaitEvent(const std::string& eventName);
    void DispatchEvent(const std::string& eventName, const std::string& param, const AnimatorStateInfo& stateInfo) const;

private:
    std::unordered_map<std::string, Signal> eventTable;
};

/// The same for an animator, which gets a dispatcher when it has none:
///     AnimatorExtensions::WaitEvent(animator, "exit", [=](const std::string&, const AnimatorStateInfo&) { Close(); });
class AnimatorExtensions {
public:
    static void Describe();

    using EventDelegate = AnimatorEventDispatcher::EventDelegate;
    static SignalHandle ListenEvent(Animator& animator, const std::string& eventName, const EventDelegate& eventDelegate);
    static void WaitEvent(Animator& animator, const std::string& eventName, const EventDelegate& complete);
    static Wait WaitEvent(Animator& animator, const std::string& eventName);
    /// What plays in place of the controller's clip of that name; null when there is none.
    static AnimationClip* GetAnimationClip(const Animator& animator, const std::string& name);
};

}    // namespace client
