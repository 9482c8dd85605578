#pragma once

#include "core/Client.h"
#include "engine/tween/TweenManager.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/graphics/Text.h"

namespace client {

// Shortcuts for what screens often do with their controls. Scripts see them as members of the controls:
//     button:AddClickListener(function() Buy() end)
//     slider:DoValueLiner(0, 1, 0.5, nil, true)
// A tween runs to its end and calls `complete`, even if its control has been destroyed.

struct ButtonExtensions {
    /// Replaces all listeners.
    static void AddClickListener(Button& button, const Callback<void()>& callback);
    static void SetClickListener(Button& button, const Callback<void()>& callback) { AddClickListener(button, callback); }
};

struct ToggleExtensions {
    static void AddValueChangedListener(Toggle& toggle, const Callback<void(bool)>& callback);
    /// Replaces all listeners but lasting ones, such as those of a `ToggleEffect`. The callback is called with true when the
    /// toggle is switched on, unless the callback itself does that.
    static void AddClickListener(Toggle& toggle, const Callback<void(bool)>& callback);
};

struct SliderExtensions {
    static void AddValueChangedListener(Slider& slider, const Callback<void(float)>& callback);
    /// Moves the value at a constant speed. `fromNow` starts at the current value.
    static Tween& DoValueLiner(Slider& slider, float from, float to, float duration, const Callback<void()>& complete,
                               bool fromNow);
};

struct InputFieldExtensions {
    static void AddEndEditListener(InputField& field, const Callback<void(std::string)>& callback);
};

struct CanvasGroupExtensions {
    static Tween& DoAlpha(CanvasGroup& group, float initial, float to, float duration);
};

struct ScrollViewExtensions {
    static Tween& DoVerticalPosition(ScrollView& view, float from, float to, float duration, const Callback<void()>& complete);
    static Tween& DoHorizontalPosition(ScrollView& view, float from, float to, float duration, const Callback<void()>& complete);
};

struct ShadowExtensions {
    static Tween& DoEffectDistance(Shadow& shadow, Vector2 from, Vector2 to, float duration, const Callback<void()>& complete);
    static Tween& DoEffectColor(Shadow& shadow, Color from, Color to, float duration, const Callback<void()>& complete);
};

/// For texts.
struct TestExtensions {
    static Tween& DoNumberTo(Text& text, int from, int to, float duration, const Callback<void()>& complete);
    /// Leaves the text unchanged: `onUpdate` shows the number.
    static Tween& DoFloatNumberTo(Text& text, float from, float to, float duration, const Callback<void()>& complete,
                                  const Callback<void(float)>& onUpdate);
    /// Types the text letter by letter.
    static Tween& TweenStrText(Text& text, const std::string& str, float duration, const Callback<void()>& complete);
};

struct RawImageExtensions {
    /// Shows a picture from a web server once it is downloaded. If that fails, the image stays as it is.
    static void LoadUrlImg(RawImage& image, const std::string& url, const Callback<void(Texture*)>& complete);
};

void DescribeControlExtensions();

}    // namespace client
