#pragma once

#include <optional>

#include "audio/items/AudioItem.h"
#include "audio/items/AudioItemPlayer.h"

namespace client {

/// Common base of the controllers: plays an item on a source of the pool.
class AudioSourceController : public IAudioController {
public:
    AudioSourceController(AudioItem& item, AudioSourcePool& pool);

    bool IsStopping() const override { return player.IsFadeout(); }
    void SetPosition(Vector3 newPosition) override;
    void SetTransform(const Ref<Transform>& transform) override;
    void FinshAudio() override;

protected:
    /// Prepares source and player for a clip of the item. The position does not change.
    void Setup(const AudioSubItem& subItem);
    void Follow();

    Ref<AudioItem> item;    // null after `FinshAudio`
    Ref<AudioSource> source;
    AudioItemPlayer player;

private:
    Ref<AudioGroup> group;
    Ref<AudioSourcePool> pool;
    Ref<Transform> trans3D;
    std::optional<Vector3> position;    // empty: the position of the pool's sources
};

/// Plays one clip, once or in a loop.
class AudioSingleController final : public AudioSourceController {
public:
    static void Describe();
    AudioSingleController(AudioItem& item, AudioSourcePool& pool, const AudioSubItem& subItem, bool isLoop);

    bool IsPlaying() const override { return player.IsPlaying(); }
    void Stop() override { player.Stop(); }
    float GetLeftTime() const override { return player.GetLeftTime(); }
    void Play() override { player.Play(source); }
    void Update() override;
};

/// Plays all clips of an item in turn until it is stopped.
class AudioSequenceController final : public AudioSourceController {
public:
    static void Describe();
    using AudioSourceController::AudioSourceController;

    bool IsStopping() const override { return stopped; }
    bool IsPlaying() const override { return stopped ? player.IsPlaying() : item && source; }
    void Stop() override;
    float GetLeftTime() const override { return stopped ? 0 : player.GetLeftTime(); }
    void Play() override;
    void Update() override;

private:
    void PlayCurrent();

    std::size_t playIndex = 0;
    bool stopped = false;
};

}    // namespace client
