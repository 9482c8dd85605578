/*
 * Plays the states of a controller in layers and mixes them into one pose for the object's figure.
 * In a frame, `Step` advances the states, follows transitions and queues calls, and then makes
 * those calls; `Pose` samples the clips and mixes the layers, but only if something is due. The
 * shared state lives in `Run`. Its `Prepare` comes before other work, because it rebuilds the
 * lists for a new controller, restarts after a pause, or swaps clips when the overrides have
 * changed. Scripts that are called may cause such a rebuild themselves, so `edition` counts them
 * and lets a running loop notice.
 */
#include "engine/animation/Animator.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/AnimatedFigure.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

/// Scripts pass a name or its hash.
template <>
struct lua::Stack<NameHash> {
    static bool Is(lua_State* lua, int index) { return Stack<std::string_view>::Is(lua, index) || Stack<int>::Is(lua, index); }
    static NameHash Check(lua_State* lua, int index) {
        // Look at the actual Lua type first. Lua also converts numbers to strings, so a hash could
        // otherwise be read as a name made of its digits.
        if (lua_type(lua, index) == LUA_TNUMBER) return Stack<int>::Check(lua, index);
        return Stack<std::string_view>::Check(lua, index);
    }
};

/// A state that is playing.
struct PlayedState {
    // Negative while there is none. `IsFading` relies on this for `next`.
    int state = -1;
    // 1.25 is a quarter into the second run. It is not wrapped, so exit times above 1 work, and a
    // replaced clip goes on at the same fraction.
    double time = 0;            // number of times that the clip has run, with fractions
    Ref<AnimationClip> clip;    // the clip after overrides
};

// Without a transition, only `current` is set. With one, both states advance and the pose moves
// from `current`, or from the frozen pose, to `next`.
struct PlayedLayer {
    PlayedState current, next;    // `next` is set during a transition
    // Their quotient is the share of `next` in the pose. Both count seconds after scaling by the
    // animator's speed, so at speed 2 a fade takes half as long.
    double fadedSeconds = 0, fadeSeconds = 0;
    float weight = 1;
    // If a transition interrupts another one, it starts from the pose of that moment: the frozen pose, and the parts of it that
    // the layer had moved.
    bool isFrozen = false;
    AnimatedFigure::Pose frozenPose;
    AnimatedFigure::Mask frozenParts;
    AnimatedFigure::Mask mask;
    // The inner lists match the behaviours of each state in the controller, so the controller's
    // indexes also work here.
    std::vector<std::vector<std::shared_ptr<StateBehaviour>>> behaviours;    // indexed by state

    bool IsFading() const { return next.state >= 0; }
    // False if no clip plays and nothing is frozen. `Pose` then skips the layer.
    bool Moves() const { return current.clip || next.clip || isFrozen; }
};

/// A call to a behaviour or an event. All calls are made after all layers have advanced.
struct WaitingCall {
    enum Kind { Enter, Update, Exit, Event } kind;
    int layer, state;
    // Filled when the call is queued, so a behaviour gets the times of that moment, even if an
    // earlier call has changed the state since.
    AnimatorStateInfo info;
    Ref<AnimationClip> clip;    // the clip that contains the event
    // Points into the event list of `clip`, so that list must not change while the call waits.
    AnimationClip::Event* event;
};

namespace {

constexpr double mostRuns = 1e9;    // limit for extreme speeds, in runs of the clip

// Needs a clip. At 1.25 runs, a clip of 2 seconds is at 2.5 seconds of playback, which is 0.5 in a
// looping clip and the end, 2, in another.
float TimeOf(const PlayedState& played) { return played.clip->TimeAt(played.time * played.clip->length); }

/// A clip without a length counts as one second long, so that exit times work.
double LengthOf(const PlayedState& played) { return played.clip && played.clip->length > 0 ? played.clip->length : 1; }

}    // namespace

/// The internal state of an animator.
struct Animator::Run {
    explicit Run(Animator& animator) : animator(animator) {}

    Animator& animator;
    AnimatedFigure figure;
    // What the figure and the lists were made from, with 0 for none. `Prepare` and `Restart`
    // compare them with the fields of the animator, which may be assigned at any time.
    ObjectId avatarId = 0, controllerId = 0, overridesId = 0;
    // Reveals changes inside the same overrides object, which its id would not show.
    int overridesVersion = 0;
    // One type for all kinds: a bool or trigger is 0 or 1, and a double holds each 32-bit integer
    // exactly.
    std::vector<double> values;    // values of the parameters
    std::vector<PlayedLayer> layers;
    std::vector<WaitingCall> calls;
    unsigned edition = 0;        // increased whenever these lists are rebuilt
    bool isRestartDue = true;    // set when the animator was disabled
    std::size_t callsNow = 0;    // number of calls in the list that are being made; calls that these cause are added after them
    // Keeps a behaviour that calls `Update` from starting a second step inside the first.
    bool isCalling = false;
    bool isPoseDue = true;           // the states have advanced, but the objects have not been moved yet
    int maskedSize = -1;             // size of the figure when the masks were made
    // Far enough back that the animator counts as unseen at first: even in frame 0 the distance is
    // 10, and `OnAnimate` accepts 1 at most.
    int lastSeen = -10;              // frame number
    int lastTaken = -1;              // the frame in which other code last posed the figure
    bool hasForeignClips = false;    // the figure may still include the clips of that code

