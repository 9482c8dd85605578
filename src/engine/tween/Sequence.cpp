/*
 * Plays tweens and callbacks along a common time line. The adding methods all end in `Put`, which
 * keeps the items sorted by start and stretches the duration. `Show` turns a part of the duration
 * into a position and moves each tween to its own time there. Nested sequences are shown, counted
 * and killed by recursion.
 */
#include "engine/tween/Sequence.h"

#include <algorithm>

#include "engine/base/Format.h"

namespace engine {

Sequence::Sequence() : Tween(0) { ease = Ease::Linear; }

Sequence& Sequence::Append(Tween* tween) { return PutTween(duration, tween); }
Sequence& Sequence::Join(Tween* tween) { return PutTween(lastStart, tween); }
Sequence& Sequence::Insert(float seconds, Tween* tween) { return PutTween(ClampSeconds(seconds), tween); }

Sequence& Sequence::PutTween(double start, Tween* tween) {
    if (!tween || tween->isEnded || tween->isInSequence) return *this;
    if (auto* inner = As<Sequence>(tween)) {
        constexpr int mostLevels = 100;    // sequences update and kill those inside them by recursion
        int levels = inner->CountLevels();
        // Walks outwards to refuse a sequence that would contain itself, and counts levels: an
        // inner one with 2 levels, put into a sequence inside another, makes 4.
        for (const Sequence* around = this; around; around = around->outer.Get(), ++levels)
            if (around == inner) return *this;
        if (levels > mostLevels)
            throw std::runtime_error(Format("sequences can't be nested more than {0} levels deep", mostLevels));
        inner->outer = this;
    }
    tween->isInSequence = true;
    if (tween->loops < 0) tween->loops = 1;    // an endless tween would hold up the rest of the sequence
    lastStart = start;
    return Put({.start = start, .end = start + tween->GetEnd(), .tween = tween});
}

int Sequence::CountLevels() const {
    int inside = 0;
    for (const Item& item : items)
        if (const auto* inner = As<Sequence>(item.tween.Get())) inside = std::max(inside, inner->CountLevels());
    return inside + 1;
}

Sequence& Sequence::AppendInterval(float seconds) {
    // `Join` after an interval starts together with the interval, not behind it.
    lastStart = duration;
    duration += ClampSeconds(seconds);
    return *this;
}

Sequence& Sequence::AppendCallback(const TweenCallback& callback) {
    return Put({.start = duration, .end = duration, .callback = callback});
}

Sequence& Sequence::InsertCallback(float seconds, const TweenCallback& callback) {
    const double start = ClampSeconds(seconds);
    return Put({.start = start, .end = start, .callback = callback});
}

Sequence& Sequence::Put(Item item) {
    // `upper_bound` inserts behind items with the same start, so these keep the order in which
    // they were added.
    duration = std::max(duration, item.end);
    items.insert(
        std::upper_bound(items.begin(), items.end(), item, [](const Item& a, const Item& b) { return a.start < b.start; }), item);
    return *this;
}

void Sequence::Show(float part) {
    const double from = position;
    const double to = position = std::clamp(part, 0.0f, 1.0f) * duration;
    const auto show = [&](const Item& item) {
        if (item.callback) {
            // A callback at the very end is called when the sequence reaches its end, and only once.
            if (item.start >= from && (item.start < to || (part >= 1 && from < duration))) item.callback();
        } else if (item.tween && (to >= item.start || item.tween->isBegun)) {
            // For a tween from 2 to 5, position 3.5 gives 1.5. Positions outside are held at its
            // end or at 0, so a large step can't leave it halfway.
            const double time = to >= item.end ? item.tween->GetEnd() : std::max(0.0, to - item.start);
            if (time != item.tween->time || !item.tween->isBegun) item.tween->MoveTo(time);
        }
    };
    const std::vector<Item> line = items;    // a copy, as callbacks may add items or kill the sequence
    // Backwards, the items run in reverse and callbacks are skipped, so the earliest tween has the
    // last word on a shared value.
    if (to >= from)
        for (auto item = line.begin(); item != line.end() && !isEnded; ++item) show(*item);
    else
        for (auto item = line.rbegin(); item != line.rend() && !isEnded; ++item)
            if (!item->callback) show(*item);
}

void Sequence::OnDestroyed() {
    Tween::OnDestroyed();
    // The list is emptied before the first `Kill`, so nothing called from there finds the old
    // items.
    for (const Item& item : std::exchange(items, {}))
        if (item.tween) item.tween->Kill();
}

}    // namespace engine
