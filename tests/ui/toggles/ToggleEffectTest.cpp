// What toggles and buttons do to other objects, by real taps.
#include "engine/animation/Animator.h"
#include "engine/graphics/components/Camera.h"
#include "engine/ui/controls/Toggle.h"
#include "support/CapturedLog.h"
#include "ui/TemplateFixture.h"
#include "ui/buttons/ButtonEx.h"
#include "ui/buttons/ClickSound.h"
#include "ui/effects/materials/UIGrayscale.h"
#include "ui/extensions/ControlExtensions.h"
#include "ui/toggles/ToggleEffect.h"

namespace client {
namespace {

using testing::ElementsAre;

class ToggleEffectTest : public TemplateFixture {
protected:
    /// The names of the active children.
    static std::string ActiveOf(const SceneObject& parent) {
        // Names are joined in the order of the children without a separator, so `ace` means that
        // a, c and e are active. It asks for the child's own switch, so an inactive parent does
        // not change the result.
        std::string names;
        for (const SceneObject* child : parent.GetChildren())
            if (child->IsActiveSelf()) names += child->name;
        return names;
    }
};

TEST_F(ToggleEffectTest, AToggleSwitchesObjects) {
    SceneObject& lamp = Show(R"({"rect": [0, 0, 40, 40],
        "components": [{"type": "Image"}, {"type": "Toggle"},
            {"type": "ToggleActivator", "actives": ["a"], "deactives": ["b"], "activesOnly": ["c", "e"], "deactivesOnly": ["d", "e"]}],
        "children": [{"name": "a"}, {"name": "b"}, {"name": "c", "active": false}, {"name": "d"}, {"name": "e"}]})");
    // The toggle starts off, and the lists are applied at once: `actives` hides a, `deactives`
    // shows b, and `deactivesOnly` hides d and e. The object c was hidden from the start.
    EXPECT_EQ(ActiveOf(lamp), "b");
    RunFrame();
    Click({20, 20});
    // Switching on shows a, c and e and hides b. The object d stays hidden, as `deactivesOnly`
    // does nothing in this direction.
    EXPECT_EQ(ActiveOf(lamp), "ace");
    // These two are set against the lists by hand, to show which of them the next click touches: d
    // is hidden again, while c is left alone.
    lamp.Find("d")->SetActive(true);
    lamp.Find("c")->SetActive(false);
    Click({20, 20});
    EXPECT_EQ(ActiveOf(lamp), "b") << "an object of `activesOnly` stays as it was";
}

TEST_F(ToggleEffectTest, AToggleMaySwitchItsOwnObject) {
    // The object is in both lists, which want opposite things. `deactives` is applied last, so the
    // tab is visible while the toggle is off and hidden while it is on.
    SceneObject& tab = Show(R"({"rect": [0, 0, 40, 40], "components": [{"type": "Image"}, {"type": "Toggle"},
        {"type": "ToggleActivator", "actives": ["."], "deactives": ["."]}]})");
    EXPECT_TRUE(tab.IsActive());
    RunFrame();
    tab.GetComponent<Toggle>()->SetIsOn(true);
    EXPECT_FALSE(tab.IsActive()) << "the last list decides";
    // Activation applies the state again, so an object hidden by its own toggle cannot be shown
    // from outside while that is on.
    tab.SetActive(true);
    EXPECT_FALSE(tab.IsActive());
}

TEST_F(ToggleEffectTest, ANewClickListenerReplacesAllButTheEffects) {
    SceneObject& tab = Show(R"({"rect": [0, 0, 40, 40], "components": [{"type": "Image"}, {"type": "Toggle"},
            {"type": "ToggleActivator", "actives": ["mark"]}, {"type": "ButtonActivator", "objects": ["page"]}],
        "children": [{"name": "mark"}, {"name": "page", "active": false}]})");
    RunFrame();
    int clicks = 0;
    // The second listener replaces the first, so one click counts once and not twice.
    for (int i = 0; i < 2; ++i) ToggleExtensions::AddClickListener(*tab.GetComponent<Toggle>(), [&](bool) { ++clicks; });
    Click({20, 20});
    // The mark still follows the toggle, but `page` stays hidden: the reaction of ButtonActivator
    // was replaced together with the first listener.
    EXPECT_EQ(ActiveOf(tab), "mark");
    EXPECT_EQ(clicks, 1);
    Click({20, 20});
    EXPECT_EQ(ActiveOf(tab), "");
}

