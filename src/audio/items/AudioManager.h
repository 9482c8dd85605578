#pragma once

#include <vector>

#include "audio/items/AudioItem.h"
#include "core/util/ComponentSingleton.h"

namespace client {

/// Plays sound items and updates them every frame.
///     AudioManager::Play(door, place);
///     Ref<IAudioPlayer> steps = AudioManager::Play(walk, walker.GetTransform());    // follows the walker
///     steps->Stop();
class AudioManager final : public ComponentSingleton<AudioManager> {
public:
    static void Describe();

    static Ref<IAudioPlayer> Play(const Ref<AudioItem>& item, Vector3 position = {});
    static Ref<IAudioPlayer> Play(const Ref<AudioItem>& item, const Ref<Transform>& trans);
    /// Does nothing in any of its forms.
    template <class... Arguments>
    static void PlayAndForget(const Arguments&...) {}
    static void StopAll();

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    template <class Place>
    static Ref<IAudioPlayer> Start(const Ref<AudioItem>& item, Place place);
    void StopAllControllers();

    Ref<AudioSourcePool> sourcePool;
    std::vector<Ref<IAudioController>> controllers;
};

}    // namespace client
