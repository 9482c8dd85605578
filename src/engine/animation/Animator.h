#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/animation/Skeleton.h"
#include "engine/animation/StateBehaviour.h"
#include "engine/graphics/components/Renderer.h"

namespace engine {

class AnimatedFigure;

/// What an animator saves while no camera sees any renderer below it.
enum class AnimatorCullingMode {
    Always,            // nothing
    PoseWhenSeen,      // its states run on, but it moves no objects
    StopWhenUnseen,    // everything stands still
};

/// Plays the states of a controller on its object and all below it.
///     animator.SetInteger("status", 1);          // the controller's transitions do the rest
///     animator.CrossFade("wave", 0.2f, 1);       // or by hand: on layer 1, in 0.2 s
/// Enabling it starts it anew: parameters as the controller has them, and the entry states. Names that the controller does not
/// have cost a line in the log and do nothing.
class Animator final : public Component, public SeenListener {
public:
    Animator();
    ~Animator() override;
    static void Describe();

    Ref<AnimatorController> controller;
    Ref<AnimatorOverrides> overrides;    // optional
    Ref<Avatar> avatar;                  // the skeleton of the figure; without one it is read from the objects
    AnimatorCullingMode cullingMode = AnimatorCullingMode::Always;
    float speed = 1;

    /// It is on and has a controller, so parameters and states are there.
    bool IsInitialized() const;

    // After it has been disabled these still answer what held until then.
    float GetFloat(NameHash parameter) const;
    int GetInteger(NameHash parameter) const;
    bool GetBool(NameHash parameter) const;    // also for triggers
    void SetFloat(NameHash parameter, float value);
    void SetInteger(NameHash parameter, int value);
    void SetBool(NameHash parameter, bool value);
    void SetTrigger(NameHash parameter);    // until a transition uses it up
    void ResetTrigger(NameHash parameter);

    int GetLayerCount() const;
    float GetLayerWeight(int layer) const;
    void SetLayerWeight(int layer, float weight);

    /// Layer -1 is the first that has the state; time -1 goes on from the beginning unless the state plays already.
    void Play(NameHash state, int layer = -1, float normalizedTime = -1);
    void CrossFade(NameHash state, float seconds, int layer = -1, float normalizedTime = -1);

    AnimatorStateInfo GetCurrentState(int layer) const;
    AnimatorStateInfo GetNextState(int layer) const;    // empty unless there is a transition
    bool IsInTransition(int layer) const;
    /// The clips of these states as the controller names them, whatever the overrides put in their place; may be null.
    AnimationClip* GetCurrentClip(int layer) const;
    AnimationClip* GetNextClip(int layer) const;

    /// Its own copies, of one class and its heirs.
    template <class T>
    std::vector<T*> GetBehaviours() const;
    std::vector<std::shared_ptr<StateBehaviour>> GetAllBehaviours() const;

    /// Its bones; they are found when they are first needed.
    Skeleton& GetSkeleton();
    /// For whoever moves the figure himself, and says so in each frame before its own step: the states rest meanwhile.
    AnimatedFigure& TakeOver();

    /// Goes on by so many seconds at once and moves the objects, also by 0. State behaviours can't call it.
    void Update(float seconds);
    /// Back to the pose at rest, to the entry states and to the first values of all parameters. Objects that came since it
    /// was enabled are found.
    void Rebind();

    void OnEnabled() override;
    void OnDisabled() override;
    void OnAnimate() override;
    void OnSeen() override;

private:
    struct Run;
    std::unique_ptr<Run> run;
};

template <class T>
std::vector<T*> Animator::GetBehaviours() const {
    std::vector<T*> found;
    for (const std::shared_ptr<StateBehaviour>& behaviour : GetAllBehaviours())
        if (T* one = dynamic_cast<T*>(behaviour.get())) found.push_back(one);
    return found;
}

}    // namespace engine