    // This lasts for one frame. Code that wants to keep the figure must call `BeginExternalPose`
    // again in the next one.
    bool IsTaken() const { return lastTaken == Clock::FrameCount(); }

    void Prepare();
    AnimatedFigure& GetFigure();
    void UseController();
    void UseOverrides();
    void Restart();
    void Rebind();
    void KeepOwnClips();

    int FindParameter(NameHash name) const;
    PlayedLayer* FindLayer(int layer);
    // Does not check the indexes. They must come from the lists that were built for the present
    // controller, so call `Prepare` before.
    const AnimatorController::State& StateOf(int layer, int state) const {
        return animator.controller->layers[layer].states[state];
    }
    PlayedState Begin(int layer, int state, double time);
    void Start(int layer, int state, double seconds, double time);
    void StartByName(NameHash state, double seconds, int layer, float time);
    AnimatorStateInfo Describe(int layer, const PlayedState& played) const;

    void Step(double seconds);
    void MoveOn(int layer, double seconds);
    void MoveOn(int layer, PlayedState& played, double seconds);
    bool Holds(const AnimatorController::Transition& transition, const PlayedState& current) const;
    void Follow(int layer);
    void Tell(WaitingCall::Kind kind, int layer, const PlayedState& played);
    void MakeCalls();

    void FreezePose(PlayedLayer& layer);
    void Sample(const PlayedLayer& layer, AnimatedFigure::Pose& pose);
    void Pose();
};

Animator::Animator() : run(std::make_unique<Run>(*this)) {}
Animator::~Animator() = default;

// In `Play` and `CrossFade`, the default layer -1 searches all layers, and the default time -1
// leaves a state alone that is already playing.
void Animator::Describe() {
    DescribeEnum<AnimatorCullingMode>("AnimatorCullingMode", {{"Always", AnimatorCullingMode::Always},
                                                              {"PoseWhenSeen", AnimatorCullingMode::PoseWhenSeen},
                                                              {"StopWhenUnseen", AnimatorCullingMode::StopWhenUnseen}});
    Description<Animator>("Animator")
        .Base<Component>()
        .Field("controller", &Animator::controller)
        .Field("overrides", &Animator::overrides)
        .Field("avatar", &Animator::avatar)
        .Field("cullingMode", &Animator::cullingMode)
        .Field("speed", &Animator::speed)
        .Property("isInitialized", &Animator::IsInitialized)
        .Method("GetFloat", &Animator::GetFloat)
        .Method("GetInteger", &Animator::GetInteger)
        .Method("GetBool", &Animator::GetBool)
        .Method("SetFloat", &Animator::SetFloat)
        .Method("SetInteger", &Animator::SetInteger)
        .Method("SetBool", &Animator::SetBool)
        .Method("SetTrigger", &Animator::SetTrigger)
        .Method("ResetTrigger", &Animator::ResetTrigger)
        .Property("layerCount", &Animator::GetLayerCount)
        .Method("GetLayerWeight", &Animator::GetLayerWeight)
        .Method("SetLayerWeight", &Animator::SetLayerWeight)
        .Method("Play", &Animator::Play, -1, -1.0f)
        .Method("CrossFade", &Animator::CrossFade, -1, -1.0f)
        .Method("GetCurrentState", &Animator::GetCurrentState, 0)
        .Method("GetNextState", &Animator::GetNextState, 0)
        .Method("IsInTransition", &Animator::IsInTransition, 0)
        .Method("Update", &Animator::Update)
        .Method("Rebind", &Animator::Rebind)
        .Static("HashOf", &HashOf);
}

// Every public function calls this first, to do work that is due. So other components of the object may set parameters while they
// are enabled before the animator, and read them after it has been disabled.
void Animator::Run::Prepare() {
    // This must come first: `UseController` makes a restart due, which the next lines then carry
    // out in the same call.
    if (controllerId != (animator.controller ? animator.controller.GetId() : 0)) UseController();
    if (isRestartDue) {
        // While the animator is disabled or its object is inactive, the restart stays due and a
        // later call tries again.
        if (animator.IsEnabled() && animator.owner.IsActive()) Restart();
    } else if (overridesId != (animator.overrides ? animator.overrides.GetId() : 0) ||
               (animator.overrides && animator.overrides->GetVersion() != overridesVersion)) {
        UseOverrides();
    }
}

