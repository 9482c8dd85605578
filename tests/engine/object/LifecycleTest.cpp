/*
 * Builds small trees of objects, runs them through whole frames and compares the callbacks that
 * their components receive with exact lists. The components append text to one shared list as they
 * are called, and each comparison empties it, so that the next one covers only what happened
 * since. A hand-driven frame takes the place of the engine's loop, which lets a test check what
 * happens at once and what waits for the frame to end. Later tests use the same frame for scenes,
 * transforms, depth limits and routines, mostly by looking at the objects themselves.
 */
#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"

namespace engine {
namespace {

// Shared by all components of a test, so the order of entries is the order of calls across
// objects. SetUp empties it, which also drops whatever the clearing of the last test's scene has
// added.
std::vector<std::string> calls;

// Logs each callback before it runs the matching hook. Whatever the hook causes therefore stands
// behind the call that caused it, and a hook that throws has still left its entry.
class Recorder : public Component {
public:
    static void Describe() {
        // Only the label and the companion are described as fields, not the hooks. The copying
        // test relies on both: the copy logs under its source's label and its companion leads to
        // the copied component. The field is called "friend", which as a C++ keyword could not
        // name the member.
        Description<Recorder>("Recorder")
            .Base<Component>()
            .Field("label", &Recorder::label)
            .Field("friend", &Recorder::companion);
    }
    void OnCreated() override {
        Note("created");
        if (onCreated) onCreated();
    }
    void OnEnabled() override {
        Note("enabled");
        if (onEnabled) onEnabled();
    }
    void OnStart() override { Note("start"); }
    void OnFrame() override {
        Note("frame");
        if (onFrame) onFrame();
    }
    void OnLateFrame() override { Note("late"); }
    void OnDisabled() override { Note("disabled"); }
    void OnDestroyed() override {
        Note("destroyed");
        if (onDestroyed) onDestroyed();
    }

    std::string label;
    Ref<Recorder> companion;
    // Tests set these after AddComponent has returned. On an active object OnCreated and OnEnabled
    // have run by then, so the first two hooks need an object that is still inactive. A hook that
    // captures locals by reference must not run after the test body, and TearDown clears the scene
    // only after those locals are gone.
    std::function<void()> onCreated, onEnabled, onFrame, onDestroyed;

private:
    // The label is read at the time of the call. A component labelled "a" logs "a created", but
    // one that is labelled only after it was added to an active object logs plain "created".
    void Note(const char* what) { calls.push_back(label.empty() ? what : label + " " + what); }
};

// Differs from Recorder only in its frame order of -10, which puts its frame and late calls before
// those of plain Recorders, even older ones.
class Early : public Recorder {
public:
    static void Describe() { Description<Early>("Early").Base<Recorder>().FrameOrder(-10); }
};

// Logs only changes in the tree. Unlike Recorder it puts the label in front even when that is
// empty, so a change before the label is set would show up as " children".
class Watcher : public Component {
public:
    static void Describe() { Description<Watcher>("Watcher").Base<Component>(); }
    void OnParentChanged() override { calls.push_back(label + " parent"); }
    void OnChildrenChanged() override { calls.push_back(label + " children"); }
    std::string label;
};

class LifecycleTest : public testing::Test {
protected:
    // Runs before each test, so the same classes are described again and again in one process. A
    // base is described before the class that names it: Recorder comes before Early.
    void SetUp() override {
        DescribeObjects();
        Recorder::Describe();
        Early::Describe();
        Watcher::Describe();
        calls.clear();
    }
    void TearDown() override { Scene::Clear(); }

