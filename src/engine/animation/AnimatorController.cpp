/*
 * Turns the names in a controller's content into hashes and indices, so that later lookups compare
 * numbers instead of text. The Describe methods list the fields that are stored, and OnLoaded
 * derives the others from them: first hashes, as the lookups go through them, then the indices of
 * parameters, entry states and transition targets. AnimatorOverrides stands apart from this: it
 * maps clips to replacements and counts its changes in a version number.
 */
#include "engine/animation/AnimatorController.h"

#include <algorithm>

#include "engine/animation/ForEachIn.h"
#include "engine/animation/StateBehaviour.h"
#include "engine/base/Log.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

// Returns the index of the first match. Only hashes are compared, so this relies on SetHashes
// having made them unique within the list.
template <class Item>
int FindHash(const std::vector<Item>& items, int hash) {
    for (std::size_t i = 0; i < items.size(); ++i)
        if (items[i].hash == hash) return static_cast<int>(i);
    return -1;
}

// Two different names that happen to share a hash are refused as well, which keeps a hash
// unambiguous within one list. The same state name may still occur in two layers, as each layer
// has its own list.
template <class Item>
void SetHashes(std::vector<Item>& items) {
    for (Item& item : items) {
        item.hash = 0;    // the item must not be found by its own old hash
        const int hash = HashOf(item.name);
        if (FindHash(items, hash) >= 0) throw ContentError(": the name \"" + item.name + "\" is used twice");
        item.hash = hash;
    }
}

}    // namespace

int HashOf(std::string_view name) {
    std::uint32_t hash = 2166136261u;
    // Without the cast, bytes above 127 would be sign-extended where char is signed and change the
    // upper bits of the hash. The unsigned product wraps around at 32 bits, as the algorithm
    // requires.
    for (const char letter : name) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
    return static_cast<int>(hash);
}

void AnimatorController::Parameter::Describe() {
    DescribeEnum<AnimatorParameterType>("AnimatorParameterType", {{"Float", AnimatorParameterType::Float},
                                                                  {"Int", AnimatorParameterType::Int},
                                                                  {"Bool", AnimatorParameterType::Bool},
                                                                  {"Trigger", AnimatorParameterType::Trigger}});
    Description<Parameter>("AnimatorController.Parameter")
        .Stored("name", &Parameter::name)
        .Stored("type", &Parameter::type)
        .Stored("value", &Parameter::value);
}

void AnimatorController::Condition::Describe() {
    DescribeEnum<AnimatorCompare>("AnimatorCompare", {{"IsSet", AnimatorCompare::IsSet},
                                                      {"IsNotSet", AnimatorCompare::IsNotSet},
                                                      {"Equal", AnimatorCompare::Equal},
                                                      {"NotEqual", AnimatorCompare::NotEqual},
                                                      {"Greater", AnimatorCompare::Greater},
                                                      {"Less", AnimatorCompare::Less}});
    Description<Condition>("AnimatorController.Condition")
        .Stored("parameter", &Condition::parameter)
        .Stored("is", &Condition::is)
        .Stored("value", &Condition::value);
}

void AnimatorController::Transition::Describe() {
    Description<Transition>("AnimatorController.Transition")
        .Stored("to", &Transition::to)
        .Stored("seconds", &Transition::seconds)
        .Stored("exitTime", &Transition::exitTime)
        .Stored("when", &Transition::when);
}

void AnimatorController::State::Describe() {
    Description<State>("AnimatorController.State")
        .Stored("name", &State::name)
        .Stored("clip", &State::clip)
        .Stored("speed", &State::speed)
        .Stored("speedParameter", &State::speedParameter)
        .Stored("behaviours", &State::behaviours)
        .Stored("transitions", &State::transitions);
}

void AnimatorController::Layer::Describe() {
    Description<Layer>("AnimatorController.Layer")
        .Stored("name", &Layer::name)
        .Stored("weight", &Layer::weight)
        .Stored("mask", &Layer::mask)
        .Stored("entry", &Layer::entry)
        .Stored("states", &Layer::states)
        .Stored("fromAnyState", &Layer::fromAnyState);
}

// Derived fields such as hash, index, target, speedIndex and entryIndex are left out of these
// descriptions, because OnLoaded computes them.
void AnimatorController::Describe() {
    Parameter::Describe();
    Condition::Describe();
    Transition::Describe();
    State::Describe();
    Layer::Describe();
    Description<AnimatorController>("AnimatorController")
        .Base<Object>()
        .Stored("parameters", &AnimatorController::parameters)
        .Stored("layers", &AnimatorController::layers);
}