void Animator::Run::UseController() {
    ++edition;
    controllerId = animator.controller ? animator.controller.GetId() : 0;
    values.clear();
    layers.clear();
    calls.clear();
    callsNow = 0;
    isRestartDue = true;
    maskedSize = -1;
    if (!animator.controller) return;
    const AnimatorController& controller = *animator.controller;
    for (const AnimatorController::Parameter& parameter : controller.parameters) values.push_back(parameter.value);
    // The new layers have no state yet, so `FindLayer` does not find them until `Restart` has
    // entered their first states.
    layers.resize(controller.layers.size());
    for (std::size_t i = 0; i < layers.size(); ++i)
        for (const AnimatorController::State& state : controller.layers[i].states) {
            // Makes one empty pointer for each behaviour, which the loop fills using the `Copy` of
            // the pointer's value type.
            auto& copies = layers[i].behaviours.emplace_back(state.behaviours.size());
            for (std::size_t k = 0; k < copies.size(); ++k)
                ValueTypeOf<std::shared_ptr<StateBehaviour>>().Copy(&copies[k], &state.behaviours[k]);
        }
}

// Begins at the entry states with the controller's parameter values. Without a controller nothing
// remains due, but `layers` is empty, which is why `IsInitialized` checks both.
void Animator::Run::Restart() {
    isRestartDue = false;
    isPoseDue = true;
    ++edition;
    calls.clear();
    callsNow = 0;
    if (!animator.controller) return;
    const AnimatorController& controller = *animator.controller;
    // Enabling the animator again keeps the binding if the avatar is the same. Another avatar
    // takes effect here, not when it is assigned.
    if (!figure.IsBound() || avatarId != (animator.avatar ? animator.avatar.GetId() : 0)) {
        avatarId = animator.avatar ? animator.avatar.GetId() : 0;
        figure.Bind(animator.owner, animator.avatar);
        maskedSize = -1;
    }
    // Also records the id and version of the overrides. Otherwise the next `Prepare` would take
    // them for a change.
    UseOverrides();
    for (const Ref<AnimationClip>& clip : controller.GetClips())
        if (AnimationClip* played = animator.overrides ? animator.overrides->Find(clip.Get()) : clip.Get())
            figure.Include(*played);
    // Values from before the restart are lost. Setters call `Prepare` before they write, so a
    // restart that they trigger does not erase their new value.
    for (std::size_t i = 0; i < values.size(); ++i) values[i] = controller.parameters[i].value;
    for (int i = 0; i < static_cast<int>(layers.size()); ++i) {
        PlayedLayer& layer = layers[i];
        // The lowest layer has full weight, whatever the controller says. `SetLayerWeight` leaves
        // it alone, too.
        layer.weight = i == 0 ? 1 : Clamp01(controller.layers[i].weight);
        layer.current = Begin(i, controller.layers[i].entryIndex, 0);
        layer.next = {};
        layer.isFrozen = false;
        // Only queued here. The call is made by the next step, or by `OnAnimate` if the states
        // pause.
        Tell(WaitingCall::Enter, i, layer.current);
    }
}

// Returns the figure to rest, then renews its binding and starts over, including the parameters.
// An optimized figure is not bound again but drops what its clips had included. If the animator is
// disabled, the new start waits until it is enabled.
void Animator::Run::Rebind() {
    if (figure.IsBound()) {
        AnimatedFigure::Pose rest;
        figure.SetToRest(rest);
        figure.Apply(rest);
    }
    if (figure.IsOptimized())
        figure.KeepOnly({});
    else
        figure.Bind(animator.owner, animator.avatar);
    maskedSize = -1;
    isRestartDue = true;
    Prepare();
}

/// Replaces the clips of the playing states. Their times do not change.
void Animator::Run::UseOverrides() {
    const AnimatorOverrides* overrides = animator.overrides.Get();
    isPoseDue = true;
    overridesId = overrides ? overrides->GetId() : 0;
    overridesVersion = overrides ? overrides->GetVersion() : 0;
    // Only the clip is taken from `Begin`, not its time 0. As times count runs, a state at 0.5
    // goes from second 1 of a 2-second clip to second 1.5 of a 3-second one.
    for (int i = 0; i < static_cast<int>(layers.size()); ++i)
        for (PlayedState* played : {&layers[i].current, &layers[i].next})
            if (played->state >= 0) played->clip = Begin(i, played->state, 0).clip;
}

