#pragma once

#include "engine/tween/Mix.h"
#include "engine/tween/Tween.h"

namespace engine {

template <class T>
using TweenGetter = Callback<T(Tween*), struct TweenGetterTag>;
template <class T>
using TweenSetter = Callback<void(T, Tween*), struct TweenSetterTag>;

/// A tween of one value.
class Tweener : public Tween {
public:
    static void Describe();

protected:
    using Tween::Tween;
};

/// Reads its start value from the getter when it begins.
template <class T>
class TweenerOf final : public Tweener {
public:
    TweenerOf(const TweenGetter<T>& getter, const TweenSetter<T>& setter, const T& end, float seconds)
        : Tweener(seconds), getter(getter), setter(setter), end(end) {}

private:
    void Begin() override { start = getter(this); }
    void Show(float part) override { setter(Mix(start, end, part), this); }

    TweenGetter<T> getter;
    TweenSetter<T> setter;
    T start{}, end;
};

}    // namespace engine