TEST_F(ToggleEffectTest, ALockedTabThatSendsThePlayerBackIsNotMarked) {
    // Builds one tab as JSON. Paths are resolved from the root of the shown tree, not from the
    // tab: `.` is the object with the ToggleGroup, and the mark is found as `open/mark`.
    const auto tab = [](const char* name, int x, const char* isOn) {
        return Format(
            R"({"name": "{0}", "rect": [{1}, 0, 40, 40], "children": [{"name": "mark"}], "components": [{"type": "Image"},
            {"type": "Toggle", "group": ".", "isOn": {2}}, {"type": "ToggleActivator", "actives": ["{0}/mark"]}]})",
            name, x, isOn);
    };
    SceneObject& tabs = Show(R"({"rect": [0, 0, 80, 40], "components": [{"type": "ToggleGroup"}], "children": [)" +
                             tab("open", 0, "true") + "," + tab("locked", 40, "false") + "]}");
    // This turns the other tab on while the change of the locked one is still being reported. The
    // group then switches `locked` off within that report, so an effect that trusted the older
    // value would mark the wrong tab at the end.
    ToggleExtensions::AddClickListener(*tabs.Find("locked")->GetComponent<Toggle>(),
                                       [&](bool) { tabs.Find("open")->GetComponent<Toggle>()->SetIsOn(true); });
    RunFrame();
    Click({60, 20});
    EXPECT_EQ(ActiveOf(*tabs.Find("open")), "mark");
    EXPECT_EQ(ActiveOf(*tabs.Find("locked")), "");
}

TEST_F(ToggleEffectTest, EachClickFlipsObjects) {
    SceneObject& button = Show(R"({"rect": [0, 0, 40, 40],
        "components": [{"type": "Image"}, {"type": "Button"}, {"type": "ButtonActivator", "objects": ["a", "b"]}],
        "children": [{"name": "a"}, {"name": "b", "active": false}]})");
    Click({20, 20});
    // Both objects are flipped on their own, so a and b swap: from `a` to `b`, and back with the
    // next click.
    EXPECT_EQ(ActiveOf(button), "b");
    Click({20, 20});
    EXPECT_EQ(ActiveOf(button), "a");

    // On a toggle the same component reacts when it is switched on. The first click hides a, and
    // the second, which switches it off, does not bring it back.
    SceneObject& toggle = Show(R"({"rect": [50, 0, 40, 40],
        "components": [{"type": "Image"}, {"type": "Toggle"}, {"type": "ButtonActivator", "objects": ["a"]}],
        "children": [{"name": "a"}]})");
    Click({70, 20});
    EXPECT_EQ(ActiveOf(toggle), "");
    Click({70, 20});
    EXPECT_EQ(ActiveOf(toggle), "") << "switching it off flips nothing";
}

TEST_F(ToggleEffectTest, AColorFadesAndAnInvisiblePictureIsSwitchedOff) {
    SceneObject& tab = Show(R"({"rect": [0, 0, 40, 40],
        "components": [{"type": "Image"}, {"type": "Toggle", "transition": "None"},
            {"type": "ToggleColor", "graphic": "mark", "toggledColor": "#ff0000", "transitTime": 0.4}],
        "children": [{"name": "mark", "rect": [0, 0, 10, 10],
                      "components": [{"type": "Image", "color": "#ff000000", "raycastTarget": false}]}]})");
    Graphic& mark = *tab.Find("mark")->GetComponent<Graphic>();
    // Six frames of 0.1 s are longer than the transition of 0.4 s, so the fade is over. The
    // picture's own colour has an alpha of 0, and being invisible it is switched off.
    RunFrames(6);
    EXPECT_FALSE(mark.IsEnabled());
    tab.GetComponent<Toggle>()->SetIsOn(true);
    // The picture must be enabled before the fade starts, or its first steps would not be seen.
    EXPECT_TRUE(mark.IsEnabled());
    std::vector<int> opacities;
    for (int i = 0; i < 5; ++i) {
        RunFrame();    // of 0.1 s
        opacities.push_back(RoundToInt(mark.GetColor().a * 100));
    }
    // Each frame covers a quarter of 0.4 s. The fifth value shows that the fade stops at full
    // opacity.
    EXPECT_THAT(opacities, ElementsAre(25, 50, 75, 100, 100));
    tab.GetComponent<Toggle>()->SetIsOn(false);
    // On the way back the picture stays in use until its alpha has reached 0, and is then disabled
    // again.
    RunFrames(6);
    EXPECT_EQ(mark.GetColor().a, 0);
    EXPECT_FALSE(mark.IsEnabled());
}

