/*
 * Runs Lua snippets against real controls and checks what the extensions do with listeners,
 * pointer events, tweens and pictures from the web. Callbacks made by the Lua function `Note`
 * write into the Lua table `log`, and `Take` joins and empties it, so an expectation covers just
 * what happened since the last `Take`. Tweens move when `Wait` advances them, and web answers are
 * waited for while posted work and frames run. The last test needs no controls and hands raw bytes
 * straight to `ReadWebPicture`.
 */
#include "core/schedule/Scheduler.h"
#include "engine/base/MainThread.h"
#include "engine/lua/Modules.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/web/Web.h"
#include "script/DescribeAll.h"
#include "script/LuaBinder.h"
#include "support/CapturedLog.h"
#include "support/Evaluate.h"
#include "support/LoopbackServer.h"
#include "support/WaitUntil.h"
#include "ui/controls/EventTriggerListener.h"
#include "ui/extensions/ControlExtensions.h"
#include "ui/extensions/WebPicture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// Scripts with one object of each kind of control, under the names of their classes.
class ControlExtensionsTest : public UIFixture {
protected:
    // Types are described and bound first, because the loop looks them up by name and its scripts
    // already use `Engine`.
    ControlExtensionsTest() {
        DescribeAll();
        LuaBinder::Bind(state);
        for (const char* name :
             {"Button", "Toggle", "Slider", "InputField", "CanvasGroup", "ScrollView", "Shadow", "Text", "RawImage"}) {
            Add(name, {0, 0, 100, 100}).AddComponent(FindType(name));
            Run(std::string(name) + " = Engine.SceneObject.FindByPath('Canvas/" + name + "'):GetComponent('" + name + "')");
        }
        // `Note 'a '` returns a listener that appends its word and its argument. A call without an
        // argument therefore leaves "nil" after the word, as in "newnil".
        Run("log = {} function Note(word) return function(value) table.insert(log, word .. tostring(value)) end end");
    }

    // A script without a return value evaluates to "nil", so scripts passed here must not return
    // anything.
    void Run(const std::string& script) { EXPECT_EQ(Evaluate(state, script), "nil") << script; }
    std::string Take() { return Evaluate(state, "local all = table.concat(log, ' ') log = {} return all"); }
    std::string Get(const std::string& value) { return Evaluate(state, "return " + value); }
    static void Wait(float seconds) { TweenManager::Update(seconds, seconds); }

    // Must stay above `state`, which is built from it: members are constructed in order of
    // declaration and destroyed in reverse.
    lua::ScriptReader reader;
    lua::State state{reader};
};

TEST_F(ControlExtensionsTest, ListenersAreAddedOrReplaceOthers) {
    Run("Button:AddClickListener(Note 'old') Button:SetClickListener(Note 'new') Button.onClick:Invoke()");
    EXPECT_EQ(Take(), "newnil");
    Run("Toggle:AddValueChangedListener(Note 'a ') Toggle:AddValueChangedListener(Note 'b ') Toggle.isOn = true");
    EXPECT_EQ(Take(), "a true b true");
    // The listener switches its own toggle off and on, which would call it again without end if
    // nested calls were let through. The logs expected below also require that the listeners `a`
    // and `b` are gone, or their words would show up.
    Run("Toggle:AddClickListener(function(isOn) Note ''(isOn) Toggle.isOn = false Toggle.isOn = true error 'oops' end)");
    Run("Toggle.isOn = false");
    EXPECT_EQ(Take(), "") << "it is only called when the toggle is switched on";
    for (int i = 0; i < 2; ++i) {
        // A new log in each round, so that the count of errors is 1 both times.
        CapturedLog log;
        Run("Toggle.isOn = true");
        EXPECT_EQ(Take(), "true") << "once, though it switched itself, and again after an error";
        EXPECT_EQ(log.Count("oops"), 1);
        // Switching off makes the next assignment of true a change again.
        Run("Toggle.isOn = false");
    }
    Run("Slider:AddValueChangedListener(Note '') Slider.value = 0.25");
    EXPECT_EQ(Take(), "0.25");
    Run("InputField:AddEndEditListener(Note '') InputField.onEndEdit:Invoke('words')");
    EXPECT_EQ(Take(), "words");
    // The first call has to add a button to the text, the second has to find that same one.
    EXPECT_EQ(Get("Text:GetOrAddComponent('Button') == Text:GetOrAddComponent('Button')"), "true");
}

