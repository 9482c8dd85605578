#pragma once

#include "engine/base/TypeInfo.h"

namespace engine {

class Animator;

/// The current state of an animator layer.
struct AnimatorStateInfo {
    static void Describe();
    int nameHash = 0;            // `HashOf` of the state's name
    float normalizedTime = 0;    // how many times the clip has run, with fractions: 1 after the first run
    float length = 0;            // in seconds
    float speed = 1;
    bool isLooping = false;
};

/// Belongs to a state of a controller and is notified when the state starts, updates and ends. Each animator has its own copy, so
/// fields can hold data. Describe it like any record, and return its type:
///     class Greeter final : public StateBehaviour {
///         const TypeInfo& GetRecordType() const override { return TypeOf<Greeter>(); }
///         void OnEnter(Animator& animator, const AnimatorStateInfo&, int) override { ... }
/// The functions may do anything to the animator, even destroy it.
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