TEST_F(ToggleEffectTest, AToggleEnablesControlsAndChangesSprites) {
    const Ref<SceneObject> pattern = Read(R"({"rect": [0, 0, 40, 40],
        "components": [{"type": "Image"}, {"type": "Toggle"}, {"type": "ToggleInteractable", "actives": ["buy"], "deactives": ["sell"]},
            {"type": "ToggleSprite", "image": "mark"}, {"type": "UIToggleSprite"}],
        "children": [{"name": "buy", "components": [{"type": "Button"}]}, {"name": "sell", "components": [{"type": "Button"}]},
                     {"name": "mark", "components": [{"type": "Image"}]}]})");
    const Ref<Sprite> plain = Sprite::Create(Texture::White());
    // The sprites are set on the pattern, so the clone already has them when its effects start and
    // they can return to them later.
    pattern->GetComponent<Image>()->SetSprite(plain);
    pattern->Find("mark")->GetComponent<Image>()->SetSprite(plain);
    SceneObject& shop = Clone(*pattern, &canvas->owner);
    // In this order: whether `buy` and `sell` can be used, then whether the mark and the toggle's
    // own image show the plain sprite.
    const auto state = [&] {
        const auto canUse = [&](const char* name) { return shop.Find(name)->GetComponent<Selectable>()->IsInteractableItself(); };
        const auto isPlain = [&](SceneObject& object) { return object.GetComponent<Image>()->GetSprite() == plain; };
        return std::vector<bool>{canUse("buy"), canUse("sell"), isPlain(*shop.Find("mark")), isPlain(shop)};
    };
    UI::Update();
    EXPECT_THAT(state(), ElementsAre(false, true, true, true));
    Click({20, 20});
    // Neither sprite effect was given a sprite for the state on, so both images lose the plain
    // one. The next click has to bring it back.
    EXPECT_THAT(state(), ElementsAre(true, false, false, false));
    Click({20, 20});
    EXPECT_THAT(state(), ElementsAre(false, true, true, true));
}

TEST_F(ToggleEffectTest, ASpriteThatChangesUnderThePointerIsKept) {
    const Ref<SceneObject> pattern = Read(R"({"rect": [0, 0, 40, 40],
        "components": [{"type": "Image"}, {"type": "Toggle", "transition": "SpriteSwap"}, {"type": "UIToggleSprite"}]})");
    const Ref<Sprite> plain = Sprite::Create(Texture::White()), lit = Sprite::Create(Texture::White());
    pattern->GetComponent<Image>()->SetSprite(plain);
    pattern->GetComponent<Toggle>()->SetSpriteState({.highlightedSprite = lit});
    SceneObject& tab = Clone(*pattern, &canvas->owner);
    auto& toggle = *tab.GetComponent<Toggle>();
    // Moves the pointer and runs a frame, so that entering or leaving is handled before the shown
    // sprite is read.
    const auto point = [&](Vector2 place) {
        Input::MoveMouse(place);
        RunFrame();
        return tab.GetComponent<Image>()->GetSprite();
    };
    EXPECT_EQ(point({20, 20}), lit);
    // The toggle changes while the highlighted sprite is on display. The effect must not take
    // `lit` for the normal sprite, which would show once the pointer has left.
    toggle.SetIsOn(true);
    EXPECT_EQ(point({300, 200}), nullptr) << "that of the toggle, which has none here";
    toggle.SetIsOn(false);
    EXPECT_EQ(point({20, 20}), lit);
    // The pointer is still over the toggle here, so the highlight has to go because of the
    // disabling and not because of a movement.
    toggle.SetEnabled(false);
    EXPECT_EQ(point({20, 20}), plain) << "it does not look as if it could still be used";
}

TEST_F(ToggleEffectTest, AnAnimatorGetsTheStateOfItsToggleWhenItRuns) {
    const auto controller = MakeAsset<AnimatorController>();
    // The controller has a single Bool parameter, `open`, whose name matches the `stateName` of
    // the effect below. Its fields are filled before OnLoaded is called.
    ReadFields(controller.Get(), TypeOf<AnimatorController>(),
               Json::parse(R"({"parameters": [{"name": "open", "type": "Bool"}], "layers": [{"states": [{"name": "rest"}]}]})"),
               NoReferences());
    controller->OnLoaded();
    SceneObject& chest = Show(R"({"rect": [0, 0, 40, 40],
        "components": [{"type": "Image"}, {"type": "Toggle"}, {"type": "ToggleAnimator", "animator": "lid", "stateName": "open"}],
        "children": [{"name": "lid", "active": false, "components": [{"type": "Animator"}]}]})");
    auto& animator = *chest.Find("lid")->GetComponent<Animator>();
    animator.controller = controller;
    // The toggle is switched on while the object of the animator is inactive, so the value cannot
    // be handed over yet and has to be remembered.
    Click({20, 20});
    animator.owner.SetActive(true);
    // Activation alone does not pass the value on. It arrives during the next frames, when the
    // animator runs.
    EXPECT_FALSE(animator.GetBool("open"));
    RunFrames(2);
    EXPECT_TRUE(animator.GetBool("open"));
    Click({20, 20});
    EXPECT_FALSE(animator.GetBool("open"));
}