TEST_F(ControlExtensionsTest, ScriptsReceiveAndForwardPointerEvents) {
    auto& listener = *Add("Listener", {0, 0, 100, 100}).AddComponent<EventTriggerListener>();
    // Builds method names such as `AddBeginDragListener`, so the listener is passed explicitly as
    // the first argument. `held` keeps the event data for the calls from Lua further down.
    Run("Listener = Engine.SceneObject.FindByPath('Canvas/Listener'):GetComponent('EventTriggerListener') "
        "for _, name in ipairs{'BeginDrag', 'Drag', 'EndDrag', 'PointerClick', 'PointerDown', 'PointerEnter', 'PointerExit', "
        "'PointerUp'} do Listener['Add' .. name .. 'Listener'](Listener, function(data) held = data Note(name)(data.pointerId) "
        "end) "
        "end");
    const Ref<PointerEventData> data = MakeAsset<PointerEventData>();
    data->pointerId = 7;
    listener.OnBeginDrag(*data);
    listener.OnDrag(*data);
    listener.OnEndDrag(*data);
    listener.OnPointerClick(*data);
    listener.OnPointerDown(*data);
    listener.OnPointerEnter(*data);
    listener.OnPointerExit(*data);
    listener.OnPointerUp(*data);
    EXPECT_EQ(Take(), "BeginDrag7 Drag7 EndDrag7 PointerClick7 PointerDown7 PointerEnter7 PointerExit7 PointerUp7");
    // Now the same handlers are called from Lua. Six calls leave five words, since no listener was
    // added for `OnSelect`.
    Run("Listener:OnBeginDrag(held) Listener:OnDrag(held) Listener:OnEndDrag(held) Listener:OnPointerDown(held) "
        "Listener:OnPointerUp(held) Listener:OnSelect(held)");
    EXPECT_EQ(Take(), "BeginDrag7 Drag7 EndDrag7 PointerDown7 PointerUp7");
}

TEST_F(ControlExtensionsTest, TweensMoveTheirControlAndEnd) {
    ScrollView& view = *As<ScrollView>(canvas->owner.Find("ScrollView")->GetComponentByType(FindType("ScrollView")));
    // The content is larger than the view of 100 by 100, which leaves 100 units to scroll across
    // and 200 up and down.
    view.content = &RectOf(Add("content", view.owner, {0, 0, 200, 300}));
    Run("CanvasGroup:DoAlpha(1, 0.5, 1)");
    Run("ScrollView:DoVerticalPosition(0, 1, 1, Note 'vertical')");
    Run("ScrollView:DoHorizontalPosition(1, 0.25, 1)");
    Run("Shadow:DoEffectDistance(Vector2(0, 0), Vector2(4, 8), 1, Note 'distance')");
    Run("Shadow:DoEffectColor(Color(0, 0, 0, 1), Color(1, 1, 1, 1), 1)");
    // The final `true` makes the tween start at the current 0.5 instead of the given 0: halfway it
    // is at 0.5 + 0.5 / 2 = 0.75, not at 0.5.
    Run("Slider.value = 0.5 Slider:DoValueLiner(0, 1, 1, Note 'slider', true)");
    Run("Text:DoNumberTo(0, 101, 1, Note 'number')");
    Wait(0.5f);
    EXPECT_EQ(Get("Slider.value"), "0.75") << "from where it was, evenly";
    // `find` returns 1, the position of the match, and the anchored pattern rejects a text like
    // "50.5".
    EXPECT_EQ(Get("Text.text:find('^%d%d$')"), "1") << "whole numbers: " << Get("Text.text");
    EXPECT_EQ(Take(), "");
    // 0.5 + 0.6 is past the duration of 1, so rounding cannot leave a tween unfinished. The
    // callbacks come in the order in which the tweens were started.
    Wait(0.6f);
    EXPECT_EQ(Take(), "verticalnil distancenil slidernil numbernil");
    EXPECT_EQ(Get("CanvasGroup.alpha"), "0.5");
    EXPECT_EQ(view.GetNormalizedPosition(), Vector2(0.25f, 1));
    EXPECT_EQ(Get("Shadow.effectDistance == Vector2(4, 8) and Shadow.effectColor == Color(1, 1, 1, 1)"), "true");
    EXPECT_EQ(Get("Text.text"), "101");

    Run("Text:DoFloatNumberTo(0, 2.5, 1, Note 'end', function(number) last = number end)");
    Wait(1.1f);
    // The numbers go to the function and not to the text, which still shows 101 from before: "2.5"
    // and "101" are joined.
    EXPECT_EQ(Get("last .. Text.text"), "2.5101");
    Run("Text.text = '' Text.supportRichText = false Text:TweenStrText('<b>Hello</b>', 1, Note 'typed') tween = "
        "Slider:DoValueLiner(1, 0, 1, Note 'killed')");
    Wait(0.2f);
    // After a fifth of the time the text is incomplete, yet the tag that was opened must already
    // be closed.
    EXPECT_THAT(Get("Text.text"), HasSubstr("</b>"));
    EXPECT_EQ(Get("Text.supportRichText"), "false") << "what players write stays plain";
    // The log is emptied last, so the check below is about what the remaining time brings: the
    // typing still reports its end, the killed tween does not.
    Run("tween:Kill() Engine.SceneObject.DestroyImmediate(Text.sceneObject) log = {}");
    Wait(1);
    EXPECT_EQ(Take(), "typednil") << "the tween ends even if its control is destroyed";
}