// Creates the record of a state without touching the layer, so callers decide when it takes its
// place. The clip joins the figure here, before anything samples it.
PlayedState Animator::Run::Begin(int layer, int state, double time) {
    AnimationClip* clip = StateOf(layer, state).clip.Get();
    if (animator.overrides) clip = animator.overrides->Find(clip);
    if (clip) figure.Include(*clip);
    // Test for finite numbers before clamping, because `std::clamp` lets NaN through.
    return {state, std::clamp(std::isfinite(time) ? time : 0, -mostRuns, mostRuns), clip};
}

// Returns -1 if there is no such parameter, so callers must test the index before they use
// `values`. A missing name is noted only if there is a controller.
int Animator::Run::FindParameter(NameHash name) const {
    if (!animator.controller) return -1;
    const int index = animator.controller->FindParameter(name);
    if (index < 0) animator.controller->NoteMissing("parameter", name);
    return index;
}

// Null for an index out of range and for a layer that has never started. After the animator is
// disabled, layers keep their states and can still be found.
PlayedLayer* Animator::Run::FindLayer(int layer) {
    Prepare();
    return layer >= 0 && layer < static_cast<int>(layers.size()) && layers[layer].current.state >= 0 ? &layers[layer] : nullptr;
}

// Returns an empty description for no state, as for `next` outside a transition. The speed
// includes the parameter: a state speed of 2 and a parameter of 0.5 give 1.
AnimatorStateInfo Animator::Run::Describe(int layer, const PlayedState& played) const {
    if (played.state < 0) return {};
    const AnimatorController::State& state = StateOf(layer, played.state);
    const float factor = state.speedIndex < 0 ? 1 : static_cast<float>(values[state.speedIndex]);
    // While disabled, the animator keeps no references to its clips.
    const Ref<AnimationClip>& clip = played.clip ? played.clip : state.clip;
    return {state.hash, static_cast<float>(played.time), clip ? clip->length : 0, state.speed * factor, clip && clip->isLooping};
}

// Queues a call for the behaviours of a state, and nothing if it has none. An exit may instead
// cancel an enter call that nobody has heard yet, so behaviours never hear of a state that came
// and went between two rounds of calls.
void Animator::Run::Tell(WaitingCall::Kind kind, int layer, const PlayedState& played) {
    if (layers[layer].behaviours[played.state].empty()) return;
    // If the `OnEnter` call of this state is still waiting, drop it together with `OnExit`. When a state has faded into
    // itself, the last of these calls stays: it belongs to the new run.
    if (kind == WaitingCall::Exit) {
        // Say a state fades into itself. If one enter call waits, it belongs to the new run, so it
        // stays and the exit is queued. If two wait, the first belongs to the old run and is
        // erased.
        const int kept = layers[layer].next.state == played.state ? 1 : 0;
        const auto isUnheard = [&](const WaitingCall& call) {
            return call.kind == WaitingCall::Enter && call.layer == layer && call.state == played.state;
        };
        // Skip the calls that are being made: they may have been heard already, and erasing one
        // would shift the others under the loop in `MakeCalls`.
        const auto entered = std::find_if(calls.begin() + static_cast<std::ptrdiff_t>(callsNow), calls.end(), isUnheard);
        if (std::count_if(entered, calls.end(), isUnheard) > kept) {
            calls.erase(entered);
            return;
        }
    }
    calls.push_back({kind, layer, played.state, Describe(layer, played), nullptr, nullptr});
}

/// Starts a state in a layer, immediately or with a transition.
void Animator::Run::Start(int index, int state, double seconds, double time) {
    PlayedLayer& layer = layers[index];
    isPoseDue = true;
    const bool isFading = seconds > 0;
    if (layer.IsFading()) {
        // Must happen while both states are still in place, as it samples their mix. An immediate
        // start needs no frozen pose, since nothing of the old one remains visible.
        if (isFading) FreezePose(layer);
        // Clear `next` first: this state is interrupted, too, so `Tell` need not keep its `OnEnter` call.
        const PlayedState left = std::exchange(layer.current, std::exchange(layer.next, {}));
        Tell(WaitingCall::Exit, index, left);
    }
    const PlayedState started = Begin(index, state, time);
    // If a state restarts immediately, its exit must come first. Otherwise it would cancel the new enter call.
    const bool isAgain = !isFading && layer.current.state == state;
    if (isAgain) Tell(WaitingCall::Exit, index, layer.current);
    Tell(WaitingCall::Enter, index, started);
    if (isFading) {
        layer.next = started;
        layer.fadedSeconds = 0;
        layer.fadeSeconds = seconds;
        return;
    }
    // With an immediate change to another state, the new state's enter call thus comes before the
    // old state's exit call.
    if (!isAgain) Tell(WaitingCall::Exit, index, layer.current);
    layer.current = started;
    // An interrupted transition may have left a frozen pose, which would otherwise hide the clip
    // of the new state.
    layer.isFrozen = false;
}