int AnimatorController::FindParameter(NameHash name) const { return FindHash(parameters, name.value); }

int AnimatorController::FindState(int layer, NameHash name) const {
    // The range is checked first, so layer -1 or one past the end gives -1 instead of an access
    // outside the vector.
    return layer >= 0 && layer < static_cast<int>(layers.size()) ? FindHash(layers[layer].states, name.value) : -1;
}

// Only the hash is remembered, not the kind: a name reported as a missing parameter is not
// reported again as a missing state. After 20 different names, nothing more is logged.
void AnimatorController::NoteMissing(const char* kind, NameHash name) const {
    constexpr std::size_t most = 20;    // limit, as scripts may make up any number of names
    if (missing.size() >= most || std::find(missing.begin(), missing.end(), name.value) != missing.end()) return;
    missing.push_back(name.value);
    Log::Warning("The controller {0} has no {1} {2}", this->name, kind,
                 name.name.empty() ? std::to_string(name.value) : "\"" + std::string(name.name) + "\"");
}

// The order matters: parameters and the states of a layer need their hashes before anything that
// refers to them can be resolved. An exception ends the work midway, with the clip list possibly
// incomplete.
void AnimatorController::OnLoaded() {
    // Loading may be repeated, and clips that are no longer used must not stay in the list.
    clips.clear();
    const auto findParameter = [&](const std::string& name) {
        const int index = FindParameter(name);
        if (index < 0) throw ContentError(": there is no parameter \"" + name + "\"");
        return index;
    };
    // Searches a single layer, so entries and transitions can't lead to a state of another layer.
    const auto findState = [](const Layer& layer, const std::string& name) {
        const int index = FindHash(layer.states, HashOf(name));
        if (index < 0) throw ContentError(": there is no state \"" + name + "\"");
        return index;
    };
    SetHashes(parameters);
    ForEachIn(layers, "layers", [&](Layer& layer) {
        if (layer.states.empty()) throw ContentError(".states: a layer needs one");
        SetHashes(layer.states);
        layer.entryIndex = layer.entry.empty() ? 0 : findState(layer, layer.entry);
        // Shared by both kinds of transitions. Targets may be states further down the list, since
        // all states of the layer already have their hashes here.
        const auto complete = [&](Transition& transition) {
            transition.target = findState(layer, transition.to);
            ForEachIn(transition.when, "when",
                      [&](Condition& condition) { condition.index = findParameter(condition.parameter); });
        };
        ForEachIn(layer.fromAnyState, "fromAnyState", complete);
        ForEachIn(layer.states, "states", [&](State& state) {
            // -1 marks a state without a speed parameter, while a name that is given but unknown
            // throws.
            state.speedIndex = state.speedParameter.empty() ? -1 : findParameter(state.speedParameter);
            ForEachIn(state.transitions, "transitions", complete);
            if (state.clip && std::find(clips.begin(), clips.end(), state.clip) == clips.end()) clips.push_back(state.clip);
        });
    });
}

void AnimatorOverrides::Item::Describe() {
    Description<Item>("AnimatorOverrides.Item").Stored("clip", &Item::clip).Stored("replacement", &Item::replacement);
}

void AnimatorOverrides::Describe() {
    Item::Describe();
    Description<AnimatorOverrides>("AnimatorOverrides").Base<Object>().Stored("items", &AnimatorOverrides::items);
}

// An item without a replacement is skipped, so the clip itself is returned. If a clip is listed
// twice, the first item with a replacement wins.
AnimationClip* AnimatorOverrides::Find(AnimationClip* clip) const {
    if (!clip) return nullptr;
    for (const Item& item : items)
        if (item.clip == clip && item.replacement) return item.replacement.Get();
    return clip;
}

// The version increases only if something changes. From version 1, setting a replacement gives 2,
// setting the same one again keeps 2, and removing it with null gives 3.
void AnimatorOverrides::Set(const Ref<AnimationClip>& clip, const Ref<AnimationClip>& replacement) {
    if (!clip) return;
    const auto known = std::find_if(items.begin(), items.end(), [&](const Item& item) { return item.clip == clip; });
    if (known != items.end()) {
        if (known->replacement == replacement) return;
        known->replacement = replacement;
        if (!replacement) items.erase(known);
    } else if (replacement) {
        items.push_back({clip, replacement});
    } else {
        return;
    }
    ++version;
}

}    // namespace engine