    // Destruction comes after the late and end-of-frame calls, so an object given to Destroy
    // during a frame still exists through all of them. Loading comes last, so what a scene's
    // builder creates gets its first start and frame calls in the next RunFrame.
    static void RunFrame() {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FrameCalls::RunRoutines();
        FrameCalls::RunLateFrame();
        FrameCalls::RunEndOfFrame();
        FinishDestroys();
        Scene::FinishLoad();
    }
    // Hands out the entries and leaves the list empty in one step. Calling it without using the
    // result just forgets what the setup logged.
    static std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }
    using Calls = std::vector<std::string>;
};

TEST_F(LifecycleTest, AComponentGetsItsCallsInOrder) {
    SceneObject& object = SceneObject::Create("Thing");
    Ref<Recorder> recorder = object.AddComponent<Recorder>();
    // The parentheses around Calls are needed: the macro would otherwise split its arguments at
    // the comma between the braces.
    EXPECT_EQ(TakeCalls(), (Calls{"created", "enabled"}));
    RunFrame();
    EXPECT_EQ(TakeCalls(), (Calls{"start", "frame", "late"}));
    object.SetActive(false);
    RunFrame();
    EXPECT_EQ(TakeCalls(), (Calls{"disabled"}));
    object.SetActive(true);
    RunFrame();
    // There is no second "start": it comes once, before the first frame call, and not again when
    // the object is switched back on.
    EXPECT_EQ(TakeCalls(), (Calls{"enabled", "frame", "late"}));
    Destroy(&object);
    EXPECT_TRUE(recorder) << "it is still there until the frame ends";
    RunFrame();
    // No "frame" or "late" comes first. Once Destroy has been called, the object gets no more
    // frame calls, although references to it still hold.
    EXPECT_EQ(TakeCalls(), (Calls{"disabled", "destroyed"}));
    EXPECT_FALSE(recorder);
    // A reference whose object is gone equals an empty one, and going through it throws instead of
    // reaching the old memory.
    EXPECT_EQ(recorder, Ref<Recorder>());
    EXPECT_THROW(recorder->label = "x", MissingObject);
}

TEST_F(LifecycleTest, ACallMayChangeTheTreeThatIsBeingSwitched) {
    SceneObject& parent = SceneObject::Create("parent");
    parent.SetActive(false);
    const auto add = [&](const char* label, SceneObject& above) {
        // The parent is inactive while the first five are added, so their labels are set before
        // any callback runs. The one added from the hook finds the parent active and logs its
        // first two calls without a label.
        Recorder* recorder = SceneObject::Create(label, &above).AddComponent<Recorder>();
        recorder->label = label;
        return recorder;
    };
    Recorder* first = add("first", parent);
    Recorder* victim = add("victim", parent);
    Recorder* off = add("off", parent);
    add("below", off->owner);
    add("last", parent);
    // This runs while the parent is still walking over its children. It removes one that is yet to
    // come, switches off another and adds a new one, so the walk must cope with a list that
    // changes under it.
    first->onEnabled = [&] {
        DestroyNow(&victim->owner);
        off->owner.SetActive(false);
        add("new", parent);
    };
    parent.SetActive(true);
    // The victim was never active and so leaves no trace, not even "destroyed". Neither "off" nor
    // "below" is woken, and the unlabelled pair belongs to "new", which is switched on once and
    // not again when the walk goes on.
    EXPECT_EQ(TakeCalls(), (Calls{"first created", "first enabled", "created", "enabled", "last created", "last enabled"}));
    off->owner.SetActive(true);
    // "off" and "below" get their first calls only now, which shows that the switch above passed
    // them by and did not just delay them.
    EXPECT_EQ(TakeCalls(), (Calls{"off created", "off enabled", "below created", "below enabled"}));
}

TEST_F(LifecycleTest, AComponentWithoutCallsIsActiveWithItsObject) {
    SceneObject& parent = SceneObject::Create("parent");
    Transform& plain = SceneObject::Create("child", &parent).GetTransform();
    EXPECT_TRUE(plain.IsActiveAndEnabled());
    int steps = 0;
    // The lambda captures nothing and takes the counter as a parameter. A coroutine keeps its
    // parameters, but the closure is gone at the end of this statement, so a captured reference
    // would dangle at the first resume.
    plain.StartRoutine([](int& steps) -> Routine {
        for (;; ++steps) co_await NextFrame();
    }(steps));
    for (const bool isActive : {true, false, true}) {
        parent.SetActive(isActive);
        EXPECT_EQ(plain.IsActiveAndEnabled(), isActive);
        RunFrame();
    }
    // The routine waits at its first co_await as soon as it is started. The first frame raises the
    // counter to 1, switching off ends the routine, and switching on again does not revive it, so
    // the third frame adds nothing.
    EXPECT_EQ(steps, 1) << "its routine ended when it was switched off";
    plain.SetEnabled(false);
    EXPECT_FALSE(plain.IsActiveAndEnabled());
}

// OnDestroyed is the counterpart of OnCreated: a component that never got the one does not get the
// other.
TEST_F(LifecycleTest, WhatWasNeverActiveGetsNoCalls) {
    SceneObject& object = SceneObject::Create("Thing");
    object.SetActive(false);
    object.AddComponent<Recorder>();
    RunFrame();
    Destroy(&object);
    RunFrame();
    EXPECT_EQ(calls, Calls{});
}

TEST_F(LifecycleTest, FrameCallsComeByClassOrderThenByAge) {
    for (const char* label : {"a", "b"}) SceneObject::Create(label).AddComponent<Recorder>()->label = label;
    // Made last but expected first, so class order must win over age. Age then decides between "a"
    // and "b".
    SceneObject::Create("first").AddComponent<Early>()->label = "early";
    RunFrame();
    TakeCalls();
    // An object that is switched off and on keeps its place in the order.
    Scene::Find("a")->SetActive(false);
    Scene::Find("a")->SetActive(true);
    TakeCalls();
    RunFrame();
    EXPECT_EQ(TakeCalls(), (Calls{"early frame", "a frame", "b frame", "early late", "a late", "b late"}));
}

TEST_F(LifecycleTest, AnExceptionCostsOneCallOnly) {
    Recorder* broken = SceneObject::Create("broken").AddComponent<Recorder>();
    broken->onFrame = [] { throw std::runtime_error("broken on purpose"); };
    SceneObject::Create("fine").AddComponent<Recorder>()->label = "fine";
    TakeCalls();
    RunFrame();
    // The broken component still gets its late call, and the other one misses nothing. Only the
    // rest of the throwing call is lost.
    EXPECT_EQ(TakeCalls(), (Calls{"start", "fine start", "frame", "fine frame", "late", "fine late"}));
}

TEST_F(LifecycleTest, CallbacksMayChangeEverythingAroundThem) {
    SceneObject& parent = SceneObject::Create("parent");
    Recorder* killer = SceneObject::Create("killer", &parent).AddComponent<Recorder>();
    SceneObject& victim = SceneObject::Create("victim", &parent);
    victim.AddComponent<Recorder>()->label = "victim";
    killer->onFrame = [&] {
        DestroyNow(Scene::Find("parent/victim"));
        // The hook belongs to the component that is destroyed here. What follows must not go
        // through killer, and it uses only static functions.
        DestroyNow(&killer->owner);    // itself, in the middle of its own call
        SceneObject::Create("born").AddComponent<Recorder>()->label = "born";
    };
    TakeCalls();
    RunFrame();
    // "born" gets its start and late calls in the frame it was made in, but no frame call, since
    // that round was already running. The victim gets no frame call either, because it was
    // destroyed before its turn.
    EXPECT_EQ(TakeCalls(), (Calls{"start", "victim start", "frame", "victim disabled", "victim destroyed", "disabled",
                                  "destroyed", "created", "enabled", "born start", "born late"}));
    RunFrame();
    EXPECT_EQ(TakeCalls(), (Calls{"born frame", "born late"}));
}

// Objects leave the doomed tree at two moments: "early" after Destroy but before the frame ends,
// "late" from within the parent's own OnDestroyed. Being marked with the tree counts, not where
// the object stands later.
TEST_F(LifecycleTest, AnObjectThatLeavesADestroyedTreeIsStillDestroyed) {
    SceneObject& shelter = SceneObject::Create("shelter");
    SceneObject& parent = SceneObject::Create("parent");
    const Ref<SceneObject> early = &SceneObject::Create("early", &parent), late = &SceneObject::Create("late", &parent);
    early->AddComponent<Recorder>()->label = "early";
    parent.AddComponent<Recorder>()->onDestroyed = [&] { late->SetParent(&shelter); };
    TakeCalls();
    Destroy(&parent);
    early->SetParent(&shelter);
    RunFrame();
    EXPECT_EQ(TakeCalls(), (Calls{"early disabled", "disabled", "destroyed", "early destroyed"}));
    EXPECT_FALSE(early);
    EXPECT_FALSE(late);
    EXPECT_TRUE(shelter.GetChildren().empty());
}

TEST_F(LifecycleTest, AnObjectThatJoinsADestroyedTreeIsDestroyedWithIt) {
    SceneObject& parent = SceneObject::Create("parent");
    Recorder* guest = SceneObject::Create("guest").AddComponent<Recorder>();
    guest->label = "guest";
    parent.AddComponent<Recorder>()->onDestroyed = [&] {
        guest->owner.SetParent(&parent);
        // A component added this late is still returned, so that the caller can use it, but it
        // gets no callbacks.
        parent.AddComponent<Early>()->label = "too late";
    };
    TakeCalls();
    DestroyNow(&parent);
    // Gives anything left pending a chance to run, so that a second round of calls would show up
    // in the list.
    FinishDestroys();
    RunFrame();
    EXPECT_EQ(TakeCalls(), (Calls{"disabled", "destroyed", "guest disabled", "guest destroyed"}));
}

TEST_F(LifecycleTest, AReferenceToADestroyedObjectNeverFindsALaterOne) {
    SceneObject& parent = SceneObject::Create("parent");
    std::vector<Ref<SceneObject>> successors;
    parent.AddComponent<Recorder>()->onDestroyed = [&] {
        // Destroys the object again from within its own destruction, which must not end it twice.
        // The successors are made while the parent is only half gone, when its place could wrongly
        // be given away.
        DestroyNow(&parent);
        for (int i = 0; i < 3; ++i) successors.emplace_back(&SceneObject::Create("successor"));
    };
    DestroyNow(&parent);
    EXPECT_FALSE(Ref<SceneObject>(&parent));
    for (const Ref<SceneObject>& successor : successors) EXPECT_TRUE(successor);
}

TEST_F(LifecycleTest, ATransformIsDestroyedOnlyWithItsObject) {
    SceneObject& object = SceneObject::Create("thing");
    const Ref<Transform> transform = &object.GetTransform();
    Destroy(transform);
    DestroyNow(transform);
    RunFrame();
    ASSERT_TRUE(transform);
    DestroyNow(&object);
    EXPECT_FALSE(transform);
}

TEST_F(LifecycleTest, ACopyPointsInsideItselfAndTemplatesStaySilent) {
    Ref<SceneObject> pattern = SceneObject::CreateTemplate("Lamp");
    SceneObject& bulb = SceneObject::Create("Bulb");
    // Must come before the components are added. Below the template they stay silent, while in the
    // scene the bulb's Recorder would log "created" and "enabled" at once.
    bulb.SetParent(pattern.Get(), false);
    Recorder* outer = pattern->AddComponent<Recorder>();
    Recorder* inner = bulb.AddComponent<Recorder>();
    outer->label = "outer";
    inner->label = "inner";
    outer->companion = inner;
    EXPECT_EQ(TakeCalls(), Calls{});

    SceneObject& copy = Clone(*pattern, Vector3(1, 2, 3), noRotation);
    EXPECT_EQ(TakeCalls(), (Calls{"outer created", "outer enabled", "inner created", "inner enabled"}));
    EXPECT_EQ(copy.name, "Lamp(Clone)");
    EXPECT_EQ(copy.GetTransform().GetPosition(), Vector3(1, 2, 3));
    Recorder* copiedInner = copy.Find("Bulb")->GetComponent<Recorder>();
    // A reference to something inside the copied tree is led to its counterpart in the copy.
    // Otherwise the copy would hang on to the template's component.
    EXPECT_EQ(copy.GetComponent<Recorder>()->companion, copiedInner);
    EXPECT_NE(copiedInner, inner);

    pattern = nullptr;
    RunFrame();
    EXPECT_EQ(copy.GetComponent<Recorder>()->companion, copiedInner) << "the template went, the copy stays whole";
}

TEST_F(LifecycleTest, LoadingASceneDestroysAllObjectsThatAreNotKept) {
    SceneObject::Create("kept").isKeptAcrossScenes = true;
    SceneObject::Create("old").AddComponent<Recorder>();
    TakeCalls();
    Scene::LoadAfterFrame("next", [] { SceneObject::Create("new"); });
    EXPECT_TRUE(Scene::Find("old"));
    RunFrame();
    EXPECT_TRUE(Scene::Find("kept"));
    EXPECT_FALSE(Scene::Find("old"));
    EXPECT_TRUE(Scene::Find("new"));
    // The new scene's object has no Recorder, so the last entry can only come from "old".
    EXPECT_EQ(calls.back(), "destroyed");
}

TEST_F(LifecycleTest, AnAddedSceneComesAndGoesWithItsOwnObjects) {
    Scene::LoadAfterFrame("town", [] { SceneObject::Create("house"); });
    Scene::LoadAfterFrame(
        "fair",
        [] {
            SceneObject::Create("tent");
            SceneObject::Create("flag");
            SceneObject::Create("banner").isKeptAcrossScenes = true;
        },
        SceneLoadMode::Additive);
    Scene::LoadAfterFrame(
        "circus", [] { SceneObject::Create("ring"); }, SceneLoadMode::Additive);
    RunFrame();
    EXPECT_EQ(Scene::GetName(), "town");
    EXPECT_EQ(Scene::GetAge(), 0);
    // The flag was made by "fair" but now stands below an object of "town", so it goes with that
    // scene and outlives the unloading of "fair".
    Scene::Find("flag")->SetParent(Scene::Find("house"));
    // Made outside any builder, so it belongs to the main scene, "town", and goes when that is
    // unloaded.
    SceneObject::Create("passer-by");

    EXPECT_FALSE(Scene::UnloadAfterFrame("nowhere"));
    EXPECT_TRUE(Scene::UnloadAfterFrame("fair"));
    EXPECT_TRUE(Scene::Find("tent")) << "until the frame is over";
    RunFrame();
    EXPECT_FALSE(Scene::IsLoaded("fair"));
    EXPECT_FALSE(Scene::Find("tent"));
    for (const char* stays : {"house/flag", "banner", "passer-by", "ring"}) EXPECT_TRUE(Scene::Find(stays)) << stays;

    Scene::LoadAfterFrame(
        "circus", [] { SceneObject::Create("second ring"); }, SceneLoadMode::Additive);
    RunFrame();
    EXPECT_TRUE(Scene::UnloadAfterFrame("circus"));
    RunFrame();
    EXPECT_FALSE(Scene::Find("second ring")) << "the newest scene of that name is unloaded first";
    EXPECT_TRUE(Scene::Find("ring"));

    EXPECT_TRUE(Scene::UnloadAfterFrame("town"));
    RunFrame();
    EXPECT_EQ(Scene::GetName(), "circus") << "it takes the place of the one it was added to";
    EXPECT_FALSE(Scene::Find("house"));
    EXPECT_FALSE(Scene::Find("passer-by"));
    EXPECT_TRUE(Scene::Find("ring"));
    EXPECT_FALSE(Scene::UnloadAfterFrame("circus")) << "there is always one";
}

TEST_F(LifecycleTest, MovingInTheTreeKeepsThePlaceInTheWorld) {
    SceneObject& parent = SceneObject::Create("parent");
    parent.GetTransform().SetPosition({10, 0, 0});
    parent.GetTransform().SetEuler({0, 90, 0});
    SceneObject& child = SceneObject::Create("child");
    child.GetTransform().SetPosition({1, 2, 3});
    child.SetParent(&parent);
    EXPECT_LT(glm::distance(child.GetTransform().GetPosition(), Vector3(1, 2, 3)), 1e-5f);
    parent.GetTransform().SetPosition({11, 0, 0});
    // The parent's turn does not matter here: moving it by 1 along x moves the child by exactly
    // that in the world, from (1, 2, 3) to (2, 2, 3). The tolerance is for rounding in the
    // rotation.
    EXPECT_LT(glm::distance(child.GetTransform().GetPosition(), Vector3(2, 2, 3)), 1e-5f);
    parent.SetParent(&child);
    EXPECT_EQ(parent.GetParent(), nullptr) << "no object can stand below its own child";
}

TEST_F(LifecycleTest, AnObjectInAClosedWindowAppearsWhenItOpens) {
    // A closed window is scaled to 0. One that is scaled in two dimensions only has no depth.
    for (const Vector3& closed : {Vector3(0, 0, 0), Vector3(2, 2, 0)}) {
        SceneObject& window = SceneObject::Create("window");
        window.GetTransform().SetPosition({10, 0, 0});
        window.GetTransform().SetLocalScale(closed);
        Transform& icon = SceneObject::Create("icon").GetTransform();
        icon.SetPosition({14, 6, 5});
        icon.owner.SetParent(&window);
        // At scale 0 every point falls onto the window's own position. At (2, 2, 0) the icon's
        // local place is ((14 - 10) / 2, 6 / 2, 0) = (2, 3, 0), which gives (14, 6, 0) in the
        // world, both while closed and after opening to (2, 2, 2). No division by the zero scale
        // may leave infinities behind.
        const Vector3 expected = closed.x == 0 ? Vector3(10, 0, 0) : Vector3(14, 6, 0);
        EXPECT_EQ(icon.GetPosition(), expected);
        icon.SetPosition({14, 6, 5});
        window.GetTransform().SetLocalScale({2, 2, 2});
        EXPECT_EQ(icon.GetPosition(), expected);
        // Where the window had no extent the icon keeps a local scale of 1 and grows to 2. Along x
        // and y of the flat window it was given 1 / 2 to keep its size, so it ends at 1.
        EXPECT_EQ(icon.GetWorldScale(), closed.x == 0 ? Vector3(2, 2, 2) : Vector3(1, 1, 2));
    }
}

TEST_F(LifecycleTest, NoTreeGetsSoDeepThatAWalkExhaustsTheStack) {
    SceneObject& top = SceneObject::Create("top");
    SceneObject* bottom = &top;
    // When Create throws, the assignment does not happen, so bottom stays at the deepest link that
    // was allowed.
    EXPECT_THROW(for (int i = 0; i < 20000; ++i) bottom = &SceneObject::Create("link", bottom), std::runtime_error);
    SceneObject& copy = Clone(top);
    const int alive = Object::CountAlive();
    SceneObject* const second = top.GetChildren().front();
    // These three miss the limit by one level. If the chain has D levels, hanging the copy below
    // top needs 1 + D, and a clone of second below second needs 2 + (D - 1).
    EXPECT_THROW(copy.SetParent(&top), std::runtime_error);
    EXPECT_THROW(Clone(*second, second), std::runtime_error);
    EXPECT_THROW(CloneTemplate(*second, second), std::runtime_error);
    // A clone that fails halfway must not leave the objects it had already made.
    EXPECT_EQ(Object::CountAlive(), alive);
    EXPECT_EQ(copy.GetParent(), nullptr);
    second->SetParent(&copy);
    EXPECT_EQ(&bottom->GetRoot(), &copy) << "as deep as before";
}

TEST_F(LifecycleTest, ComponentsHearOfChangesToTheirParentsAndChildren) {
    SceneObject& room = SceneObject::Create("room");
    SceneObject& shelf = SceneObject::Create("shelf", &room);
    SceneObject& book = SceneObject::Create("book", &shelf);
    room.AddComponent<Watcher>()->label = "room";
    book.AddComponent<Watcher>()->label = "book";
    SceneObject& chair = SceneObject::Create("chair", &room);
    EXPECT_EQ(TakeCalls(), Calls{"room children"});
    chair.SetSiblingIndex(0);
    EXPECT_EQ(TakeCalls(), Calls{"room children"});
    shelf.SetParent(nullptr);
    // The book's own parent is still the shelf. It hears of the change because an ancestor further
    // up got a new parent.
    EXPECT_EQ(TakeCalls(), (Calls{"room children", "book parent"}));
    DestroyNow(&chair);
    EXPECT_EQ(TakeCalls(), Calls{"room children"});
    DestroyNow(&room);
    EXPECT_EQ(TakeCalls(), Calls{});
}

TEST_F(LifecycleTest, RoutinesGoOnOverFramesAndEndWithTheirObject) {
    Clock::SetStep(0.1);
    Recorder* recorder = SceneObject::Create("thing").AddComponent<Recorder>();
    recorder->StartRoutine([](Recorder& self) -> Routine {
        calls.push_back("first step");
        co_await NextFrame();
        calls.push_back("next frame");
        co_await Seconds(0.25f);
        calls.push_back("later");
        DestroyNow(&self.owner);
        co_await NextFrame();
        calls.push_back("never");
    }(*recorder));
    EXPECT_EQ(calls.back(), "first step");
    RunFrame();
    // The list also holds the component's own frame calls, so the routine's entries are searched
    // for instead of comparing the whole list.
    EXPECT_NE(std::find(calls.begin(), calls.end(), "next frame"), calls.end());
    TakeCalls();
    RunFrame();
    RunFrame();
    EXPECT_EQ(std::find(calls.begin(), calls.end(), "later"), calls.end());
    // With steps of 0.1 the two frames before make 0.2 seconds, short of 0.25. The first of these
    // three passes it, and the others would resume the routine if destroying its object had not
    // ended it.
    for (int i = 0; i < 3; ++i) RunFrame();
    EXPECT_NE(std::find(calls.begin(), calls.end(), "later"), calls.end());
    EXPECT_EQ(std::find(calls.begin(), calls.end(), "never"), calls.end());
    // The step outlasts the test, so it is put back for the tests that follow.
    Clock::SetStep(0);
}

TEST_F(LifecycleTest, ARoutineMayStartInOnCreatedAndStopWhileItsObjectIsInactive) {
    SceneObject& object = SceneObject::Create("thing");
    object.SetActive(false);
    Recorder* recorder = object.AddComponent<Recorder>();
    int steps = 0;
    // Set while the object is inactive, so OnCreated has not run yet. The routine thus starts
    // before the component's first OnEnabled.
    recorder->onCreated = [&] {
        recorder->StartRoutine([](int& steps) -> Routine {
            for (;; ++steps) co_await NextFrame();
        }(steps));
    };
    object.SetActive(true);
    RunFrame();
    EXPECT_EQ(steps, 1);
    // The component is already disabled when its object is switched off, so that switch has no
    // OnDisabled to give. The routine must have ended all the same once both are back on.
    recorder->SetEnabled(false);
    object.SetActive(false);
    object.SetActive(true);
    recorder->SetEnabled(true);
    RunFrame();
    EXPECT_EQ(steps, 1);
}

}    // namespace
}    // namespace engine
