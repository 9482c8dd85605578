#pragma once

#include <vector>

#include "engine/tween/Tween.h"

namespace engine {

/// Tweens and callbacks on one timeline. The sequence updates and kills the tweens that are added to it.
///     TweenManager::NewSequence().Append(fadeIn).AppendInterval(2).Append(fadeOut).AppendCallback(close);
class Sequence final : public Tween {
public:
    static void Describe();
    Sequence();

    Sequence& Append(Tween* tween);                   // starts after all others
    Sequence& Join(Tween* tween);                     // starts together with the last one added
    Sequence& Insert(float seconds, Tween* tween);    // starts at the given time
    Sequence& AppendInterval(float seconds);
    Sequence& AppendCallback(const TweenCallback& callback);
    Sequence& InsertCallback(float seconds, const TweenCallback& callback);

    void OnDestroyed() override;

private:
    struct Item {
        double start, end;
        Ref<Tween> tween{};    // either a tween or a callback
        TweenCallback callback{};
    };
    Sequence& PutTween(double start, Tween* tween);
    int CountLevels() const;    // of nested sequences, including this one
    Sequence& Put(Item item);
    void Show(float part) override;

    std::vector<Item> items;    // sorted by start
    Ref<Sequence> outer;
    double lastStart = 0;
    double position = -1;    // in seconds; -1 before the first update
};

}    // namespace engine
