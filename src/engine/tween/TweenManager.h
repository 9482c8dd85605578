#pragma once

#include "engine/tween/Sequence.h"
#include "engine/tween/Tweener.h"

namespace engine {

/// Creates tweens and updates them once a frame. Main thread only.
class TweenManager {
public:
    static void Describe();

    /// Changes a value from the getter's result to `end`. In C++, the getter and the setter may omit the `Tween*` parameter.
    template <class T, class Getter, class Setter>
    static Tweener& To(Getter getter, Setter setter, const T& end, float seconds) {
        return Add(
            *ObjectFactory::New<TweenerOf<T>>(AsGetter<T>(std::move(getter)), AsSetter<T>(std::move(setter)), end, seconds));
    }
    /// From one given value to another.
    template <class T, class Setter>
    static Tweener& FromTo(const T& start, const T& end, float seconds, Setter setter) {
        return To<T>([start] { return start; }, std::move(setter), end, seconds);
    }
    static Sequence& NewSequence() { return Add(*ObjectFactory::New<Sequence>()); }

    /// `seconds` is game time, `unscaledSeconds` is real time.
    static void Update(float seconds, float unscaledSeconds);
    static void KillAll(bool completes = false);
    static int CountActive();

    static inline Ease defaultEase = Ease::OutQuad;
    static inline bool isRecyclableByDefault = false;

private:
    template <class T, class F>
    static TweenGetter<T> AsGetter(F getter) {
        if constexpr (std::is_constructible_v<TweenGetter<T>, F>)
            return TweenGetter<T>(std::move(getter));
        else
            return TweenGetter<T>([getter = std::move(getter)](Tween*) { return getter(); });
    }
    template <class T, class F>
    static TweenSetter<T> AsSetter(F setter) {
        if constexpr (std::is_constructible_v<TweenSetter<T>, F>)
            return TweenSetter<T>(std::move(setter));
        else
            return TweenSetter<T>([setter = std::move(setter)](const T& value, Tween*) { setter(value); });
    }
    template <class T>
    static T& Add(T& tween) {
        Enlist(tween);
        return tween;
    }
    static void Enlist(Tween& tween);
};

/// Describes the classes of this folder.
void DescribeTweens();

}    // namespace engine