void Animator::Run::StartByName(NameHash name, double seconds, int layer, float time) {
    Prepare();
    // An animator that is not running ignores the request. It is not kept for later, as a restart
    // enters the entry states.
    if (!animator.controller || isRestartDue) return;
    int index = layer, state = -1;
    if (layer >= 0)
        state = animator.controller->FindState(layer, name);
    else
        for (index = 0; index < static_cast<int>(layers.size()); ++index)
            if ((state = animator.controller->FindState(index, name)) >= 0) break;
    // After a search without result, `index` is one past the last layer, so return before using
    // it.
    if (state < 0) return animator.controller->NoteMissing("state", name);
    const PlayedLayer& played = layers[index];
    // With a negative time, asking for the same state in each frame does not restart it. During a
    // transition the state fading in counts. A time of 0 or more does restart it.
    if (time < 0 && (played.IsFading() ? played.next : played.current).state == state) return;
    Start(index, state, seconds, std::max(time, 0.0f));
}

void Animator::Run::MoveOn(int index, PlayedState& played, double seconds) {
    const AnimatorController::State& state = StateOf(index, played.state);
    const double factor = state.speedIndex < 0 ? 1 : values[state.speedIndex];
    // A step of 0.5 seconds at state speed 2 adds 0.25 runs to a clip of 4 seconds. A negative
    // speed runs backwards.
    const double step = seconds * state.speed * factor / LengthOf(played);
    // A parameter may hold infinity or NaN. Such a step is left out, because NaN would stay in the
    // time for good.
    if (!std::isfinite(step)) return;
    const double before = played.time;
    played.time = std::clamp(before + step, -mostRuns, mostRuns);
    // The time advances even in a layer without weight, but its events are not raised.
    if (!played.clip || layers[index].weight <= 0) return;
    const double length = played.clip->length;
    // Passes playback seconds that are not wrapped, so that a long step over several runs counts
    // an event once for each. From 0.9 to 2.1 runs of a 2-second clip, that is 1.8 to 4.2.
    played.clip->ForEachEvent(before * length, played.time * length, [&](AnimationClip::Event& event) {
        calls.push_back({WaitingCall::Event, index, played.state, {}, played.clip, &event});
    });
}

bool Animator::Run::Holds(const AnimatorController::Transition& transition, const PlayedState& current) const {
    // A negative exit time means none. As the time is not wrapped, 0.75 holds from three quarters
    // of the first run onwards, also in later runs.
    if (transition.exitTime >= 0 && current.time < transition.exitTime) return false;
    // Without conditions this is true, so a transition may depend on its exit time alone.
    return std::all_of(transition.when.begin(), transition.when.end(), [&](const AnimatorController::Condition& condition) {
        const double value = values[condition.index];
        switch (condition.is) {
            case AnimatorCompare::IsSet:
                return value != 0;
            case AnimatorCompare::IsNotSet:
                return value == 0;
            case AnimatorCompare::Equal:
                return value == condition.value;
            case AnimatorCompare::NotEqual:
                return value != condition.value;
            case AnimatorCompare::Greater:
                return value > condition.value;
            case AnimatorCompare::Less:
                return value < condition.value;
        }
        return false;
    });
}

/// Takes the first transition whose conditions are met, and resets only the triggers of that one.
void Animator::Run::Follow(int index) {
    const AnimatorController& controller = *animator.controller;
    const PlayedLayer& layer = layers[index];
    const auto isTrigger = [&](const AnimatorController::Condition& condition) {
        return controller.parameters[condition.index].type == AnimatorParameterType::Trigger;
    };
    // Resets the triggers at once, not after the calls. Layers advance in order, so a trigger that
    // one layer has used is no longer set for the layers after it.
    const auto take = [&](const AnimatorController::Transition& transition) {
        for (const AnimatorController::Condition& condition : transition.when)
            if (isTrigger(condition)) values[condition.index] = 0;
        Start(index, transition.target, transition.seconds, 0);
    };
    // Refers into the layer, which `Start` changes. So the function returns as soon as it has
    // taken a transition.
    const PlayedState& latest = layer.IsFading() ? layer.next : layer.current;
    for (const AnimatorController::Transition& transition : controller.layers[index].fromAnyState) {
        // While its conditions stay true, a transition must not restart its own target in every frame.
        if (transition.target == latest.state && std::none_of(transition.when.begin(), transition.when.end(), isTrigger))
            continue;
        if (Holds(transition, latest)) return take(transition);
    }
    // During a transition, only those from any state may interrupt. The state's own transitions
    // wait until it has ended.
    if (layer.IsFading()) return;
    for (const AnimatorController::Transition& transition : StateOf(index, layer.current.state).transitions)
        if (Holds(transition, layer.current)) return take(transition);
}

