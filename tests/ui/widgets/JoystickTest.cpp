// The finger that moves a joystick, whatever the other fingers do.
#include "ui/widgets/UIJoystick.h"

#include <random>

#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "core/page/WebGLTouch.h"
#include "engine/bridge/SettingFile.h"
#include "engine/input/TouchGestures.h"
#include "support/AllocationCounter.h"
#include "support/CapturedLog.h"
#include "ui/TemplateFixture.h"

namespace client {
namespace {

/// Runs each test twice: with touches of the device, and with those of a host page.
class JoystickTest : public TemplateFixture, public testing::WithParamInterface<bool> {
protected:
    // The page variant sets the platform type before the Initialize calls read it, and assigns the
    // platform after them so that it keeps this value. The device variant only needs the component
    // that turns input into gestures.
    JoystickTest() {
        if (IsPage()) {
            SettingFile::Set({{"platType", "Web"}});
            WebGLChannelAgent::Initialize();
            WebGLDevice::Initialize();
            WebGLDevice::platform = PlatformName::iosWeb;
            // The old event system goes first, so that there are not two at a time when WebGLTouch
            // starts.
            DestroyNow(&EventSystem::Current()->owner);
            SceneObject::Create("EventSystem", &SceneObject::Create("GameRoot")).AddComponent<EventSystem>();
            WebGLTouch::Initialize();
        } else {
            SceneObject::Create("Gestures").AddComponent<TouchGestures>();
        }
    }
    // The scene is cleared before the listeners are counted, because they are removed when a
    // joystick is destroyed. It also has to happen while the log still exists, since listeners of
    // a joystick may write to it. The settings are global, so they are put back for the tests that
    // follow.
    ~JoystickTest() override {
        Scene::Clear();
        EXPECT_EQ(TouchGestures::CountHandlers(), 0) << "a destroyed joystick has no listeners";
        EXPECT_FALSE(TouchGestures::fingerCameDown.HasListeners() || WebGLTouch::On_TouchStart.HasListeners());
        SettingFile::Set({{"platType", "Android"}});
        WebGLChannelAgent::Initialize();
        WebGLDevice::Initialize();
    }
    static bool IsPage() { return GetParam(); }

    /// Adds a joystick in the middle of a touch area of 200 x 200 pixels at the bottom left, with a thumb in its middle.
    UIJoystick& AddJoystick(const std::string& fields) {
        SceneObject& area = Show(R"({"rect": [0, 0, 200, 200], "name": "Area", "children": [
            {"name": "Root", "components": [{"type": "RectTransform"}], "children": [
                {"name": "bg", "components": [{"type": "RectTransform"}, {"type": "Image", "raycastTarget": false}]},
                {"name": "thumb", "components": [{"type": "RectTransform", "sizeDelta": [30, 30]}]}]}],
            "components": [{"type": "UIJoystick", "visibleRoot": "Root", "thumb": "Root/thumb", "bg": "Root/bg", )" +
                                 fields + "}]}");
        root = area.Find("Root");
        auto& joystick = *area.GetComponent<UIJoystick>();
        // A release is reported with finger -1, and any other number shows up as "wrong" in the
        // log. Updates are only remembered and not logged, because their number depends on the
        // frames that run.
        joystick.AddIsTouchedListener([this](bool isTouched, int finger) {
            calls += isTouched ? Format("touched{0} ", finger) : finger == -1 ? "free " : "wrong ";
        });
        joystick.AddDragBeginListener([this](float x, float y) { Note("begin", x, y); });
        joystick.AddDragUpdateListener([this](float x, float y) { last = {x, y}; });
        joystick.AddDragEndListener([this](float x, float y) { Note("end", x, y); });
        RunFrame();
        return joystick;
    }
    void Note(const char* what, float x, float y) { calls += Format("{0}({1},{2}) ", what, RoundToInt(x), RoundToInt(y)); }
    // Reading empties the log, so a check sees only what happened since the last one.
    std::string TakeCalls() { return std::exchange(calls, ""); }

