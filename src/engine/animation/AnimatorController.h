#pragma once

#include <memory>

#include "engine/animation/AnimationClip.h"

namespace engine {

class StateBehaviour;

/// Parameters, states and layers go by the hash of their names where speed counts: FNV-1a with 32 bits.
int HashOf(std::string_view name);

/// A name, or its hash: members that take one accept both.
struct NameHash {
    NameHash(int hash) : value(hash) {}
    NameHash(std::string_view name) : value(HashOf(name)), name(name) {}
    NameHash(const char* name) : NameHash(std::string_view(name)) {}
    NameHash(const std::string& name) : NameHash(std::string_view(name)) {}
    int value;
    std::string_view name;    // empty when only the hash is known
};

enum class AnimatorParameterType { Float = 1, Int = 3, Bool = 4, Trigger = 9 };

/// How a condition looks at its parameter. A switch or trigger that is on is 1.
enum class AnimatorCompare { IsSet, IsNotSet, Equal, NotEqual, Greater, Less };

/// The states of an animator and how they follow each other:
///     {"type": "AnimatorController", "parameters": [{"name": "status", "type": "Int"}, {"name": "wave", "type": "Trigger"}],
///      "layers": [{"name": "Base", "entry": "idle",
///        "states": [{"name": "idle", "clip": "@hero_idle.clip",
///          "transitions": [{"to": "walk", "seconds": 0.2, "when": [{"parameter": "status", "is": "Equal", "value": 1}]}]}]}]}
/// Many animators share one. It does not change once it is loaded.
class AnimatorController final : public Object {
public:
    static void Describe();

    struct Parameter {
        static void Describe();
        std::string name;
        AnimatorParameterType type = AnimatorParameterType::Float;
        double value = 0;    // at the beginning; 1 for a switch that is on
        int hash = 0;        // found when it is loaded
    };
    struct Condition {
        static void Describe();
        std::string parameter;
        AnimatorCompare is = AnimatorCompare::IsSet;
        double value = 0;
        int index = -1;    // of the parameter
    };
    struct Transition {
        static void Describe();
        std::string to;
        float seconds = 0;              // how long the two states mix
        float exitTime = -1;            // it waits until the state has run so many times: 0.9, 1, 3. Below 0 it does not wait
        std::vector<Condition> when;    // all must hold
        int target = -1;                // index of the state
    };
    struct State {
        static void Describe();
        std::string name;
        Ref<AnimationClip> clip;    // none: it moves nothing
        float speed = 1;
        std::string speedParameter;                                 // a float that multiplies the speed
        std::vector<std::shared_ptr<StateBehaviour>> behaviours;    // each animator has copies of its own
        std::vector<Transition> transitions;                        // the first that holds is taken
        int hash = 0, speedIndex = -1;
    };
    struct Layer {
        static void Describe();
        std::string name;
        float weight = 1;                 // of the first layer it is always 1
        std::vector<std::string> mask;    // it moves only these objects and what is below them; empty: all
        std::string entry;                // the state in which it begins; empty: the first
        std::vector<State> states;
        std::vector<Transition> fromAnyState;    // looked at before those of the state
        int entryIndex = 0;
    };

    std::vector<Parameter> parameters;
    std::vector<Layer> layers;

    int FindParameter(NameHash name) const;           // -1 when there is none
    int FindState(int layer, NameHash name) const;    // likewise
    /// Each once, in the order of the states.
    const std::vector<Ref<AnimationClip>>& GetClips() const { return clips; }

    /// Logs that somebody asked for what is not there, once for each name.
    void NoteMissing(const char* kind, NameHash name) const;

    /// Finds what the names refer to; throws a `ContentError` for one that is not there. Call it after changes in code.
    void OnLoaded() override;

private:
    std::vector<Ref<AnimationClip>> clips;
    mutable std::vector<int> missing;    // hashes
};

/// Other clips in place of those that a controller names. Many animators share one table; when it changes, they go on
/// from where they are in their states.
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
    /// With no replacement the clip itself plays again.
    void Set(const Ref<AnimationClip>& clip, const Ref<AnimationClip>& replacement);
    int GetVersion() const { return version; }    // grows with each change

private:
    std::vector<Item> items;
    int version = 1;
};

}    // namespace engine
