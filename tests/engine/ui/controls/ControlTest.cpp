/*
 * Builds UI controls on the canvas of the fixture, feeds them simulated pointer, key, text and raw
 * SDL input, and checks the values, texts, tints and listener calls that come out. Input is
 * handled when a frame runs, so most tests queue it, call RunFrame and then look, while setters
 * such as SetText or SetEnabled are expected to show their effect at once. Rectangles are x, y,
 * width and height from the bottom left, with y pointing up. Listeners write into local counters,
 * logs or vectors, which are compared whole so that a surplus call is noticed too. Some tests wire
 * controls from Lua to check that scripts reach the same members.
 */
#include <SDL.h>

#include "engine/graphics/components/Camera.h"
#include "engine/lua/Modules.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/ToggleGroup.h"
#include "engine/ui/graphics/Text.h"

namespace engine {
namespace {

using testing::ElementsAre;

// Adds controls as the tests need them: an object at the given place, an image for the pointer to
// hit, then the control itself. The object is named after its type, and the script test relies on
// that when it looks for 'Button' below the canvas.
class ControlTest : public UIFixture {
protected:
    template <class T>
    T& AddControl(const Rectangle& place) {
        SceneObject& object = Add(TypeOf<T>().name, place);
        AddImage(object);
        return *object.AddComponent<T>();
    }
};

TEST_F(ControlTest, AButtonAnswersClicksAndKeysWhileItIsInteractable) {
    Button& button = AddControl<Button>({0, 0, 100, 50});
    int clicks = 0;
    button.onClick.AddListener([&] { ++clicks; });
    Click({50, 25});
    EXPECT_EQ(clicks, 1);
    // Nothing selects the button explicitly; the click before has made it the receiver of the key.
    Input::PressKey(KeyCode::Return);
    RunFrame();
    EXPECT_EQ(clicks, 2);
    Input::PressMouse(1);
    Input::ReleaseMouse(1);
    RunFrame();
    // A second frame gives a late click the time to show up, since the count is expected to stay
    // as it is.
    RunFrame();
    EXPECT_EQ(clicks, 2) << "the right button does not count";
    CanvasGroup& group = *canvas->owner.AddComponent<CanvasGroup>();
    // The two switches are tried one at a time: first the group is off while the button's own flag
    // is on, then the other way round. Either one is enough to keep the count at 2.
    group.SetInteractable(false);
    Click({50, 25});
    EXPECT_EQ(button.GetState(), SelectionState::Disabled);
    group.SetInteractable(true);
    button.SetInteractable(false);
    Click({50, 25});
    EXPECT_EQ(clicks, 2);
}

TEST_F(ControlTest, AHeldReturnKeyPressesOnceButAHeldArrowRepeats) {
    int presses = 0;
    Button& button = AddControl<Button>({0, 0, 100, 50});
    button.onClick.AddListener([&] { ++presses; });
    Slider& slider = AddControl<Slider>({0, 50, 100, 50});
    slider.SetMaxValue(10);
    slider.SetWholeNumbers(true);
    const auto hold = [](KeyCode key) {
        for (int i = 0; i < 3; ++i) {    // the system reports a held key again and again
            Input::PressKey(key);
            RunFrame();
        }
        // No frame runs between this release and the next press of the same key. The release has
        // to count nevertheless, or the second hold would look like more of the first and add no
        // press.
        Input::ReleaseKey(key);
    };
    EventSystem::Current()->SetSelectedObject(&button.owner);
    hold(KeyCode::Return);
    EXPECT_EQ(presses, 1);
    hold(KeyCode::Return);
    EXPECT_EQ(presses, 2);
    EventSystem::Current()->SetSelectedObject(&slider.owner);
    hold(KeyCode::RightArrow);
    // Each of the three frames moves the slider by one whole step, 0 to 1 to 2 to 3.
    EXPECT_EQ(slider.GetValue(), 3);

    InputField& field = AddControl<InputField>({0, 100, 100, 50});
    // This listener joins the counting one. The first frame of the hold opens the field, and the
    // repeats in the second and third frame then meet a focused field, which must not take them as
    // the end of the input. Only a new press after the release closes it.
    button.onClick.AddListener([&] { field.ActivateInputField(); });
    EventSystem::Current()->SetSelectedObject(&button.owner);
    hold(KeyCode::Return);
    EXPECT_TRUE(field.IsFocused()) << "the key that opens a field doesn't close it";
    hold(KeyCode::Return);
    EXPECT_FALSE(field.IsFocused());
}

TEST_F(ControlTest, AControlFadesToTheColourOfItsState) {
    Button& button = AddControl<Button>({0, 0, 100, 50});
    ColorBlock colors;
    colors.pressedColor = {0.5f, 0.5f, 0.5f, 1};
    // The fade has to last longer than a frame of the fixture, so that a tint between 1 and 0.5
    // can be caught, and be over within the frames run below.
    colors.fadeDuration = 0.2f;
    button.SetColors(colors);
    // One channel is enough, because the pressed colour is a grey: red goes from 1 down to 0.5.
    const auto tint = [&] { return button.GetTargetGraphic()->GetRenderer().GetTint().r; };
    Input::MoveMouse({50, 25});
    Input::PressMouse(0);
    RunFrame();
    EXPECT_EQ(button.GetState(), SelectionState::Pressed);
    RunFrame();
    EXPECT_GT(tint(), 0.5f);
    EXPECT_LT(tint(), 1);
    for (int i = 0; i < 3; ++i) RunFrame();
    // The comparison is exact, so a fade has to end on its target and not just come near it.
    EXPECT_EQ(tint(), 0.5f);
    // Switching the control off takes the tint back to 1 without a fade and without a frame.
    button.SetEnabled(false);
    EXPECT_EQ(tint(), 1);
}

TEST_F(ControlTest, OneToggleOfAGroupIsOn) {
    ToggleGroup& group = *canvas->owner.AddComponent<ToggleGroup>();
    std::vector<Toggle*> toggles;
    std::string log;
    for (int i = 0; i < 3; ++i) {
        Toggle& toggle = AddControl<Toggle>({i * 50.0f, 0, 40, 40});
        // Writes the index and a sign, so "0+0-1+" reads: 0 went on, then 0 went off, then 1 went
        // on. The order shows that the old toggle reports before the new one.
        toggle.onValueChanged.AddListener([&log, i](bool isOn) { log += std::to_string(i) + (isOn ? "+" : "-"); });
        toggle.SetGroup(&group);
        toggles.push_back(&toggle);
    }
    Click({20, 20});
    Click({70, 20});
    EXPECT_EQ(std::exchange(log, ""), "0+0-1+");
    // Here the click on the lit toggle changes nothing and reports nothing either; the log stays
    // empty until switching off is allowed, which is why it holds just "1-" further down.
    Click({70, 20});
    EXPECT_TRUE(toggles[1]->IsOn()) << "the last one stays on";
    group.isAllowingSwitchOff = true;
    Click({70, 20});
    EXPECT_FALSE(group.IsAnyOn());
    // Toggle 2 is on from here, but no "2+" reaches the log.
    toggles[2]->SetIsOnWithoutNotify(true);
    EXPECT_EQ(log, "1-");
    // A toggle on an inactive object no longer counts for its group, so none is on.
    toggles[2]->owner.SetActive(false);
    EXPECT_FALSE(group.IsAnyOn());
}

TEST_F(ControlTest, ASliderFollowsTheFinger) {
    Slider& slider = AddControl<Slider>({100, 0, 200, 20});
    // The fill has no size of its own; the slider shapes it through its anchors, which the checks
    // below read.
    SceneObject& fill = Add("fill", slider.owner, {0, 0, 0, 0});
    slider.SetFillRect(&RectOf(fill));
    slider.SetMaxValue(10);
    std::vector<float> values;
    slider.onValueChanged.AddListener([&](float value) { values.push_back(value); });
    // The track runs from x = 100 to 300. The press at 150 is a quarter of the way and gives 2.5
    // of 10 before any movement; the end at 350 lies past the track and is held at 10.
    Drag({150, 10}, {350, 10});
    EXPECT_EQ(values.front(), 2.5f);
    EXPECT_EQ(slider.GetValue(), 10) << "beyond the end it stays there";
    slider.SetWholeNumbers(true);
    // (233 - 100) / 200 * 10 = 6.65, which rounds to 7. The finger moves just upwards, and that
    // doesn't matter to a horizontal slider.
    Drag({233, 10}, {233, 15});
    EXPECT_EQ(slider.GetValue(), 7);
    EXPECT_EQ(RectOf(fill).GetAnchorMax().x, 0.7f);
    // The value stays 7, but the fill now starts at the right edge, so its left anchor is 1 - 0.7
    // = 0.3. That subtraction isn't exact in floats, hence the tolerance.
    slider.SetDirection(SliderDirection::RightToLeft);
    EXPECT_NEAR(RectOf(fill).GetAnchorMin().x, 0.3f, 1e-6f);
}

TEST_F(ControlTest, AListMovesWithTheFingerGlidesAndComesBack) {
    ScrollView& view = AddControl<ScrollView>({0, 0, 100, 100});
    // The content is 300 high in a view of 100 and reaches from -200 to 100, so both top edges
    // meet and 200 units are hidden below.
    SceneObject& content = Add("content", view.owner, {0, -200, 100, 300});
    view.content = &RectOf(content);
    view.isHorizontal = false;
    int clicks = 0;
    // The row is the top third of the content and fills the view at the start, so the drags and
    // clicks below begin on a button.
    SceneObject& row = Add("row", content, {0, 200, 100, 100});
    AddImage(row);
    row.AddComponent<Button>()->onClick.AddListener([&] { ++clicks; });
    RunFrame();
    EXPECT_EQ(view.GetNormalizedPosition().y, 1) << "it begins at the top";

    // Pulling the list up by 60 of the 200 hidden units would take the position from 1 to 0.7. The
    // bound of 0.75 below leaves some slack.
    Drag({50, 20}, {50, 80});
    EXPECT_EQ(clicks, 0) << "the list moved, so the row was not meant";
    const float released = view.GetNormalizedPosition().y;
    EXPECT_LT(released, 0.75f);
    RunFrame();
    EXPECT_LT(view.GetNormalizedPosition().y, released) << "it glides on";

    // The glide has to end first, otherwise it would carry the list away from the position set
    // next.
    view.StopMovement();
    view.SetNormalizedPosition(RectAxis::Vertical, 1);
    // The list is already at its top, so pulling it down by 70 opens a gap above it.
    Drag({50, 80}, {50, 10});
    // Both edges are measured in the space of the view. The difference is negative while the
    // content hangs below the upper edge, and -70 would mean that it followed the finger all the
    // way.
    const float pulled = RectOf(content).GetRectInParent().Top() - RectOf(view.owner).GetRect().Top();
    EXPECT_LT(pulled, 0);
    EXPECT_GT(pulled, -70) << "over the edge it gives way only a little";
    for (int i = 0; i < 20; ++i) RunFrame();
    EXPECT_NEAR(view.GetNormalizedPosition().y, 1, 1e-3f);
    // Once the list rests, the same row takes a click again: the drags have not blocked it for
    // good.
    Click({50, 50});
    EXPECT_EQ(clicks, 1);
}

// A window that pops up often starts at scale 0. Its matrix can't be inverted then, so sizes and
// positions that take the way through world space are lost; the view has to work them out from the
// transforms below the window.
TEST_F(ControlTest, AListCanBeMovedWhileItsWindowIsScaledToZero) {
    SceneObject& window = Add("window", {0, 0, 100, 100});
    ScrollView& view = *Add("view", window, {0, 0, 100, 100}).AddComponent<ScrollView>();
    view.viewport = &RectOf(Add("viewport", view.owner, {10, 10, 80, 80}));
    // The content is tried inside the viewport and beside it, directly below the view, each time
    // upright and mirrored by a height of -1. The four cases share one view, which gets new
    // content each time.
    for (SceneObject* parent : {&view.viewport->owner, &view.owner})
        for (const float height : {1.0f, -1.0f}) {
            SCOPED_TRACE(parent->name + (height < 0 ? ", mirrored" : ""));
            view.content = &RectOf(Add("content", *parent, {0, -200, 80, 300}));
            view.content->SetLocalScale({1, height, 1});
            window.GetTransform().SetLocalScale(Vector3(0));
            view.SetNormalizedPosition(RectAxis::Vertical, 0.25f);
            EXPECT_NEAR(view.GetNormalizedPosition().y, 0.25f, 1e-3f);
            // The position must also hold when the window has its size back; a value that fitted
            // only the zero scale would jump here.
            window.GetTransform().SetLocalScale(Vector3(1));
            EXPECT_NEAR(view.GetNormalizedPosition().y, 0.25f, 1e-3f);
        }
}

TEST_F(ControlTest, TheWheelScrollsListsOfBothDirections) {
    ScrollView& view = AddControl<ScrollView>({0, 0, 100, 100});
    // The content is larger than the view in both directions and starts at its top left corner, so
    // there is way to go down and to the right.
    view.content = &RectOf(Add("content", view.owner, {0, -200, 300, 300}));
    Input::MoveMouse({50, 50});
    // Returns the direction of the movement on each axis as -1, 0 or 1. The checks thus don't
    // depend on how far a notch scrolls, but do notice a movement on the wrong axis.
    const auto turn = [&](Vector2 notches) {
        const Vector2 before = view.GetNormalizedPosition();
        Input::Scroll(notches);
        RunFrame();
        return glm::sign(view.GetNormalizedPosition() - before);
    };
    view.isHorizontal = false;
    // Down comes first because the list begins at the top, where a turn upwards would have nowhere
    // to go.
    EXPECT_EQ(turn({0, -1}), Vector2(0, -1)) << "down";
    EXPECT_EQ(turn({0, 1}), Vector2(0, 1));
    view.isHorizontal = true;
    view.isVertical = false;
    // With just the horizontal axis left, the ordinary wheel drives that one, and down means
    // right. A sideways wheel, tried last, moves it as well.
    EXPECT_EQ(turn({0, -1}), Vector2(1, 0)) << "to the right";
    EXPECT_EQ(turn({0, 1}), Vector2(-1, 0));
    EXPECT_EQ(turn({1, 0}), Vector2(1, 0));
}

TEST_F(ControlTest, AnInputFieldTakesWhatIsTyped) {
    InputField& field = AddControl<InputField>({0, 0, 100, 30});
    SceneObject& label = Add("label", field.owner, {0, 0, 100, 30});
    field.textComponent = label.AddComponent<Text>();
    std::vector<std::string> ends;
    field.onEndEdit.AddListener([&](const std::string& text) { ends.push_back(text); });
    // The field has no focus yet, so this text must be gone and not wait for the click; the texts
    // compared below would contain it.
    Input::TypeText("nobody listens");
    RunFrame();
    Click({50, 15});
    EXPECT_TRUE(field.IsFocused());

    field.characterLimit = 6;
    // Five characters fit the limit of 6. Left and Backspace then take out the b, which leaves
    // four with the caret before the c. Of the three typed next two fit, and the third is dropped.
    Input::TypeText("云海abc");
    RunFrame();
    Input::PressKey(KeyCode::LeftArrow);
    Input::PressKey(KeyCode::Backspace);
    Input::TypeText("之岛屿");
    RunFrame();
    EXPECT_EQ(field.GetText(), "云海a之岛c") << "what no longer fits is left out";
    // Delete removes the first character and leaves five, so one unit is free. The emoji needs two
    // in UTF-16 and is refused as a whole.
    Input::PressKey(KeyCode::Home);
    Input::PressKey(KeyCode::Delete);
    Input::TypeText("😀");
    RunFrame();
    EXPECT_EQ(field.GetText(), "海a之岛c") << "one character of two units is not cut in half";
    Input::PressKey(KeyCode::Return);
    RunFrame();
    EXPECT_FALSE(field.IsFocused());
    EXPECT_THAT(ends, ElementsAre("海a之岛c"));
    EXPECT_FALSE(label.Find("Caret")) << "the caret disappears with the focus";

    field.contentType = InputContent::Password;
    // The text component gets one asterisk for each of the six letters.
    field.SetText("geheim");
    EXPECT_EQ(field.textComponent->GetText(), "******");
    field.contentType = InputContent::IntegerNumber;
    field.SetText("");
    field.ActivateInputField();
    // The sign may stand at the start only, so the letter and the second minus are dropped and
    // -123 remains. With the caret moved before the sign, neither another minus nor a digit is
    // accepted.
    Input::TypeText("-1a2-3");
    RunFrame();
    Input::PressKey(KeyCode::Home);
    Input::TypeText("-4");
    RunFrame();
    EXPECT_EQ(field.GetText(), "-123") << "nothing can be typed before the sign";
    // Switching the object off ends the input like Return does and reports the text. The SetText
    // calls above have added no entry to the list.
    field.owner.SetActive(false);
    EXPECT_THAT(ends, ElementsAre("海a之岛c", "-123"));
}

TEST_F(ControlTest, CtrlVPastesInSlowFramesAndOnAllKeyboards) {
    ASSERT_EQ(SDL_VideoInit("offscreen"), 0);    // it has the clipboard
    SDL_SetClipboardText("copied");
    // Sends a key the way SDL reports it, with its place on the keyboard and the letter it has in
    // the current layout. Members of the SDL_Event union start with the type, so filling in the
    // key part sets the type of the whole event.
    const auto send = [](Uint32 type, SDL_Scancode place, SDL_Keycode key) {
        Input::Handle({.key = {.type = type, .keysym = {.scancode = place, .sym = key}}});
    };
    InputField& field = AddControl<InputField>({0, 0, 100, 30});
    field.ActivateInputField();
    for (const SDL_Keycode letter : {SDL_Keycode(SDLK_v), 0x43C}) {    // the second one is Cyrillic
        field.SetText("");
        send(SDL_KEYDOWN, SDL_SCANCODE_LCTRL, SDLK_LCTRL);
        send(SDL_KEYDOWN, SDL_SCANCODE_V, letter);
        // SDL may report text along with a shortcut. Ctrl is down at this moment, so the letter
        // must not end up in the field.
        if (letter != SDLK_v) Input::Handle({.text = {.type = SDL_TEXTINPUT, .text = "м"}});
        send(SDL_KEYUP, SDL_SCANCODE_V, letter);
        send(SDL_KEYUP, SDL_SCANCODE_LCTRL, SDLK_LCTRL);
        // The keys went down and up before this single frame, so Ctrl is no longer held when the
        // field gets to work. It has to go by the state Ctrl had when V was pressed.
        RunFrame();
        EXPECT_EQ(field.GetText(), "copied");
    }
    // Ctrl is not released again in this test, so it is still down when Alt joins it below.
    send(SDL_KEYDOWN, SDL_SCANCODE_LCTRL, SDLK_LCTRL);
    send(SDL_KEYDOWN, SDL_SCANCODE_A, 0x444);
    Input::Handle({.text = {.type = SDL_TEXTINPUT, .text = "ф"}});
    RunFrame();
    EXPECT_EQ(field.GetText(), "copied") << "no shortcut types its letter";
    // Some systems report the AltGr key as Ctrl with Alt.
    send(SDL_KEYDOWN, SDL_SCANCODE_RALT, SDLK_RALT);
    // With Alt beside Ctrl this is a typed character, not a shortcut. A paste would add "copied" a
    // second time, and a field that still ignored text would miss the "@".
    send(SDL_KEYDOWN, SDL_SCANCODE_V, SDLK_v);
    Input::Handle({.text = {.type = SDL_TEXTINPUT, .text = "@"}});
    RunFrame();
    EXPECT_EQ(field.GetText(), "copied@");
    SDL_VideoQuit();
}

TEST_F(ControlTest, AnInputFieldLosesItsSelectedColourWithTheFocus) {
    InputField& field = AddControl<InputField>({0, 0, 100, 30});
    ColorBlock colors;
    colors.selectedColor = {0.5f, 0.5f, 0.5f, 1};
    field.SetColors(colors);
    // Returns the tint after three frames, when the fade with its default duration is over.
    const auto tintLater = [&] {
        for (int i = 0; i < 3; ++i) RunFrame();
        return field.GetTargetGraphic()->GetRenderer().GetTint().r;
    };
    field.ActivateInputField();
    EXPECT_EQ(tintLater(), 0.5f);
    // No other control is selected here; giving up the focus alone has to bring the normal colour
    // back.
    field.DeactivateInputField();
    EXPECT_EQ(tintLater(), 1);
}

TEST_F(ControlTest, AValidatorMayWriteTheTextItself) {
    InputField& field = AddControl<InputField>({0, 0, 100, 30});
    field.SetText("old");
    field.ActivateInputField();
    // The callback replaces "old" with "/" while the typed text is on its way in. The field has to
    // look at its text and caret again afterwards, since a position behind "old" no longer exists.
    // It runs once for the whole piece: if it ran for each letter, "/e" would remain.
    field.onValidateInput = [&](const std::string&, int, const std::string& typed) {
        field.SetText("/");
        return typed;
    };
    Input::TypeText("wave");
    RunFrame();
    EXPECT_EQ(field.GetText(), "/wave");
}

TEST_F(ControlTest, AnInputFieldShowsTheEndOfALineOfAnyLength) {
    InputField& field = AddControl<InputField>({0, 0, 100, 30});
    field.textComponent = Add("label", field.owner, {0, 0, 100, 30}).AddComponent<Text>();
    // The text component receives just the part that fits, here a few x before the end where the
    // caret stands. The bounds of 3 and 20 leave the exact number to the font.
    field.SetText(std::string(100000, 'x') + "end");
    field.ActivateInputField();
    EXPECT_THAT(field.textComponent->GetText(), testing::MatchesRegex("x{3,20}end"));
    field.SetText("short");
    EXPECT_EQ(field.textComponent->GetText(), "short") << "what is there shows as soon as there is room";

    field.SetText("begin" + std::string(100, 'x'));
    // With the caret at the end, the word at the start has moved out of sight. Without the focus
    // there is no caret to follow, and the line shows from its beginning again.
    Input::PressKey(KeyCode::End);
    RunFrame();
    EXPECT_THAT(field.textComponent->GetText(), testing::MatchesRegex("x{3,20}"));
    field.DeactivateInputField();
    EXPECT_THAT(field.textComponent->GetText(), testing::MatchesRegex("beginx{3,20}"));
    const float width = field.textComponent->GetPreferredWidth();
    EXPECT_LE(width, 100) << "nothing leaves the field";
    // No frame runs before the check, so the change of size itself has to make the field choose
    // its visible part anew.
    RectOf(field.textComponent->owner).SetSizeDelta({200, 30});
    RectOf(field.owner).SetSizeDelta({200, 30});
    EXPECT_GT(field.textComponent->GetPreferredWidth(), width) << "a wider field shows more";
}

TEST_F(ControlTest, AFieldOfSeveralLinesShowsTheOneThatIsTyped) {
    InputField& field = AddControl<InputField>({0, 0, 100, 50});
    field.lineType = InputLines::Multi;
    field.textComponent = Add("label", field.owner, {0, 0, 100, 50}).AddComponent<Text>();
    // The label is 50 high and the caret is measured from its middle, so the upper edge may be at
    // 25 at most and the lower edge, one caret height below, at -25 at least.
    const auto isCaretInside = [&] {
        const RectTransform& caret = RectOf(*field.textComponent->owner.Find("Caret"));
        return caret.GetAnchoredPosition().y <= 25 && caret.GetAnchoredPosition().y - caret.GetSize().y >= -25;
    };
    field.ActivateInputField();
    // Six lines don't fit into a height of 50. The last two or three are shown, depending on the
    // font.
    Input::TypeText("1\n2\n3\n4\n5\n6");
    RunFrame();
    EXPECT_THAT(field.textComponent->GetText(), testing::MatchesRegex("(4\n)?5\n6"));
    EXPECT_TRUE(isCaretInside());
    // Home leads to the start of the whole text, not just of the line, and the view follows it up.
    Input::PressKey(KeyCode::Home);
    RunFrame();
    EXPECT_THAT(field.textComponent->GetText(), testing::StartsWith("1\n2"));
    EXPECT_TRUE(isCaretInside());
    Input::PressKey(KeyCode::End);
    // The text has 11 characters with its line breaks; six less leave "1\n2\n3". The view has to
    // move back up, as the lines it showed are gone.
    for (int i = 0; i < 6; ++i) Input::PressKey(KeyCode::Backspace);
    RunFrame();
    EXPECT_THAT(field.textComponent->GetText(), testing::MatchesRegex("(1\n)?2\n3"));
}

TEST_F(ControlTest, TheSystemKnowsWhereTextIsTyped) {
    InputField& field = AddControl<InputField>({50, 20, 100, 30});
    EXPECT_FALSE(Input::GetTextInputPlace());
    field.ActivateInputField();
    ASSERT_TRUE(Input::GetTextInputPlace());
    // The screen is 300 high and the field ends at 20 + 30 = 50 from below, so its top is 250 from
    // above.
    EXPECT_EQ(*Input::GetTextInputPlace(), Rectangle(50, 250, 100, 30)) << "from the top left";
    field.DeactivateInputField();
    EXPECT_FALSE(Input::GetTextInputPlace());

    // If the canvas is in front of a camera, its corners are positions in the world.
    Camera& camera = *SceneObject::Create("Camera").AddComponent<Camera>();
    // Away from the origin, world positions differ from those on the screen, so corners passed on
    // without a projection would be noticed.
    camera.GetTransform().SetLocalPosition({100, 200, 300});
    canvas->SetMode(CanvasMode::Camera);
    canvas->SetWorldCamera(&camera);
    // The canvas has to take its place in front of the camera before its corners are read.
    RunFrame();
    field.ActivateInputField();
    const Rectangle place = *Input::GetTextInputPlace();
    EXPECT_NEAR(place.x, 50, 1);
    EXPECT_NEAR(place.y, 250, 1);
    EXPECT_NEAR(place.width, 100, 1);
}

TEST_F(ControlTest, ScriptsBuildAndHearControls) {
    AddControl<Button>({0, 0, 100, 100});
    lua::ScriptReader reader;
    lua::State state(reader);
    lua::Modules modules(state);
    // The script constructs both types, so they are made known before it runs.
    modules.AddClass<Vector2>();
    modules.AddClass<Color>();
    state.SetGlobal("canvas", &canvas->owner);
    // The same function is added twice and removed once. One click then counts 1, so a removal
    // takes away a single entry.
    state.Run(R"(
        local object = canvas:Find('Button')
        button = object:GetComponent('Button')
        clicks = 0
        local function count() clicks = clicks + 1 end
        button.onClick:AddListener(count)
        button.onClick:AddListener(count)
        button.onClick:RemoveListener(count)
        button.transform.sizeDelta = Vector2(50, 50)
        text = object:AddComponent('Text')
        text.text = '第' .. 3 .. '关'
        text.fontSize = 30
        text.color = Color(1, 0, 0)
        function Result() return clicks .. ' ' .. text.text .. ' ' .. text.fontSize .. ' ' .. tostring(text.color.g) end
    )",
              "test");
    Click({50, 50});
    // Whole numbers come back without a decimal part: 3 inside the text, 30 for the size and 0 for
    // the green channel.
    EXPECT_EQ(state.GetFunction("Result").Call<std::string>(), "1 第3关 30 0");
}

TEST_F(ControlTest, ADropdownOffersItsOptionsInAList) {
    Dropdown& dropdown = AddControl<Dropdown>({100, 200, 100, 20});
    SceneObject& caption = Add("Caption", dropdown.owner, {0, 0, 100, 20});
    caption.AddComponent<Text>();
    // The list hangs directly below the dropdown and contains a single row, the pattern for the
    // rows of all options. It stays inactive, since a copy named "List(Clone)" is what opens.
    SceneObject& list = Add("List", dropdown.owner, {0, -20, 100, 20});
    SceneObject& row = Add("Row", list, {0, 0, 100, 20});
    AddImage(row);
    row.AddComponent<Toggle>();
    SceneObject& label = Add("Label", row, {0, 0, 100, 20});
    label.AddComponent<Text>();
    list.SetActive(false);
    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    state.SetGlobal("dropdown", &dropdown);
    state.SetGlobal("list", list.GetComponent<RectTransform>());
    state.SetGlobal("caption", caption.GetComponent<Text>());
    state.SetGlobal("label", label.GetComponent<Text>());
    // Assigns the three parts and the options from Lua. The caption shows the first option at
    // once, without a frame.
    state.Run(
        "dropdown.template, dropdown.captionText, dropdown.itemText = list, caption, label "
        "dropdown:AddOptions({'red', 'green', 'blue'})",
        "test");
    EXPECT_EQ(caption.GetComponent<Text>()->GetText(), "red");

    std::vector<int> values;
    dropdown.onValueChanged.AddListener([&](int value) { values.push_back(value); });
    Click({150, 210});
    ASSERT_TRUE(dropdown.IsExpanded());
    // Rows are 20 high and go down from y = 200, so the third covers 140 to 160 and has the index
    // 2.
    Click({150, 150});    // the third row
    EXPECT_FALSE(dropdown.IsExpanded());
    EXPECT_THAT(values, ElementsAre(2));
    EXPECT_EQ(caption.GetComponent<Text>()->GetText(), "blue");
    // Counted after the list has been open once, so that what the first opening may have created
    // for good doesn't matter. Two more rounds must leave nothing behind.
    const int before = Object::CountAlive();
    Click({150, 210});
    Click({150, 150});
    EXPECT_THAT(values, ElementsAre(2)) << "the same again";
    Click({150, 210});
    Click({10, 10});
    EXPECT_FALSE(dropdown.IsExpanded()) << "a click beside the list closes it";
    EXPECT_EQ(Object::CountAlive(), before);

    Click({150, 210});
    SceneObject& screen = *dropdown.owner.GetParent();
    // This canvas appears while the list is open and sorts at 7. The list has to rise to one above
    // it, 8.
    Canvas& late = AddCanvas("Late", &screen);
    late.SetOverrideSorting(true);
    late.SetSortingOrder(7);
    Dropdown::LiftOpenLists();
    EXPECT_EQ(screen.Find("List(Clone)")->GetComponent<Canvas>()->GetSortingOrder(), 8) << "nothing comes over an open list";
    const Ref<Toggle> kept = screen.Find("List(Clone)")->GetComponentInChildren<Toggle>();
    // Moves the row out of the list, so that it survives when the dropdown goes. Switching it on
    // afterwards must not reach the destroyed dropdown, and no value is reported.
    kept->owner.SetParent(&screen);
    DestroyNow(&dropdown.owner);
    FinishDestroys();
    kept->SetIsOn(true);
    EXPECT_THAT(values, ElementsAre(2)) << "a row may outlive its dropdown";
}

/// Calls a function of the test while it opens.
class TellingDropdown final : public Dropdown {
public:
    static void Describe() { Description<TellingDropdown>("TellingDropdown").Base<Dropdown>(); }
    std::function<void(SceneObject& opened)> onOpening;

private:
    // The list is complete when the callback gets it, but Show has not finished yet. The callback
    // may destroy the list, so what is returned can refer to an object that is gone. onOpening
    // must be set before the list opens, because calling an empty std::function throws.
    Ref<SceneObject> CreateDropdownList(SceneObject& pattern) override {
        const Ref<SceneObject> opened = Dropdown::CreateDropdownList(pattern);
        onOpening(*opened);
        return opened;
    }
};

TEST_F(ControlTest, ACallbackMayOpenCloseOrDestroyTheOpeningList) {
    TellingDropdown::Describe();
    auto& dropdown = AddControl<TellingDropdown>({100, 200, 100, 20});
    SceneObject& list = Add("List", dropdown.owner, {0, -20, 100, 20});
    list.SetActive(false);
    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    // The script gets the control as the Dropdown it derives from, and sets the template through
    // that.
    state.SetGlobal("dropdown", static_cast<Dropdown*>(&dropdown));
    state.SetGlobal("list", list.GetComponent<RectTransform>());
    state.Run("dropdown.template = list", "test");
    RunFrame();
    const int before = Object::CountAlive();
    // While the list is opening, the first reaction opens it again, the second closes it and the
    // third destroys it.
    const std::function<void(SceneObject&)> reactions[] = {[&](SceneObject&) { dropdown.Show(); },
                                                           [&](SceneObject&) { dropdown.Hide(); },
                                                           [](SceneObject& opened) { DestroyNow(&opened); }};
    // The loop has to run by reference, because the check below compares addresses: the list stays
    // open for the first reaction only, the one at the start of the array.
    for (const auto& reaction : reactions) {
        dropdown.onOpening = reaction;
        dropdown.Show();
        EXPECT_EQ(dropdown.IsExpanded(), &reaction == reactions);
        // After the second and third reaction the list is closed already, so Hide has to cope with
        // that as well.
        dropdown.Hide();
        FinishDestroys();
        EXPECT_EQ(Object::CountAlive(), before) << "nothing stays on the screen";
    }
}

}    // namespace
}    // namespace engine
