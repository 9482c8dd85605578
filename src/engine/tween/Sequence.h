#pragma once

#include <vector>

#include "engine/tween/Tween.h"

namespace engine {

/// Tweens and callbacks on one line of time. What is put in belongs to the sequence from then on.
///     TweenManager::NewSequence().Append(fadeIn).AppendInterval(2).Append(fadeOut).AppendCallback(close);
class Sequence final : public Tween {
public:
    static void Describe();
    Sequence();

    Sequence& Append(Tween* tween);                   // behind all others
    Sequence& Join(Tween* tween);                     // together with the one that was put in last
    Sequence& Insert(float seconds, Tween* tween);    // at a time of its own
    Sequence& AppendInterval(float seconds);
    Sequence& AppendCallback(const TweenCallback& callback);
    Sequence& InsertCallback(float seconds, const TweenCallback& callback);

    void OnDestroyed() override;

private:
    struct Item {
        double start, end;
        Ref<Tween> tween{};    // or
        TweenCallback callback{};
    };
    Sequence& PutTween(double start, Tween* tween);
    int CountLevels() const;    // of sequences, from this one inwards
    Sequence& Put(Item item);
    void Show(float part) override;

    std::vector<Item> items;    // by start
    Ref<Sequence> outer;
    double lastStart = 0;
    double position = -1;    // not even at the start yet
};

}    // namespace engine
