/*
 * Two components that write parameters to an animator. The first applies a stored list at the
 * start, waiting frame by frame if the animator is not initialized yet. The second takes a
 * snapshot of parameter values and layer states when it is disabled, and plays it back when
 * enabled. It finds its animator in `OnStart` and does nothing before that.
 */
#include "actors/animation/AnimatorPresets.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void AnimatorParameterGroup::Describe() {
    Description<Parameter>("Zolten.AnimatorParameterGroup.Parameter")
        .Stored("Name", &Parameter::Name)
        .Stored("ID", &Parameter::ID)
        .Stored("ParameterType", &Parameter::ParameterType)
        .Stored("BooleanValue", &Parameter::BooleanValue)
        .Stored("IntegerValue", &Parameter::IntegerValue)
        .Stored("FloatValue", &Parameter::FloatValue);
    Description<AnimatorParameterGroup>("Zolten.AnimatorParameterGroup")
        .Base<Component>()
        .Stored("animator", &AnimatorParameterGroup::animator)
        .Stored("activeOnInitialize", &AnimatorParameterGroup::activeOnInitialize)
        .Stored("parameters", &AnimatorParameterGroup::parameters);
}

Routine AnimatorParameterGroup::SetWhenInitialized() {
    while (animator && !animator->IsInitialized()) co_await NextFrame();
    // The wait also ends if the animator is gone, in which case this call returns at once.
    SetParameters();
}

void AnimatorParameterGroup::OnStart() {
    if (!activeOnInitialize || !animator) return;
    if (animator->IsInitialized())
        SetParameters();
    else
        StartRoutine(SetWhenInitialized());
}

void AnimatorParameterGroup::SetParameters() {
    if (!animator) return;
    for (Parameter& parameter : parameters) {
        // Zero means that the hash is not computed yet. It is kept after the first use, so a later
        // change of `Name` has no effect unless `ID` is set back to 0.
        if (parameter.ID == 0) parameter.ID = HashOf(parameter.Name);
        switch (parameter.ParameterType) {
            case AnimatorParameterType::Float:
                animator->SetFloat(parameter.ID, parameter.FloatValue);
                break;
            case AnimatorParameterType::Int:
                animator->SetInteger(parameter.ID, parameter.IntegerValue);
                break;
            case AnimatorParameterType::Bool:
                animator->SetBool(parameter.ID, parameter.BooleanValue);
                break;
            case AnimatorParameterType::Trigger:
                parameter.BooleanValue ? animator->SetTrigger(parameter.ID) : animator->ResetTrigger(parameter.ID);
                break;
        }
    }
}

void PreserveAnimatorOnDisable::Describe() {
    Description<PreserveAnimatorOnDisable>("Zolten.PreserveAnimatorOnDisable").Base<Component>();
}

void PreserveAnimatorOnDisable::OnStart() { animator = owner.GetComponent<Animator>(); }

void PreserveAnimatorOnDisable::OnDisabled() {
    if (!animator || !animator->controller) return;
    // The snapshot is built anew, as entries are appended below and the index in `layerState` must
    // equal the layer's number.
    parameters.clear();
    layerState.clear();
    for (const AnimatorController::Parameter& parameter : animator->controller->parameters) {
        // A trigger gets an entry too, but with no value, and `OnEnabled` passes over it.
        AnimParam kept{parameter.type, parameter.hash};
        if (parameter.type == AnimatorParameterType::Float) kept.floatValue = animator->GetFloat(parameter.hash);
        if (parameter.type == AnimatorParameterType::Int) kept.intValue = animator->GetInteger(parameter.hash);
        // True is kept as 1 and false as 0; `OnEnabled` turns any value but 0 back into true.
        if (parameter.type == AnimatorParameterType::Bool) kept.intValue = animator->GetBool(parameter.hash);
        parameters.push_back(kept);
    }
    for (int layer = 0; layer < animator->GetLayerCount(); ++layer)
        layerState.push_back(animator->GetCurrentState(layer).nameHash);
}

void PreserveAnimatorOnDisable::OnEnabled() {
    if (!animator) return;
    // Taking the list out leaves it empty, so enabling again without a new snapshot does not bring
    // back old values.
    for (const AnimParam& kept : std::exchange(parameters, {})) {
        if (kept.Type == AnimatorParameterType::Float) animator->SetFloat(kept.NameHash, kept.floatValue);
        if (kept.Type == AnimatorParameterType::Int) animator->SetInteger(kept.NameHash, kept.intValue);
        if (kept.Type == AnimatorParameterType::Bool) animator->SetBool(kept.NameHash, kept.intValue != 0);
    }
    int layer = 0;
    // States follow the parameters, in the order of the layers: the first hash goes to layer 0,
    // the next to layer 1. Only the hash was kept, not how far the state had played.
    for (const int state : std::exchange(layerState, {})) animator->Play(state, layer++);
}

}    // namespace client
