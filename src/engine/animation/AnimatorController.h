#pragma once

#include <memory>

#include "engine/animation/AnimationClip.h"

namespace engine {

class StateBehaviour;

/// The hash of a name: 32-bit FNV-1a. Parameters, states and layers are looked up by hash to save time.
int HashOf(std::string_view name);

/// A name or its hash. Functions with such a parameter accept both.
struct NameHash {
    NameHash(int hash) : value(hash) {}
    NameHash(std::string_view name) : value(HashOf(name)), name(name) {}
    NameHash(const char* name) : NameHash(std::string_view(name)) {}
    NameHash(const std::string& name) : NameHash(std::string_view(name)) {}
    int value;
    std::string_view name;    // empty if only the hash is known
};

enum class AnimatorParameterType { Float = 1, Int = 3, Bool = 4, Trigger = 9 };

/// How a condition compares its parameter. Bools and triggers that are set have the value 1.
enum class AnimatorCompare { IsSet, IsNotSet, Equal, NotEqual, Greater, Less };

/// The states of an animator and the transitions between them:
///     {"type": "AnimatorController", "parameters": [{"name": "status", "type": "Int"}, {"name": "wave", "type": "Trigger"}],
///      "layers": [{"name": "Base", "entry": "idle",
///        "states": [{"name": "idle", "clip": "@hero_idle.clip",
///          "transitions": [{"to": "walk", "seconds": 0.2, "when": [{"parameter": "status", "is": "Equal", "value": 1}]}]}]}]}
/// Can be shared by many animators. It does not change after it was loaded.
class AnimatorController final : public Object {
public:
    static void Describe();

    struct Parameter {
        static void Describe();
        std::string name;
        AnimatorParameterType type = AnimatorParameterType::Float;
        double value = 0;    // initial value; 1 for a bool that is set
        int hash = 0;        // set when the controller is loaded
    };
    struct Condition {
        static void Describe();
        std::string parameter;
        AnimatorCompare is = AnimatorCompare::IsSet;
        double value = 0;
        int index = -1;    // index of the parameter
    };
    struct Transition {
        static void Describe();
        std::string to;
        float seconds = 0;    // duration of the blend between the two states
        // Waits until the state has run this many times, for example 0.9, 1 or 3; below 0: does not wait.
        float exitTime = -1;
        std::vector<Condition> when;    // all of them must be met
        int target = -1;                // index of the target state
    };
    struct State {
        static void Describe();
        std::string name;
        Ref<AnimationClip> clip;    // null: moves nothing
        float speed = 1;
        std::string speedParameter;                                 // name of a float parameter that multiplies the speed
        std::vector<std::shared_ptr<StateBehaviour>> behaviours;    // each animator has its own copies
        std::vector<Transition> transitions;                        // the first one whose conditions are met is taken
        int hash = 0, speedIndex = -1;
    };
    struct Layer {
        static void Describe();
        std::string name;
        float weight = 1;                 // the first layer always has 1
        std::vector<std::string> mask;    // paths; the layer moves only these objects and their children; empty: all objects
        std::string entry;                // the initial state; empty: the first one
        std::vector<State> states;
        std::vector<Transition> fromAnyState;    // checked before the transitions of the state
        int entryIndex = 0;
    };

    std::vector<Parameter> parameters;
    std::vector<Layer> layers;

    int FindParameter(NameHash name) const;           // -1 if there is none
    int FindState(int layer, NameHash name) const;    // -1 if there is none
    /// All clips without duplicates, in the order of the states.
    const std::vector<Ref<AnimationClip>>& GetClips() const { return clips; }

    /// Logs that a name does not exist, once for each name.
    void NoteMissing(const char* kind, NameHash name) const;

    /// Resolves all names and throws a `ContentError` for one that does not exist. Call it again after changing the controller in
    /// code.
    void OnLoaded() override;

private:
    std::vector<Ref<AnimationClip>> clips;
    mutable std::vector<int> missing;    // hashes of the names already logged
};

/// Replaces clips of a controller by others. Can be shared by many animators. When it changes, their states continue with the new
/// clips at the same time.
///     {"type": "AnimatorOverrides", "items": [{"clip": "@hero_walk.clip", "replacement": "@hero_limp.clip"}]}
class AnimatorOverrides final : public Object {
public:
    static void Describe();

    struct Item {
        static void Describe();
        Ref<AnimationClip> clip, replacement;
    };

    /// The replacement of a clip, or the clip itself.
    AnimationClip* Find(AnimationClip* clip) const;
    /// A null replacement restores the original clip.
    void Set(const Ref<AnimationClip>& clip, const Ref<AnimationClip>& replacement);
    int GetVersion() const { return version; }    // increases with each change

private:
    std::vector<Item> items;
    int version = 1;
};

}    // namespace engine
