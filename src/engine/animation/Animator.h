#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/animation/Skeleton.h"
#include "engine/animation/StateBehaviour.h"
#include "engine/graphics/components/Renderer.h"

namespace engine {

class AnimatedFigure;

/// What an animator stops while no camera sees any renderer below it.
enum class AnimatorCullingMode {
    Always,            // nothing
    PoseWhenSeen,      // the states advance, but no objects move
    StopWhenUnseen,    // everything stops
};

/// Plays the states of a controller on its object and all below it.
///     animator.SetInteger("status", 1);          // the controller's transitions do the rest
///     animator.CrossFade("wave", 0.2f, 1);       // or by hand: on layer 1, in 0.2 s
/// Enabling the animator restarts it: with the controller's parameter values, and in the entry states. Calls with names that the
/// controller does not have log a warning and do nothing.
class Animator final : public Component, public SeenListener {
public:
    Animator();
    ~Animator() override;
    static void Describe();

    Ref<AnimatorController> controller;
    Ref<AnimatorOverrides> overrides;    // optional
    Ref<Avatar> avatar;                  // the skeleton of the figure; null: read it from the objects
    AnimatorCullingMode cullingMode = AnimatorCullingMode::Always;
    float speed = 1;

    /// Whether the animator is enabled and has a controller, and so has parameters and states.
    bool IsInitialized() const;
    /// A number that changes whenever the animator restarts, which resets the parameters.
    unsigned GetEdition() const;

    // While the animator is disabled, these return the last values.
    float GetFloat(NameHash parameter) const;
    int GetInteger(NameHash parameter) const;
    bool GetBool(NameHash parameter) const;    // also for triggers
    void SetFloat(NameHash parameter, float value);
    void SetInteger(NameHash parameter, int value);
    void SetBool(NameHash parameter, bool value);
    void SetTrigger(NameHash parameter);    // stays set until a transition uses it
    void ResetTrigger(NameHash parameter);

    int GetLayerCount() const;
    float GetLayerWeight(int layer) const;
    void SetLayerWeight(int layer, float weight);

    /// With layer -1, the first layer that has the state is used. With time -1, the state starts at its beginning, but continues
    /// if it is already playing.
    void Play(NameHash state, int layer = -1, float normalizedTime = -1);
    void CrossFade(NameHash state, float seconds, int layer = -1, float normalizedTime = -1);

    AnimatorStateInfo GetCurrentState(int layer) const;
    AnimatorStateInfo GetNextState(int layer) const;    // empty if there is no transition
    bool IsInTransition(int layer) const;
    /// The clips of these states as set in the controller, before overrides are applied. May be null.
    AnimationClip* GetCurrentClip(int layer) const;
    AnimationClip* GetNextClip(int layer) const;

    /// This animator's own instances of a behaviour class and its derived classes.
    template <class T>
    std::vector<T*> GetBehaviours() const;
    std::vector<std::shared_ptr<StateBehaviour>> GetAllBehaviours() const;

    /// The bones of the figure. They are looked up on first use.
    Skeleton& GetSkeleton();
    /// For code that poses the figure itself, such as a cutscene. Call it in each frame before the animator's own update. The
    /// states pause in these frames.
    AnimatedFigure& BeginExternalPose();

    /// Advances the states and moves the objects immediately, even with 0 seconds. Does not advance when called by a state
    /// behaviour.
    void Update(float seconds);
    /// Resets the pose, the states and all parameters to their initial values. Also finds objects that were added since the
    /// animator was enabled.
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
