#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// Something that a state tells those who listen to its animator.
struct AnimatorAction {
    static void Describe();
    std::string eventName, eventParam;

    void TriggerAction(Animator& animator, const AnimatorStateInfo& stateInfo) const;
};

/// Tells when its state begins and ends.
class AnimatorStateBehaviour final : public StateBehaviour {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const override { return TypeOf<AnimatorStateBehaviour>(); }

    std::vector<AnimatorAction> enterActions, exitActions;

    void OnEnter(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;
    void OnExit(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;
};

/// Tells things at certain times of its state, once in each of its loops; late when a frame has skipped them.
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

/// Takes back triggers that nothing has used when its state begins or ends.
class AnimatorResetBehaviour final : public StateBehaviour {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const override { return TypeOf<AnimatorResetBehaviour>(); }

    std::vector<std::string> enterResets, exitResets;

    void OnEnter(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;
    void OnExit(Animator& animator, const AnimatorStateInfo& stateInfo, int layer) override;

private:
    static void Reset(Animator& animator, std::vector<std::string>& names, std::vector<int>& keys);
    std::vector<int> enterResetKeys, exitResetKeys;    // hashes in place of the names, from the first use on
};

}    // namespace client