    // The page reports a touch as text with finger, x and y, separated by commas.
    static std::string Info(int finger, Vector2 place) { return Format("{0},{1},{2}", finger, place.x, place.y); }
    static void Press(int finger, Vector2 place) {
        IsPage() ? WebGLTouch::OnWebTouchStart(Info(finger, place)) : Input::BeginTouch(finger, place);
        RunFrame();
    }
    static void Move(int finger, Vector2 place) {
        IsPage() ? WebGLTouch::OnWebTouchMove(Info(finger, place)) : Input::MoveTouch(finger, place);
        RunFrame();
    }
    // The page variant always reports (0, 0) as the place of the end. A joystick therefore has to
    // take the values for its end event from the last movement and not from the lift.
    static void Lift(int finger, bool isCanceled = false) {
        if (!IsPage())
            Input::EndTouch(finger, isCanceled);
        else
            isCanceled ? WebGLTouch::OnWebTouchCancel(Info(finger, {0, 0})) : WebGLTouch::OnWebTouchEnd(Info(finger, {0, 0}));
        RunFrame();
    }
    Vector2 RootPlace() const { return Vector2(root->GetTransform().GetPosition()); }

    Ref<SceneObject> root;
    std::string calls;
    Vector2 last{0.0f};
};

TEST_P(JoystickTest, TheThumbFollowsItsFingerAsFarAsItMay) {
    AddJoystick(R"("rotateBG": true)");
    Press(2, {110, 100});
    // The finger is 10 pixels right of the middle, and still the drag begins at zero.
    EXPECT_EQ(TakeCalls(), "touched2 begin(0,0) ");
    Move(2, {300, 100});
    RunFrame();
    // The finger is 200 pixels from the middle, and the offset is cut to 80. The thumb stops at
    // 100 + 80 = 180.
    EXPECT_EQ(last, Vector2(80, 0));
    EXPECT_EQ(Vector2(root->Find("thumb")->GetTransform().GetPosition()), Vector2(180, 100));
    EXPECT_NEAR(root->Find("bg")->GetTransform().GetEuler().z, 90, 0.01f);
    // Other fingers touch the screen, even on the joystick.
    Press(3, {100, 100});
    // The second lift has no press before it, and finger 7 was never down. Neither may release the
    // joystick that finger 2 holds.
    Lift(3);
    Lift(3);
    Lift(7);
    EXPECT_EQ(TakeCalls(), "");
    // Finger 3 is still down when finger 2 leaves. It may not take over the joystick, and its own
    // lift later has to stay silent.
    Press(3, {300, 250});
    Lift(2);
    EXPECT_EQ(TakeCalls(), "free end(80,0) ");
    RunFrame();
    EXPECT_EQ(Vector2(root->Find("thumb")->GetTransform().GetPosition()), Vector2(100, 100));
    EXPECT_EQ(root->Find("bg")->GetTransform().GetLocalRotation(), noRotation);
    Lift(3);
    EXPECT_EQ(TakeCalls(), "");
}

TEST_P(JoystickTest, EachModeHasItsOwnAreaForTheFirstTouch) {
    // LocalDynamic accepts a touch inside the range of 150 x 120 from the corner, or on the root.
    // (149, 110) is in the range and pulls the root there, while (60, 149) is above the range but
    // on the root, which then stays. Fixed accepts (60, 60) but not (170, 100), although both are
    // in the touch area. Dynamic even takes (300, 250), outside of the area.
    const struct {
        const char* mode;
        Vector2 touch;
        bool isTaken;
        Vector2 root;    // its position during the touch
    } cases[] = {
        {"Fixed", {60, 60}, true, {100, 100}},          {"Fixed", {170, 100}, false, {100, 100}},
        {"Dynamic", {300, 250}, true, {300, 250}},      {"LocalDynamic", {140, 30}, true, {140, 30}},
        {"LocalDynamic", {170, 60}, false, {100, 100}},    // right of the area, and beside the root
        {"LocalDynamic", {149, 110}, true, {149, 110}}, {"LocalDynamic", {60, 149}, true, {100, 100}},
    };
    for (const auto& [mode, touch, isTaken, place] : cases) {
        SCOPED_TRACE(Format("{0} {1},{2}", mode, touch.x, touch.y));
        UIJoystick& joystick = AddJoystick(Format("\"mode\": \"{0}\"", mode));
        // The range matters only to the LocalDynamic rows, but it is set for the others too, to
        // show that they ignore it.
        joystick.SetDynamicRange(150, 120);
        Press(1, touch);
        EXPECT_EQ(TakeCalls(), isTaken ? "touched1 begin(0,0) " : "");
        EXPECT_EQ(RootPlace(), place);
        Lift(1);
        // A touch that was not taken must leave no trace at its end, either.
        EXPECT_EQ(TakeCalls().starts_with("free end("), isTaken);
        EXPECT_EQ(RootPlace(), Vector2(100, 100));
        DestroyNow(&joystick.owner);
    }
}

TEST_P(JoystickTest, ItGoesBackToItsPlaceAlsoWhenTheScreenHasAnotherSize) {
    UIJoystick& joystick = AddJoystick(R"("mode": "Dynamic")");
    Press(1, {300, 250});
    // The area grows while the root is away from its place. Its old position (100, 100) would no
    // longer be the middle, so the way back has to follow the new size.
    RectOf(joystick.owner).SetSizeDelta({300, 260});
    Lift(1);
    EXPECT_EQ(RootPlace(), Vector2(150, 130)) << "the middle";
}

TEST_P(JoystickTest, ADynamicOneShowsOnlyWhileItIsTouched) {
    AddJoystick(R"("mode": "Dynamic", "isAutoFade": true)");
    EXPECT_FALSE(root->IsActive());
    Press(1, {50, 60});
    EXPECT_TRUE(root->IsActive());
    Lift(1);
    EXPECT_FALSE(root->IsActive());
    Press(1, {50, 60});
    Move(1, {70, 60});
    TakeCalls();
    // A canceled touch releases the joystick without an end event, and unlike a lift it neither
    // hides the root nor moves it back.
    Lift(1, true);
    EXPECT_EQ(TakeCalls(), "free ") << "the finger was not lifted";
    EXPECT_TRUE(root->IsActive());
    EXPECT_EQ(RootPlace(), Vector2(50, 60)) << "it stays in sight";
    // The next complete touch cleans up what the canceled one left in sight.
    Press(4, {10, 10});
    Lift(4);
    EXPECT_FALSE(root->IsActive());
}

TEST_P(JoystickTest, APressOnTheUINeverSteers) {
    UIJoystick& joystick = AddJoystick(R"("mode": "Dynamic")");
    Show(R"({"rect": [0, 0, 400, 150], "components": [{"type": "Image"}]})");
    // The panel reaches up to y = 150, so the press hits it. Moving to (200, 200) leaves the
    // panel, but only the place of the press counts.
    Press(1, {100, 100});
    Move(1, {200, 200});
    EXPECT_EQ(TakeCalls(), "");
    Lift(1);
    // A press while the joystick is hidden does not steer, either.
    joystick.owner.SetActive(false);
    // The finger is already down when the joystick appears. A movement alone must not start a
    // touch, and the press at the end shows that a new one still does.
    Press(1, {200, 200});
    joystick.owner.SetActive(true);
    Move(1, {250, 200});
    EXPECT_EQ(TakeCalls(), "");
    Lift(1);
    Press(1, {200, 200});
    EXPECT_EQ(TakeCalls(), "touched1 begin(0,0) ");
}

TEST_P(JoystickTest, ALostTouchReleasesTheJoystick) {
    AddJoystick(R"("mode": "LocalDynamic")");
    // A change of scene ends the touch.
    Press(1, {60, 60});
    // The touch ends without an end event, because nobody lifted the finger.
    Scene::Changed().Invoke("isle", "wood");
    EXPECT_EQ(TakeCalls(), "touched1 begin(0,0) free ");
    EXPECT_EQ(RootPlace(), Vector2(100, 100));
    // The finger is lifted after the joystick has let go of it, and the next change of scene finds
    // nothing held. Both must be silent, or listeners would hear of a second release.
    Lift(1);
    Scene::Changed().Invoke("wood", "isle");
    EXPECT_EQ(TakeCalls(), "");

    // The end of the touch is not reported. It is noticed after three seconds in which the device sees no finger.
    if (IsPage()) Input::BeginTouch(1, {60, 60});    // the device also sees the touches that the page reports
    Press(1, {60, 60});
    TakeCalls();
    // Forty frames are longer than the limit of three seconds. A resting finger sends no
    // movements, so it counts as present only because the device still sees it.
    RunFrames(40);
    EXPECT_EQ(TakeCalls(), "") << "a thumb may rest";
    // Without handlers the joystick does not hear of the end that the reset below may cause, so it
    // has to notice the loss by itself.
    if (!IsPage()) TouchGestures::RemoveAllHandlers();
    Input::Reset();
    // About ten frames make a second here: 29 stay just below the limit, and three more pass it.
    RunFrames(29);
    EXPECT_EQ(TakeCalls(), "");
    RunFrames(3);
    EXPECT_EQ(TakeCalls(), "free ");

    if (!IsPage()) return;    // without handlers it gets no more touches

    // On a host where the device sees no fingers at all, each movement shows that the finger is still down.
    Press(1, {60, 60});
    TakeCalls();
    // The four rounds take 84 frames, far beyond the limit, but only 21 lie between two movements.
    // A movement therefore has to start the time again.
    for (int step = 0; step < 4; ++step) {
        Move(1, {70 + step, 60});
        RunFrames(20);
    }
    EXPECT_EQ(TakeCalls(), "");

    // The same finger presses something else, although the end of its first touch was not reported.
    Press(1, {60, 60});
    Show(R"({"rect": [200, 200, 100, 100], "components": [{"type": "Image"}]})");
    // Pressing with a finger that is still held also reports the end of the old touch. That is not
    // the point here, so it is thrown away.
    TakeCalls();
    // The press lands on the image, so the old touch ends and no new one begins.
    Press(1, {250, 250});
    EXPECT_EQ(TakeCalls(), "free end(0,0) ");
}

TEST_P(JoystickTest, ListenersMayDestroyEverything) {
    // The number picks the call in which the joystick is destroyed: 0 is the touch, 1 the begin of
    // the drag, and the later ones fall on updates, the release or the end.
    for (int when = 0; when < 5; ++when) {
        UIJoystick& joystick = AddJoystick(R"("mode": "Dynamic", "isAutoFade": true)");
        int calls = 0;
        // The unused parameters let one function serve all four kinds of listener. The Ref is
        // empty once the object is gone, so it is not destroyed twice, while the calls are still
        // counted.
        const auto destroy = [&, object = Ref<SceneObject>(&joystick.owner)](auto...) {
            if (calls++ == when && object) DestroyNow(object.Get());
        };
        joystick.AddIsTouchedListener(destroy);
        joystick.AddDragBeginListener(destroy);
        joystick.AddDragUpdateListener(destroy);
        joystick.AddDragEndListener(destroy);
        const Ref<UIJoystick> alive = &joystick;
        Press(1, {60, 60});
        // The movement and the frames after it give the update listener its turn. After an early
        // destruction the same touch goes on with no joystick, which has to be harmless.
        Move(1, {90, 60});
        RunFrame();
        RunFrame();
        Lift(1);
        RunFrame();
        EXPECT_FALSE(alive) << when;
        // Proves that the chosen call was reached, so no round passes without its destruction.
        EXPECT_GT(calls, when);
    }
    // Its parts may be destroyed, too.
    for (const char* part : {"thumb", "bg", ""}) {
        UIJoystick& joystick = AddJoystick(R"("mode": "Dynamic", "rotateBG": true)");
        Press(1, {60, 60});
        // The empty name stands for the root itself, which takes thumb and bg with it. There is
        // nothing to compare afterwards: it is enough that the rest of this touch and a second one
        // run through.
        DestroyNow(*part ? root->Find(part) : root.Get());
        Move(1, {90, 60});
        Lift(1);
        Press(1, {60, 60});
        Lift(1);
        DestroyNow(&joystick.owner);
    }
}

TEST_P(JoystickTest, AnErrorOfAListenerDoesNotKeepItTouched) {
    CapturedLog log;
    // This listener is added behind the ones that write the log. It throws at the touch and again
    // at the release, which makes the two messages counted at the end.
    AddJoystick(R"("mode": "Dynamic")").AddIsTouchedListener([](bool, int) { throw std::runtime_error("on purpose"); });
    Press(1, {60, 60});
    EXPECT_EQ(TakeCalls(), "touched1 begin(0,0) ");
    Lift(1);
    // The error may not stop the release halfway, so the end event and the way back to the middle
    // must still follow.
    EXPECT_EQ(TakeCalls(), "free end(0,0) ");
    EXPECT_EQ(RootPlace(), Vector2(100, 100));
    EXPECT_EQ(log.Take().size(), 2);
}

TEST_P(JoystickTest, HoldingItAllocatesNothing) {
    AddJoystick(R"("mode": "Dynamic", "rotateBG": true)");
    Press(1, {60, 60});
    int before = 0;
    for (int frame = 0; frame < 30; ++frame) {
        // The first ten frames may allocate, for instance while buffers grow to their final size.
        // From here on the number must not change.
        if (frame == 10) before = CountAllocations();
        if (!IsPage()) Input::MoveTouch(1, {60 + frame * 3, 60 + frame % 5 * 7});    // a page sends text, which needs allocations
        RunFrame();
    }
    EXPECT_EQ(CountAllocations(), before);
}

TEST_P(JoystickTest, AfterAnyCourseOfTouchesItIsFree) {
    UIJoystick& joystick = AddJoystick(R"("mode": "LocalDynamic", "rotateBG": true)");
    // The image covers a part of the touch area, so presses there sometimes go to the joystick and
    // sometimes, while it is shown, to the image.
    SceneObject& menu = Show(R"({"rect": [120, 0, 100, 100], "components": [{"type": "Image"}]})");
    bool isHeld = false;
    joystick.AddIsTouchedListener([&](bool isTouched, int) { isHeld = isTouched; });
    // The seed is fixed, so a failing course can be repeated.
    std::mt19937 random(7);
    const auto upTo = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    int timesHeld = 0;
    for (int course = 0; course < 40; ++course) {
        for (int step = 0; step < 40; ++step) {
            const int finger = upTo(4);
            const Vector2 place(upTo(400), upTo(300));
            const std::function<void()> steps[] = {
                [&] { Press(finger, place); },
                [&] {
                    // These presses stay near the corner where the joystick is. Presses across the
                    // whole screen would seldom hit it, and the test would say little.
                    Press(finger, {upTo(200), upTo(150)});
                },
                [&] { Move(finger, place); },
                [&] { Lift(finger); },
                [&] { Lift(finger, upTo(3) == 0); },
                [&] { menu.SetActive(!menu.IsActiveSelf()); },
                [&] { joystick.owner.SetActive(upTo(4) > 0); },
                [&] { joystick.SetDynamicRange(place.x, place.y); },
                [&] { RunFrame(); },
            };
            steps[upTo(std::size(steps))]();
            timesHeld += isHeld;
        }
        // A course may end with the joystick inactive, with fingers down or with a lift that was
        // never seen. Activating it and lifting all four fingers brings it into a known state.
        joystick.owner.SetActive(true);
        for (int finger = 0; finger < 4; ++finger) Lift(finger);
        // Longer than the three seconds, so that a touch whose end got lost is noticed, too.
        RunFrames(35);
        ASSERT_FALSE(isHeld) << "after course " << course;
        ASSERT_EQ(root->Find("thumb")->GetTransform().GetLocalPosition(), Vector3(0.0f));
    }
    // At least a hundred of the 1600 steps must find the joystick held, or the check after each
    // course would prove nothing.
    EXPECT_GT(timesHeld, 100);
}

INSTANTIATE_TEST_SUITE_P(Touches, JoystickTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "OfAPage" : "OfTheDevice"; });

// Uses touches of the device only, so it runs once and not for both sources of touches.
class JoystickAndGesturesTest : public TemplateFixture {};

TEST_F(JoystickAndGesturesTest, TheOtherFingersStayFree) {
    SceneObject::Create("Gestures").AddComponent<TouchGestures>();
    // The dot makes the object its own visible root, so one rectangle of 100 x 100 is both touch
    // area and joystick.
    SceneObject& object =
        Show(R"({"rect": [0, 0, 100, 100], "components": [{"type": "UIJoystick", "visibleRoot": ".", "thumb": "thumb"}],
                                   "children": [{"name": "thumb", "components": [{"type": "RectTransform"}]}]})");
    bool isTouched = false;
    object.GetComponent<UIJoystick>()->AddIsTouchedListener([&](bool isNowTouched, int) { isTouched = isNowTouched; });
    std::string heard;
    Vector2 swiped{0.0f};
    // The handlers are global and refer to variables of this test, so they must be removed before
    // it returns.
    TouchGestures::on.swipe = [&](const TouchGesture& gesture) { swiped += gesture.deltaPosition; };
    TouchGestures::on.pinch = [&](const TouchGesture&) { heard += "pinch "; };
    TouchGestures::on.simpleTap = [&](const TouchGesture&) { heard += "tap "; };
    Input::BeginTouch(1, {50, 50});
    RunFrame();
    Input::BeginTouch(2, {200, 200});
    RunFrame();
    // Finger 1 goes right by 40 in all and finger 2 goes up by 60. The sum of the swipes is (0,
    // 60), so the joystick's finger adds nothing to it.
    for (int i = 1; i <= 4; ++i) {
        Input::MoveTouch(1, {50 + i * 10, 50});
        Input::MoveTouch(2, {200, 200 + i * 15});
        RunFrame();
    }
    EXPECT_TRUE(isTouched);
    EXPECT_EQ(swiped, Vector2(0, 60)) << "it turns the camera";
    Input::EndTouch(2);
    RunFrame();
    Input::EndTouch(1);
    RunFrame();
    // A short touch without movement would be a tap anywhere else. The empty log also shows that
    // the two fingers before were not taken for a pinch.
    Input::BeginTouch(1, {50, 50});
    RunFrame();
    Input::EndTouch(1);
    RunFrame();
    EXPECT_EQ(heard, "") << "a touch on the joystick taps nothing behind it";
    // Two thumbs that come down in one frame: the first one walks, and the other one taps.
    Input::BeginTouch(1, {50, 50});
    Input::BeginTouch(2, {60, 60});
    RunFrame();
    Input::EndTouch(1);
    RunFrame();
    // The second finger is still down on the joystick and must not take over when the first one
    // leaves.
    EXPECT_FALSE(isTouched);
    // It started on the joystick but was not taken by it, so its movement by 60 counts as a swipe.
    Input::MoveTouch(2, {60, 120});
    swiped = {0, 0};
    RunFrame();
    EXPECT_EQ(swiped, Vector2(0, 60));
    Input::EndTouch(2);
    RunFrame();
    TouchGestures::RemoveAllHandlers();
}

}    // namespace
}    // namespace client