void Animator::Run::MoveOn(int index, double seconds) {
    PlayedLayer& layer = layers[index];
    MoveOn(index, layer.current, seconds);
    if (layer.IsFading()) {
        MoveOn(index, layer.next, seconds);
        // Uses the absolute value, so that a fade also ends when the animator runs backwards.
        layer.fadedSeconds += std::abs(seconds);
        if (layer.fadedSeconds >= layer.fadeSeconds) {
            // Call this before `next` moves up, because `Tell` looks at `next` to see whether the
            // state has faded into itself.
            Tell(WaitingCall::Exit, index, layer.current);
            layer.current = std::exchange(layer.next, {});
            layer.isFrozen = false;
        }
    }
    // Comes after the end of a fade, so the new state can leave in the same step, and before the
    // update calls, so a state that was just left immediately gets none after its exit.
    Follow(index);
    // If a state fades into itself, only the new run gets update calls.
    if (layer.next.state != layer.current.state) Tell(WaitingCall::Update, index, layer.current);
    if (layer.IsFading()) Tell(WaitingCall::Update, index, layer.next);
}

void Animator::Run::Step(double seconds) {
    Prepare();
    // The clips and conditions stay as they are for a step from inside a call, but `Prepare` has
    // already done its work.
    if (isCalling) return;
    if (layers.empty() || isRestartDue) return;
    // A time that is not finite counts as 0. Transitions are still checked and updates still sent.
    const double scaled = std::isfinite(seconds * animator.speed) ? seconds * animator.speed : 0;
    for (int i = 0; i < static_cast<int>(layers.size()); ++i) MoveOn(i, scaled);
    isPoseDue = true;
    MakeCalls();
}

/// The calls may do anything to the animator. Calls that they cause wait for the next step. If the animator restarts meanwhile,
/// the remaining calls are dropped.
void Animator::Run::MakeCalls() {
    const unsigned started = edition;
    // Calls from here on are added behind this count. `Tell` reads `callsNow` to leave those
    // before it alone.
    const std::size_t count = callsNow = calls.size();
    const auto goesOn = [&] { return edition == started && animator.IsActiveAndEnabled() && !animator.owner.IsDestroying(); };
    isCalling = true;
    for (std::size_t i = 0; i < count && goesOn(); ++i) {
        // A copy, because a call may add others and so move the list in memory.
        const WaitingCall call = calls[i];
        if (call.kind == WaitingCall::Event) {
            if (call.clip) call.event->Raise(animator.owner);
            continue;
        }
        const std::vector<std::shared_ptr<StateBehaviour>>& all = layers[call.layer].behaviours[call.state];
        for (std::size_t k = 0; goesOn() && k < all.size(); ++k) {    // check `goesOn` first, as the list may be gone
            // Holds the behaviour while it runs, even if it replaces the controller and the lists
            // are cleared.
            const std::shared_ptr<StateBehaviour> behaviour = all[k];
            if (!behaviour) continue;
            try {
                if (call.kind == WaitingCall::Enter) behaviour->OnEnter(animator, call.info, call.layer);
                if (call.kind == WaitingCall::Update) behaviour->OnUpdate(animator, call.info, call.layer);
                if (call.kind == WaitingCall::Exit) behaviour->OnExit(animator, call.info, call.layer);
            } catch (const std::exception& exception) {
                // One failing behaviour does not keep the others from being called.
                Log::Exception(behaviour->GetRecordType().name, exception);
            }
        }
    }
    callsNow = 0;
    isCalling = false;
    // After a rebuild the list was cleared and may already contain new calls, such as the first
    // enter calls, which must stay. Otherwise remove the old ones, including those that were
    // skipped.
    if (edition == started) calls.erase(calls.begin(), calls.begin() + static_cast<std::ptrdiff_t>(count));
}

// Expects a filled pose: the rest pose or the result of the layers below. Both sides of a fade
// start from it, so a part that only one state moves fades to or from what lies below.
void Animator::Run::Sample(const PlayedLayer& layer, AnimatedFigure::Pose& pose) {
    // Kept between calls to reuse its memory, and shared by all animators, so two of them must not
    // sample at the same time.
    static AnimatedFigure::Pose next;
    if (layer.IsFading()) next = pose;
    if (layer.isFrozen)
        figure.Mix(pose, layer.frozenPose, 1, &layer.frozenParts);
    else if (layer.current.clip)
        figure.Sample(*layer.current.clip, TimeOf(layer.current), pose);
    if (!layer.IsFading()) return;
    if (layer.next.clip) figure.Sample(*layer.next.clip, TimeOf(layer.next), next);
    // After 0.1 of 0.4 seconds the share of `next` is 0.25. The divisor is above 0, because
    // `Start` sets `next` only for such fades.
    figure.Mix(pose, next, static_cast<float>(std::min(layer.fadedSeconds / layer.fadeSeconds, 1.0)));
}