TEST_F(ControlExtensionsTest, OnlyRealPicturesFromTheWebAreShown) {
    const std::string picture = ReadFile(Path(SOURCE_DIR) / "sample/app/start/parts.png").value();
    // "/rubbish" is answered with status 200, so it has to be refused for its content, unlike
    // "/missing". The handler refers to `picture`, which is declared earlier and so outlives the
    // server.
    const LoopbackServer server([&](const Exchange& exchange) {
        const bool isPicture = exchange.target == "/picture";
        exchange.Answer(exchange.target == "/missing" ? 404 : 200, isPicture ? picture : "no picture");
        return true;
    });
    CapturedLog log;
    Scheduler::Instance();
    // The image is disabled first, so `enabled` tells afterwards whether a picture was shown.
    // `meanwhile` runs in the same script, before the answer can be handled by the loop below. A
    // timeout leaves just this lambda, not the test.
    const auto load = [&](const std::string& path, const std::string& meanwhile = "") {
        Run("RawImage.enabled = false RawImage:LoadUrlImg('" + server.Url(path) +
            "', function(texture) Note ''(texture.width) end) " + meanwhile);
        ASSERT_TRUE(WaitUntil([] { return Web::CountOpen() == 0; },
                              [] {
                                  MainThread::RunPosted();
                                  RunFrame();
                              }));
        RunFrame();
    };
    Run("RawImage:LoadUrlImg('')");
    EXPECT_EQ(Web::CountOpen(), 0);
    load("/missing");
    load("/rubbish");
    EXPECT_EQ(log.Take().size(), 2);
    EXPECT_EQ(Get("RawImage.enabled"), "false");
    EXPECT_EQ(Take(), "");
    load("/picture");
    EXPECT_EQ(Get("RawImage.enabled"), "true");
    EXPECT_NE(Take(), "");
    load("/picture", "Engine.SceneObject.DestroyImmediate(RawImage.sceneObject)");
    EXPECT_EQ(Take(), "") << "the image is destroyed";
    EXPECT_THAT(log.Take(), ElementsAre());
}

TEST(WebPicture, TheClaimsOfAFileAreCheckedBeforeItIsRead) {
    // The lengths are given because the literals contain zero bytes, at which the strings would
    // otherwise end.
    const std::string png("\x89PNG\r\n\x1a\n\0\0\0\rIHDR", 16), jpeg("\xff\xd8\xff\xe0\0\x04xx\xff\xc0\0\x11\x08", 13);
    for (const std::string& file :
         {png + std::string("\0\x01\x86\xa0\0\x01\x86\xa0\x08\x06\0\0\0", 13), png, png + std::string(8, '\0'),
          jpeg + std::string("\xff\xff\xff\xff\x03", 5), jpeg, std::string("\xff\xd8\xff\xff\xff", 5), std::string(),
          std::string("GIF89a"), std::string(100, '\xff')})
        EXPECT_FALSE(ReadWebPicture(file));
}

}    // namespace
}    // namespace client
