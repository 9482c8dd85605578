/*
 * Makes the tweens usable from scripts by describing enums, callbacks and classes under names that
 * begin with "Tween.Tweens". `DescribeTweens` is the entry point and runs the parts in order:
 * enums, then the base class `Tween`, then `Tweener` and `Sequence`, and finally `TweenManager`,
 * which also describes one tweener for each type of value. All these tweeners share the static
 * name "To", so the order in which their types are described decides which one a plain number
 * gets.
 */
#include "engine/object/Describe.h"
#include "engine/tween/TweenManager.h"

namespace engine {
namespace {

/// Scripts may use these names, but they have no effect: our tweens change values and don't follow paths.
enum class PathType { Straight, Curved };
// The numbers follow from the order, from 0 for `Ignore` to 3 for `TopDown`. A mode inserted in
// the middle would shift those behind it.
enum class PathMode { Ignore, Space, SideScroller, TopDown };
// Numbered by position as well, so new modes belong at the end.
enum class RotateMode { Shortest, Beyond360, AddInWorld, AddInPlace };

void DescribeTweenEnums() {
    // The string is what scripts see and the enumerator is what C++ sees. Renaming the enumerator
    // leaves scripts alone, while changing the string breaks those that use it.
    DescribeEnum<LoopType>(
        "Tween.Tweens.LoopType",
        {{"Restart", LoopType::Restart}, {"BackAndForth", LoopType::BackAndForth}, {"Incremental", LoopType::Incremental}});
    DescribeEnum<PathType>("Tween.Tweens.PathType", {{"Straight", PathType::Straight}, {"Curved", PathType::Curved}});
    DescribeEnum<PathMode>("Tween.Tweens.PathMode", {{"Ignore", PathMode::Ignore},
                                                     {"Space", PathMode::Space},
                                                     {"SideScroller", PathMode::SideScroller},
                                                     {"TopDown", PathMode::TopDown}});
    DescribeEnum<RotateMode>("Tween.Tweens.RotateMode", {{"Shortest", RotateMode::Shortest},
                                                         {"Beyond360", RotateMode::Beyond360},
                                                         {"AddInWorld", RotateMode::AddInWorld},
                                                         {"AddInPlace", RotateMode::AddInPlace}});
    // Each name is paired with its enumerator, so the order of this table doesn't matter, unlike
    // the order in the enum itself. An ease that is added to the enum needs an entry here too, or
    // it has no name for scripts.
    DescribeEnum<Ease>("Tween.Tweens.Ease", {{"Default", Ease::Default},
                                             {"Linear", Ease::Linear},
                                             {"InSine", Ease::InSine},
                                             {"OutSine", Ease::OutSine},
                                             {"InOutSine", Ease::InOutSine},
                                             {"InQuad", Ease::InQuad},
                                             {"OutQuad", Ease::OutQuad},
                                             {"InOutQuad", Ease::InOutQuad},
                                             {"InCubic", Ease::InCubic},
                                             {"OutCubic", Ease::OutCubic},
                                             {"InOutCubic", Ease::InOutCubic},
                                             {"InQuart", Ease::InQuart},
                                             {"OutQuart", Ease::OutQuart},
                                             {"InOutQuart", Ease::InOutQuart},
                                             {"InQuint", Ease::InQuint},
                                             {"OutQuint", Ease::OutQuint},
                                             {"InOutQuint", Ease::InOutQuint},
                                             {"InExpo", Ease::InExpo},
                                             {"OutExpo", Ease::OutExpo},
                                             {"InOutExpo", Ease::InOutExpo},
                                             {"InCirc", Ease::InCirc},
                                             {"OutCirc", Ease::OutCirc},
                                             {"InOutCirc", Ease::InOutCirc},
                                             {"InElastic", Ease::InElastic},
                                             {"OutElastic", Ease::OutElastic},
                                             {"InOutElastic", Ease::InOutElastic},
                                             {"InBack", Ease::InBack},
                                             {"OutBack", Ease::OutBack},
                                             {"InOutBack", Ease::InOutBack},
                                             {"InBounce", Ease::InBounce},
                                             {"OutBounce", Ease::OutBounce},
                                             {"InOutBounce", Ease::InOutBounce},
                                             {"Blink", Ease::Blink},
                                             {"InBlink", Ease::InBlink},
                                             {"OutBlink", Ease::OutBlink},
                                             {"InOutBlink", Ease::InOutBlink},
                                             {"Jump", Ease::Jump},
                                             {"Custom", Ease::Custom}});
}

/// Describes the tween for one type of value, and the callbacks that scripts pass to it.
template <class T>
void DescribeTweener(Description<TweenManager>& manager, const std::string& name) {
    // The suffix completes three names: "double" gives `Getter_double`, `Setter_double` and
    // `TweenerCore_double`. It must differ for each type, or two types would claim the same names.
    lua::DescribeCallback<TweenGetter<T>>("Tween.Tweens.Core.Getter_" + name);
    lua::DescribeCallback<TweenSetter<T>>("Tween.Tweens.Core.Setter_" + name);
    Description<TweenerOf<T>>("Tween.Tweens.Core.TweenerCore_" + name).template Base<Tweener>();
    // Every call of this function adds another overload of "To" to the same manager. The lambda
    // fixes T, as a template has no address until its type is chosen, and it returns the tweener
    // as a plain `Tween`, whose methods scripts then chain.
    manager.Static("To", [](const TweenGetter<T>& getter, const TweenSetter<T>& setter, const T& end, float seconds) -> Tween& {
        return TweenManager::To<T>(getter, setter, end, seconds);
    });
}

}    // namespace

void Tween::Describe() {
    using Callback = const TweenCallback&;
    lua::DescribeCallback<TweenCallback>("Tween.Tweens.TweenCallback");
    // The alias above hides the template `Callback` inside this function, so the template has to
    // be written with its namespace.
    lua::DescribeCallback<engine::Callback<void(int), struct TweenCallbackTag>>("Tween.Tweens.TweenCallback_int");
    lua::DescribeCallback<EaseFunction>("Tween.Tweens.EaseFunction");
    // Values behind a function are the defaults for its last parameters: `SetEase` with just an
    // ease gets 0 for amplitude and period, which `ApplyEase` takes as "use the default". The
    // lambdas for `SetEase` each select one overload, since the bare name would be ambiguous. The
    // setters return the tween itself, so that calls can be chained.
    Description<Tween>("Tween.Tweens.Tween")
        .Base<Object>()
        .Method(
            "SetEase",
            [](Tween& self, Ease ease, float amplitude, float period) -> Tween& { return self.SetEase(ease, amplitude, period); },
            0.0f, 0.0f)
        .Method("SetEase", [](Tween& self, const EaseFunction& function) -> Tween& { return self.SetEase(function); })
        .Method("SetDelay", &Tween::SetDelay)
        .Method("SetLoops", &Tween::SetLoops, LoopType::Restart)
        .Method("SetUnscaled", &Tween::SetUnscaled, true)
        .Method("SetRecyclable", &Tween::SetRecyclable, true)
        .Method("OnStart", [](Tween& self, Callback callback) -> Tween& { return self.OnStart(callback); })
        .Method("OnUpdate", [](Tween& self, Callback callback) -> Tween& { return self.OnUpdate(callback); })
        .Method("OnLoop", [](Tween& self, Callback callback) -> Tween& { return self.OnLoop(callback); })
        .Method("OnComplete", [](Tween& self, Callback callback) -> Tween& { return self.OnComplete(callback); })
        .Method("OnKill", [](Tween& self, Callback callback) -> Tween& { return self.OnKill(callback); })
        .Method("Play", &Tween::Play)
        .Method("Pause", &Tween::Pause)
        .Method("IsPlaying", &Tween::IsPlaying)
        .Method("Kill", &Tween::Kill, false)
        .Property("duration", &Tween::GetDuration);
}

// Adds no methods of its own. It is the common base of the tweeners for all value types, and links
// them to the methods of `Tween`.
void Tweener::Describe() { Description<Tweener>("Tween.Tweens.Tweener").Base<Tween>(); }

void Sequence::Describe() {
    // With `Tween` as its base, a sequence also has the methods for loops, delay and callbacks,
    // and can itself be passed to `Append`, `Join` or `Insert`.
    Description<Sequence>("Tween.Tweens.Sequence")
        .Base<Tween>()
        .Method("Append", &Sequence::Append)
        .Method("Join", &Sequence::Join)
        .Method("Insert", &Sequence::Insert)
        .Method("AppendInterval", &Sequence::AppendInterval)
        .Method("AppendCallback", &Sequence::AppendCallback)
        .Method("InsertCallback", &Sequence::InsertCallback);
}

void TweenManager::Describe() {
    // Kept in a variable because `DescribeTweener` goes on adding to the same description further
    // down.
    Description<TweenManager> manager("Tween.Tweens.TweenManager");
    // "Sequence" returns a pointer because a lambda without a stated return type would drop the
    // reference and return a copy. `defaultEase` is passed by its address, so the description
    // refers to the variable and not to its value at this moment.
    manager.StaticOnly()
        .Static("Sequence", [] { return &NewSequence(); })
        .Static("KillAll", &TweenManager::KillAll, false)
        .StaticVariable("defaultEase", &defaultEase);
    // A plain number fits several of these types. The first one is used unless the getter has a type of its own. That is `double`,
    // as `float` would change whole numbers above 16 million.
    DescribeTweener<double>(manager, "double");
    DescribeTweener<float>(manager, "float");
    DescribeTweener<std::int32_t>(manager, "int");
    DescribeTweener<std::uint32_t>(manager, "uint");
    // A `double` holds every whole number only up to 2^53, which is 9007199254740992. Larger
    // values need a getter of one of the 64-bit types to stay exact.
    DescribeTweener<std::int64_t>(manager, "long");
    DescribeTweener<std::uint64_t>(manager, "ulong");
    DescribeTweener<std::string>(manager, "string");
    DescribeTweener<Vector2>(manager, "Vector2");
    DescribeTweener<Vector3>(manager, "Vector3");
    DescribeTweener<Vector4>(manager, "Vector4");
    DescribeTweener<Quaternion>(manager, "Quaternion");
    DescribeTweener<Color>(manager, "Color");
    // The prefix is part of the names for scripts, as in `Getter_Engine_Rectangle`, although the
    // C++ type is just `Rectangle`.
    DescribeTweener<Rectangle>(manager, "Engine_Rectangle");
    DescribeTweener<RectangleOffset>(manager, "Engine_RectangleOffset");
}

void DescribeTweens() {
    DescribeTweenEnums();
    // Each base is described before the classes that name it: `Tween` before `Tweener` and
    // `Sequence`, and `Tweener` before the typed tweeners in `TweenManager::Describe`.
    Tween::Describe();
    Tweener::Describe();
    Sequence::Describe();
    TweenManager::Describe();
}

}    // namespace engine