TEST_F(ToggleEffectTest, AnEffectWithoutAToggleIsLogged) {
    // The log is captured before Show, because the warning is written while the components start.
    CapturedLog log;
    Show(R"({"name": "Lonely", "components": [{"type": "ToggleColor"}, {"type": "UIToggleSprite"}]})");
    // There is exactly one message: ToggleColor complains about the missing toggle, while
    // UIToggleSprite stays silent. The frame after it shows that both endure running without one.
    EXPECT_THAT(log.WarningsAndErrors(), ElementsAre("Zolten.ToggleColor on Lonely(Clone) needs a toggle"));
    RunFrame();
}

TEST_F(ToggleEffectTest, AButtonTellsItsStatesAndTurnsGrey) {
    SceneObject& object =
        Show(R"({"rect": [0, 0, 40, 40], "components": [{"type": "Image"}, {"type": "UIGrayscale"}, {"type": "ButtonEx"},
        {"type": "ButtonTransition", "gryascale": ".", "normalGray": 10, "highlightedGray": 20, "pressedGray": 30, "disabledGray": 40}]})");
    auto& button = *object.GetComponent<ButtonEx>();
    const auto gray = [&] { return object.GetComponent<UIGrayscale>()->GetGrayScale(); };
    EXPECT_EQ(gray(), 10);
    std::string states;
    // The listeners come after the start, so the first change to normal, which set the gray to 10,
    // is not recorded.
    button.ToNormalEvent.AddListener([&] { states += "normal "; });
    button.ToHighlightedEvent.AddListener([&] { states += "highlighted "; });
    button.ToPressedEvent.AddListener([&] { states += "pressed "; });
    button.ToDisabledEvent.AddListener([&] { states += "disabled "; });
    Input::MoveMouse({20, 20});
    RunFrame();
    EXPECT_EQ(gray(), 20);
    Input::PressMouse(0);
    RunFrame();
    EXPECT_EQ(gray(), 30);
    Input::ReleaseMouse(0);
    RunFrame();
    EXPECT_EQ(gray(), 10) << "it still has the keys, but does not look pressed";
    // This is read after the release, so the release added no event: the gray went back to 10
    // without ToNormalEvent being called. What comes between the first and the last event is left
    // open.
    EXPECT_TRUE(states.starts_with("highlighted ") && states.ends_with("pressed ")) << states;
    states.clear();
    button.SetInteractable(false);
    EXPECT_EQ(gray(), 40);
    EXPECT_EQ(states, "disabled disabled ");    // it also loses the focus
    // The gray is changed behind the back of the transition. Switching the object off and on
    // applies the state again, and as the button is still disabled that gives 40.
    object.GetComponent<UIGrayscale>()->SetGrayScale(0);
    object.SetActive(false);
    object.SetActive(true);
    EXPECT_EQ(gray(), 40);
}

TEST_F(ToggleEffectTest, AClickIsHeardAlsoWhereTheButtonIsOff) {
    std::string played;
    // The handler is static and captures a local string, so it has to be taken away again before
    // the test ends.
    ClickSound::OnClick = [&](const std::string& bundle, const std::string& asset) { played += bundle + "/" + asset + " "; };
    Show(R"({"rect": [0, 0, 40, 40], "components": [{"type": "Image"}, {"type": "Button", "interactable": false},
        {"type": "ClickSound", "audioAsset": {"bundleName": "sounds", "assetName": "click"}}]})");
    Show(
        R"({"rect": [50, 0, 40, 40], "components": [{"type": "Image"}, {"type": "ClickSound", "audioAsset": {"bundleName": "sounds"}}]})");
    Click({20, 20});
    Click({70, 20});
    // The first click is heard although the button is not interactable. The second object names a
    // bundle but no asset, so it adds nothing.
    EXPECT_EQ(played, "sounds/click ");
    ClickSound::OnClick = {};
    // With no handler set, a click must pass without a call.
    Click({20, 20});
}

}    // namespace
}    // namespace client
