#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// An event that a state sends to the listeners of its animator.
struct AnimatorAction {
    static void Describe();
    std::string eventName, eventParam;

    void TriggerAction(Animator& animator, const AnimatorStateInfo& stateInfo) const;
};

/// Sends events when its state begins and ends.
class AnimatorStateBehaviour final : public StateBehaviour {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const override { return TypeOf<AnimatorStateBehaviour>(); }

    std::vector<AnimatorAction> enterActions, exitActions;

    void OnEnter(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;
    void OnExit(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;
};

/// Sends events at certain times of its state: once in each loop, or only once if the state does not loop. An event that falls
/// between two frames is sent in the later one.
class AnimatorTimelineBehaviour final : public StateBehaviour {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const override { return TypeOf<AnimatorTimelineBehaviour>(); }

    struct TimelineEvent {
        float normalizedTime = 0;    // 0 to 1
        AnimatorAction action;
        int loopCount = 0;
        bool hasTriggered = false;    // in this loop
    };
    std::vector<TimelineEvent> timelineEvents;

    void OnEnter(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;
    void OnUpdate(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;
};

/// Resets triggers that no transition has used, when its state begins or ends.
class AnimatorResetBehaviour final : public StateBehaviour {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const override { return TypeOf<AnimatorResetBehaviour>(); }

    std::vector<std::string> enterResets, exitResets;

    void OnEnter(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;
    void OnExit(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;

private:
    static void Reset(Animator& animator, std::vector<std::string>& names, std::vector<int>& keys);
    std::vector<int> enterResetKeys, exitResetKeys;    // hashes that replace the names after the first use
};

}    // namespace client
