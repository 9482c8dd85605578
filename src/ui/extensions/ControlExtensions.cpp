/*
 * Attaches listeners, tweens and web pictures to controls, and registers these shortcuts for
 * scripts. The tween shortcuts differ only in the value they set: they all go through `Animate`,
 * which checks at each step that the control still exists. `LoadUrlImg` instead starts the
 * coroutine `Download`, which makes the same check once, after its wait.
 * `DescribeControlExtensions` binds the functions to the control types under the names that
 * scripts use.
 */
#include "ui/extensions/ControlExtensions.h"

#include "core/schedule/Scheduler.h"
#include "engine/object/Describe.h"
#include "engine/web/Web.h"
#include "ui/extensions/WebPicture.h"

namespace client {
namespace {

/// Calls `show` with each value, as long as the control exists.
template <class T, class Control, class Show>
Tween& Animate(Control& control, const T& from, const T& to, float duration, const Callback<void()>& complete, Show show) {
    // The tween outlives this call, so it holds a `Ref` and its own copy of `show`, not the
    // reference `control`. Once the control is gone, the remaining steps do nothing.
    Tween& tween = TweenManager::FromTo<T>(from, to, duration, [ref = Ref<Control>(&control), show](const T& value) {
        if (ref) show(*ref, value);
    });
    // `complete` may be empty: `DoAlpha` passes `{}`, and scripts may leave it out.
    return tween.OnComplete(complete);
}

// The parameters are taken by value because a coroutine keeps its own copies of them. References
// would dangle after the first `co_await`, when `LoadUrlImg` has already returned. `complete` is
// called only after the picture has been set, so a caller learns nothing of a failure except
// through the log.
Routine Download(Ref<RawImage> image, std::string url, Callback<void(Texture*)> complete) {
    WebCall call({.url = url});
    const WebAnswer answer = co_await call;
    if (!answer) {
        Log::Error(answer.error);
        co_return;
    }
    const Ref<Texture> texture = ReadWebPicture(answer.body);
    if (!texture) {
        Log::Error("LoadSprite {0} for RawIamge is not a image.", url);
        co_return;
    }
    // This has to be tested after the `co_await` and before the first use of the image.
    if (!image) co_return;    // its screen has been closed meanwhile
    texture->isReadable = true;
    image->SetTexture(texture);
    // Comes after the texture is set, so a caller can keep the image disabled until its picture is
    // there.
    image->SetEnabled(true);
    complete(texture.Get());
}

}    // namespace

void ButtonExtensions::AddClickListener(Button& button, const Callback<void()>& callback) {
    button.onClick.RemoveAllListeners();
    button.onClick.AddListener(callback);
}

// Unlike `AddClickListener`, this keeps the existing listeners and also reports when the toggle is
// switched off.
void ToggleExtensions::AddValueChangedListener(Toggle& toggle, const Callback<void(bool)>& callback) {
    toggle.onValueChanged.AddListener(callback);
}

void ToggleExtensions::AddClickListener(Toggle& toggle, const Callback<void(bool)>& callback) {
    toggle.onValueChanged.RemoveAllListeners();
    // The flag lives on the heap, so copies of this listener share it. It keeps the callback from
    // being entered again: if the callback switches the toggle off and on, both nested changes
    // return at the first test.
    toggle.onValueChanged.AddListener([callback, isBusy = std::make_shared<bool>(false)](bool isOn) {
        if (*isBusy || !isOn) return;
        // Resets the flag even if the callback throws; otherwise the toggle would never call it again.
        const std::shared_ptr<bool> end(&(*isBusy = true), [isBusy](bool* busy) { *busy = false; });
        // `end` set the flag while it was being built, and clears it on leaving this lambda. Its
        // deleter owns a share of the flag, so the flag outlasts even a listener that is removed
        // during the callback.
        callback(true);
    });
}

void SliderExtensions::AddValueChangedListener(Slider& slider, const Callback<void(float)>& callback) {
    slider.onValueChanged.AddListener(callback);
}

// With `fromNow`, `from` is ignored and the value is read once, at the call. The duration stays
// the same: a slider at 0.4 that goes to 1 in 0.5 covers 0.6 in that time, not the whole range,
// and so moves more slowly than from 0.
Tween& SliderExtensions::DoValueLiner(Slider& slider, float from, float to, float duration, const Callback<void()>& complete,
                                      bool fromNow) {
    return Animate(slider, fromNow ? slider.GetValue() : from, to, duration, complete,
                   [](Slider& self, float value) { self.SetValue(value); })
        .SetEase(Ease::Linear);
}

void InputFieldExtensions::AddEndEditListener(InputField& field, const Callback<void(std::string)>& callback) {
    field.onEndEdit.AddListener(callback);
}

Tween& CanvasGroupExtensions::DoAlpha(CanvasGroup& group, float initial, float to, float duration) {
    return Animate(group, initial, to, duration, {}, [](CanvasGroup& self, float alpha) { self.SetAlpha(alpha); });
}

// `from` and `to` are normalized positions, not distances in pixels.
Tween& ScrollViewExtensions::DoVerticalPosition(ScrollView& view, float from, float to, float duration,
                                                const Callback<void()>& complete) {
    return Animate(view, from, to, duration, complete,
                   [](ScrollView& self, float position) { self.SetNormalizedPosition(RectAxis::Vertical, position); });
}

Tween& ScrollViewExtensions::DoHorizontalPosition(ScrollView& view, float from, float to, float duration,
                                                  const Callback<void()>& complete) {
    return Animate(view, from, to, duration, complete,
                   [](ScrollView& self, float position) { self.SetNormalizedPosition(RectAxis::Horizontal, position); });
}

Tween& ShadowExtensions::DoEffectDistance(Shadow& shadow, Vector2 from, Vector2 to, float duration,
                                          const Callback<void()>& complete) {
    return Animate(shadow, from, to, duration, complete,
                   [](Shadow& self, Vector2 distance) { self.SetEffectDistance(distance); });
}

Tween& ShadowExtensions::DoEffectColor(Shadow& shadow, Color from, Color to, float duration, const Callback<void()>& complete) {
    return Animate(shadow, from, to, duration, complete, [](Shadow& self, const Color& color) { self.SetEffectColor(color); });
}

// Tweens an `int`, so only whole numbers are shown on the way. The start is `from`, whatever the
// text shows at the time.
Tween& TestExtensions::DoNumberTo(Text& text, int from, int to, float duration, const Callback<void()>& complete) {
    return Animate(text, from, to, duration, complete, [](Text& self, int number) { self.SetText(std::to_string(number)); });
}

// The text only limits the lifetime here: once it is destroyed, `onUpdate` is no longer called,
// though `complete` still is.
Tween& TestExtensions::DoFloatNumberTo(Text& text, float from, float to, float duration, const Callback<void()>& complete,
                                       const Callback<void(float)>& onUpdate) {
    return Animate(text, from, to, duration, complete, [onUpdate](Text&, float number) { onUpdate(number); });
}

// Starts from the text shown at the time of the call, not from an empty one.
Tween& TestExtensions::TweenStrText(Text& text, const std::string& str, float duration, const Callback<void()>& complete) {
    return Animate(text, text.GetText(), str, duration, complete,
                   [](Text& self, const std::string& part) { self.SetText(part); });
}

// An empty address does nothing: the image keeps its state and `complete` is not called.
void RawImageExtensions::LoadUrlImg(RawImage& image, const std::string& url, const Callback<void(Texture*)>& complete) {
    if (!url.empty()) Scheduler::RunRoutine(Download(&image, url, complete));
}

// The values after a function pointer are defaults for its last parameters, in their order. For
// `DoValueLiner`, `nothing, false` stand for `complete` and `fromNow`, so a script can call it
// with just 0, 1, 0.5. Whoever changes the parameters of such a function must adapt its defaults
// here.
void DescribeControlExtensions() {
    const Callback<void()> nothing;
    // Looks on the owner of the component first, so asking twice for the same type gives the same
    // component instead of adding a second one.
    Extension<Component>("ComponentExtensions").Method("GetOrAddComponent", [](Component& self, std::string_view type) {
        const TypeInfo& wanted = FindType(type);
        Component* known = self.owner.GetComponentByType(wanted);
        return known ? known : self.owner.AddComponent(wanted);
    });
    Extension<Button>("ButtonExtensions")
        .Method("AddClickListener", &ButtonExtensions::AddClickListener)
        .Method("SetClickListener", &ButtonExtensions::SetClickListener);
    Extension<Toggle>("ToggleExtensions")
        .Method("AddValueChangedListener", &ToggleExtensions::AddValueChangedListener)
        .Method("AddClickListener", &ToggleExtensions::AddClickListener);
    Extension<Slider>("SliderExtensions")
        .Method("AddValueChangedListener", &SliderExtensions::AddValueChangedListener)
        .Method("DoValueLiner", &SliderExtensions::DoValueLiner, nothing, false);
    Extension<InputField>("InputFieldExtensions").Method("AddEndEditListener", &InputFieldExtensions::AddEndEditListener);
    // Has no defaults, so a script passes all three numbers.
    Extension<CanvasGroup>("CanvasGroupExtensions").Method("DoAlpha", &CanvasGroupExtensions::DoAlpha);
    Extension<ScrollView>("ScrollViewExtensions")
        .Method("DoVerticalPosition", &ScrollViewExtensions::DoVerticalPosition, nothing)
        .Method("DoHorizontalPosition", &ScrollViewExtensions::DoHorizontalPosition, nothing);
    Extension<Shadow>("ShadowExtensions")
        .Method("DoEffectDistance", &ShadowExtensions::DoEffectDistance, nothing)
        .Method("DoEffectColor", &ShadowExtensions::DoEffectColor, nothing);
    Extension<Text>("TestExtensions")
        .Method("DoNumberTo", &TestExtensions::DoNumberTo, nothing)
        .Method("DoFloatNumberTo", &TestExtensions::DoFloatNumberTo, nothing, Callback<void(float)>())
        .Method("TweenStrText", &TestExtensions::TweenStrText, nothing);
    Extension<RawImage>("RawImageExtensions").Method("LoadUrlImg", &RawImageExtensions::LoadUrlImg, Callback<void(Texture*)>());
}

}    // namespace client
