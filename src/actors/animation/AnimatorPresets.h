#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// Sets parameters of an animator as soon as it is initialized.
class AnimatorParameterGroup final : public Component {
public:
    static void Describe();

    struct Parameter {
        std::string Name;
        int ID = 0;    // the hash of the name; computed automatically
        AnimatorParameterType ParameterType = AnimatorParameterType::Float;
        bool BooleanValue = false;    // for a trigger: true sets it, false resets it
        int IntegerValue = 0;
        float FloatValue = 0;
    };
    Ref<Animator> animator;
    bool activeOnInitialize = true;
    std::vector<Parameter> parameters;

    void SetParameters();
    const Ref<Animator>& GetAnimator() const { return animator; }
    void OnStart() override;

private:
    Routine SetWhenInitialized();
};

/// Keeps the parameters and states of the animator beside it while the object is disabled. Triggers are lost.
class PreserveAnimatorOnDisable final : public Component {
public:
    static void Describe();
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct AnimParam {
        AnimatorParameterType Type;
        int NameHash;
        float floatValue = 0;
        int intValue = 0;    // also for booleans
    };
    Ref<Animator> animator;
    std::vector<AnimParam> parameters;
    std::vector<int> layerState;    // the state of each layer
};

}    // namespace client
