/*
 * Starts sounds and keeps their controllers until they have ended. Start gets a controller from
 * the item, places it, starts it and adds it to the list. OnFrame updates it while it plays and
 * finishes it afterwards, which returns its source to the pool. Stopping does not remove a
 * controller, so its fade-out can run in later frames.
 */
#include "audio/items/AudioManager.h"

#include "engine/base/Log.h"
#include "engine/object/Describe.h"

namespace client {

void AudioManager::Describe() { Description<AudioManager>("AudioManager").Base<Component>(); }

template <class Place>
Ref<IAudioPlayer> AudioManager::Start(const Ref<AudioItem>& item, Place place) {
    Log::Assert(bool(item), "There is no sound to play");
    if (!item) return AudioDummyController::Default();
    const Ref<IAudioController> controller = item->Play(Instance().sourcePool);
    // Must come before Play, otherwise the sound would start at the wrong position. A refused play
    // takes the same path with the controller that does nothing.
    place(*controller);
    controller->Play();
    Instance().controllers.push_back(controller);
    return controller;
}

Ref<IAudioPlayer> AudioManager::Play(const Ref<AudioItem>& item, Vector3 position) {
    return Start(item, [&](IAudioController& controller) { controller.SetPosition(position); });
}

Ref<IAudioPlayer> AudioManager::Play(const Ref<AudioItem>& item, const Ref<Transform>& trans) {
    return Start(item, [&](IAudioController& controller) { controller.SetTransform(trans); });
}

void AudioManager::StopAll() {
    if (InstanceExisted()) Instance().StopAllControllers();
}

void AudioManager::StopAllControllers() {
    for (const Ref<IAudioController>& controller : controllers) controller->Stop();
}

void AudioManager::OnCreated() {
    SceneObject& idle = SceneObject::Create("Audio Source Pool", &owner);
    // Start passes this pool to AudioItem::Play, which needs it to be non-null, so it must exist
    // before the first sound.
    sourcePool = MakeAsset<AudioSourcePool>(&owner.GetTransform(), &idle.GetTransform());
}

void AudioManager::OnFrame() {
    // The predicate has side effects, but runs once for each controller. It must not start sounds,
    // since that would change the list during the pass.
    std::erase_if(controllers, [](const Ref<IAudioController>& controller) {
        if (controller->IsPlaying()) {
            controller->Update();
            return false;
        }
        controller->FinshAudio();
        return true;
    });
}

void AudioManager::OnDestroyed() {
    // There is no further frame for fade-outs. Without this, the items would count these sounds as playing forever.
    StopAllControllers();
    for (const Ref<IAudioController>& controller : std::exchange(controllers, {})) controller->FinshAudio();
    ComponentSingleton::OnDestroyed();
}

}    // namespace client
