#pragma once

#include "engine/base/TypeInfo.h"

namespace engine {

class Animator;

/// What an animator does now in one of its layers.
struct AnimatorStateInfo {
    static void Describe();
    int nameHash = 0;            // `HashOf` the state's name
    float normalizedTime = 0;    // how many times it has run: 1 after the first
    float length = 0;            // in seconds
    float speed = 1;
    bool isLooping = false;
};

/// Sits on a state of a controller and hears of it. Each animator has its own copy, so it may remember things in its fields.
/// It is described like any record, and says who it is:
///     class Greeter final : public StateBehaviour {
///         const TypeInfo& GetRecordType() const override { return TypeOf<Greeter>(); }
///         void OnEnter(Animator& animator, const AnimatorStateInfo&, int) override { ... }
/// It may do anything to the animator, even destroy it.
class StateBehaviour {
public:
    static void Describe();
    virtual ~StateBehaviour() = default;
    virtual const TypeInfo& GetRecordType() const { return TypeOf<StateBehaviour>(); }

    virtual void OnEnter(Animator&, const AnimatorStateInfo&, int /*layer*/) {}     // a transition to the state begins
    virtual void OnUpdate(Animator&, const AnimatorStateInfo&, int /*layer*/) {}    // every frame from then on
    virtual void OnExit(Animator&, const AnimatorStateInfo&, int /*layer*/) {}      // a transition from it has ended
};

}    // namespace engine
