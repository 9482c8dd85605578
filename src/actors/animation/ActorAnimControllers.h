#pragma once

#include <unordered_map>

#include "actors/animation/ActorAnimController.h"

namespace client {

/// Maps animators to their controllers, to report changes of state to them.
class ActorAnimControllers {
public:
    /// If the animator already has a controller, that one stays.
    static void AddController(ActorAnimController& controller);
    static void RemoveController(ActorAnimController& controller);
    static void OnStateEnter(const Animator& animator, int layer) { OnStateChange(animator, layer); }
    static void OnStateExit(const Animator& animator, int layer) { OnStateChange(animator, layer); }

private:
    static void OnStateChange(const Animator& animator, int layer);

    struct Run {
        std::unordered_map<ObjectId, Ref<ActorAnimController>> controllerDic;    // by animator
    };
    static Run run;
};

/// A behaviour for states whose clips may be loaded late.
class ActorAnimStateReporter final : public StateBehaviour {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const override { return TypeOf<ActorAnimStateReporter>(); }
    void OnEnter(Animator& animator, const AnimatorStateInfo&, int layer) override {
        ActorAnimControllers::OnStateEnter(animator, layer);
    }
    void OnExit(Animator& animator, const AnimatorStateInfo&, int layer) override {
        ActorAnimControllers::OnStateExit(animator, layer);
    }
};

}    // namespace client
