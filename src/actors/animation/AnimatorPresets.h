#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// Gives an animator certain parameters as soon as it runs.
class AnimatorParameterGroup final : public Component {
public:
    static void Describe();

    struct Parameter {
        std::string Name;
        int ID = 0;    // the hash of the name; found by itself
        AnimatorParameterType ParameterType = AnimatorParameterType::Float;
        bool BooleanValue = false;    // of a trigger: set it, or take it back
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

/// Switched off and on again, the animator beside it goes on with the parameters and states that it had. Triggers are lost.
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
        int intValue = 0;    // also of a switch
    };
    Ref<Animator> animator;
    std::vector<AnimParam> parameters;
    std::vector<int> layerState;    // the states by layer
};

}    // namespace client