void Animator::Run::FreezePose(PlayedLayer& layer) {
    AnimatedFigure::Pose pose;
    figure.SetToRest(pose);
    Sample(layer, pose);
    // If the start was already a frozen pose, its parts stay included. Otherwise what an earlier
    // state had moved would jump when a second interruption follows.
    AnimatedFigure::Mask parts = layer.isFrozen ? layer.frozenParts : AnimatedFigure::Mask();
    for (const PlayedState* played : {&layer.current, &layer.next})
        if (played->clip) figure.AddMoved(*played->clip, parts);
    // Replace the old frozen pose only now, since `Sample` above may still have read it.
    layer.frozenPose = std::move(pose);
    layer.frozenParts = std::move(parts);
    layer.isFrozen = true;
}

void Animator::Run::Pose() {
    Prepare();
    // The order matters: the flag is cleared only after the first two tests, so a pose that is due
    // survives a frame in which other code has the figure.
    if (IsTaken() || isRestartDue || !std::exchange(isPoseDue, false) || layers.empty() || figure.GetSize() == 0) return;
    // Clips that join later can enlarge the figure, and then the old masks no longer fit. The
    // lowest layer is used without a mask.
    if (maskedSize != figure.GetSize()) {
        maskedSize = figure.GetSize();
        for (std::size_t i = 1; i < layers.size(); ++i) layers[i].mask = figure.MakeMask(animator.controller->layers[i].mask);
    }
    static AnimatedFigure::Pose pose, above;
    figure.SetToRest(pose);
    Sample(layers[0], pose);
    for (std::size_t i = 1; i < layers.size(); ++i) {
        if (layers[i].weight <= 0 || !layers[i].Moves()) continue;
        // Starts from the layers below, so what this layer does not move is equal on both sides of
        // the mix and keeps its value.
        above = pose;
        Sample(layers[i], above);
        figure.Mix(pose, above, layers[i].weight, &layers[i].mask);
    }
    figure.Apply(pose);
    // Only after `Apply`, which has just written the rest pose to what the foreign clips had
    // moved. Dropped earlier, those parts would stay where they were.
    if (std::exchange(hasForeignClips, false)) KeepOwnClips();
}

/// After other code has posed the figure, only the animator's own clips remain included. What the other clips moved is at rest
/// again and is no longer written.
void Animator::Run::KeepOwnClips() {
    AnimatedFigure::Mask own;
    if (animator.controller)
        for (const Ref<AnimationClip>& clip : animator.controller->GetClips())
            if (AnimationClip* played = animator.overrides ? animator.overrides->Find(clip.Get()) : clip.Get())
                figure.AddMoved(*played, own);
    figure.KeepOnly(own);
}

bool Animator::IsInitialized() const {
    run->Prepare();
    return !run->isRestartDue && !run->layers.empty();
}

// As long as the result is the same, the lists have not been rebuilt, so what a caller took from
// them still belongs to this run.
unsigned Animator::GetEdition() const {
    run->Prepare();
    return run->edition;
}

float Animator::GetFloat(NameHash parameter) const {
    run->Prepare();
    const int index = run->FindParameter(parameter);
    return index < 0 ? 0 : static_cast<float>(run->values[index]);
}

int Animator::GetInteger(NameHash parameter) const {
    run->Prepare();
    const int index = run->FindParameter(parameter);
    // Drops the fraction: 2.9 gives 2.
    return index < 0 ? 0 : TruncateToInt(run->values[index]);
}

bool Animator::GetBool(NameHash parameter) const {
    run->Prepare();
    const int index = run->FindParameter(parameter);
    return index >= 0 && run->values[index] != 0;
}

// The setters do not check the type of the parameter. A 2.5 written here is read as 2 by
// `GetInteger` and as true by `GetBool`.
void Animator::SetFloat(NameHash parameter, float value) {
    run->Prepare();
    if (const int index = run->FindParameter(parameter); index >= 0) run->values[index] = value;
}

void Animator::SetInteger(NameHash parameter, int value) {
    run->Prepare();
    if (const int index = run->FindParameter(parameter); index >= 0) run->values[index] = value;
}

void Animator::SetBool(NameHash parameter, bool value) { SetInteger(parameter, value); }
// Stays set until a transition with this trigger is taken, or until `ResetTrigger` or a restart.
void Animator::SetTrigger(NameHash parameter) { SetInteger(parameter, 1); }
void Animator::ResetTrigger(NameHash parameter) { SetInteger(parameter, 0); }

int Animator::GetLayerCount() const {
    run->Prepare();
    return static_cast<int>(run->layers.size());
}

float Animator::GetLayerWeight(int layer) const {
    const PlayedLayer* found = run->FindLayer(layer);
    return found ? found->weight : 0;
}

void Animator::SetLayerWeight(int layer, float weight) {
    PlayedLayer* found = run->FindLayer(layer);
    // Rejects NaN, which clamping could not be relied on to remove.
    if (found && layer > 0 && !std::isnan(weight)) found->weight = Clamp01(weight);
}

void Animator::Play(NameHash state, int layer, float normalizedTime) { run->StartByName(state, 0, layer, normalizedTime); }

void Animator::CrossFade(NameHash state, float seconds, int layer, float normalizedTime) {
    run->StartByName(state, seconds, layer, normalizedTime);
}

AnimatorStateInfo Animator::GetCurrentState(int layer) const {
    const PlayedLayer* found = run->FindLayer(layer);
    return found ? run->Describe(layer, found->current) : AnimatorStateInfo();
}

AnimatorStateInfo Animator::GetNextState(int layer) const {
    const PlayedLayer* found = run->FindLayer(layer);
    return found ? run->Describe(layer, found->next) : AnimatorStateInfo();
}

bool Animator::IsInTransition(int layer) const {
    const PlayedLayer* found = run->FindLayer(layer);
    return found && found->IsFading();
}

AnimationClip* Animator::GetCurrentClip(int layer) const {
    const PlayedLayer* found = run->FindLayer(layer);
    // The clip that the controller names, even while an override plays in its place.
    return found ? run->StateOf(layer, found->current.state).clip.Get() : nullptr;
}

AnimationClip* Animator::GetNextClip(int layer) const {
    const PlayedLayer* found = run->FindLayer(layer);
    // Test for a transition first, as `next` otherwise has the state -1, which is no index.
    return found && found->IsFading() ? run->StateOf(layer, found->next.state).clip.Get() : nullptr;
}

// The pointers are shared, so changes to these objects reach the behaviours that the animator
// calls. Another controller replaces them.
std::vector<std::shared_ptr<StateBehaviour>> Animator::GetAllBehaviours() const {
    run->Prepare();
    std::vector<std::shared_ptr<StateBehaviour>> all;
    for (const PlayedLayer& layer : run->layers)
        for (const auto& behaviours : layer.behaviours) all.insert(all.end(), behaviours.begin(), behaviours.end());
    std::erase(all, nullptr);
    return all;
}

AnimatedFigure& Animator::Run::GetFigure() {
    Prepare();
    // `Restart` binds the figure only if there is a controller and the animator is active. Other
    // code may need the figure without either.
    if (!figure.IsBound()) figure.Bind(animator.owner, animator.avatar);
    return figure;
}

Skeleton& Animator::GetSkeleton() { return run->GetFigure().GetSkeleton(); }

// Hands the figure to other code for this frame: the states pause in `OnAnimate`, and `Pose`
// writes nothing. The note about foreign clips stays until the animator's next own pose cleans up
// after them.
AnimatedFigure& Animator::BeginExternalPose() {
    run->lastTaken = Clock::FrameCount();
    run->hasForeignClips = true;
    return run->GetFigure();
}

// Moves and poses immediately, whatever the culling mode. Inside a call from a behaviour, the step
// does nothing.
void Animator::Update(float seconds) {
    run->Step(seconds);
    run->Pose();
}

void Animator::Rebind() { run->Rebind(); }

void Animator::OnEnabled() { run->Prepare(); }

void Animator::OnDisabled() {
    run->isRestartDue = true;
    // Pooled figures must not keep unused clips alive.
    ++run->edition;
    run->calls.clear();
    run->callsNow = 0;
    // The states and times stay, so that they can still be read. The next restart replaces them.
    for (PlayedLayer& layer : run->layers) layer.current.clip = layer.next.clip = nullptr;
}

void Animator::OnAnimate() {
    // If last seen in frame 7, it also counts as seen in 8, but not in 9.
    const bool isSeen = cullingMode == AnimatorCullingMode::Always || Clock::FrameCount() - run->lastSeen <= 1;
    if (run->IsTaken() || (!isSeen && cullingMode == AnimatorCullingMode::StopWhenUnseen)) {
        // `OnEnter` of the first state is called even while the states pause.
        run->Prepare();
        if (!run->calls.empty()) run->MakeCalls();
        return;
    }
    run->Step(Clock::FrameTime());
    // If unseen, the pose stays due, and `OnSeen` makes up for it when the figure comes into view.
    if (isSeen) run->Pose();
}

void Animator::OnSeen() {
    run->lastSeen = Clock::FrameCount();
    // Does nothing if the pose of this step has already been applied, so being seen again costs
    // little.
    run->Pose();
}

}    // namespace engine
