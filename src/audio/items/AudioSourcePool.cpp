#include "audio/items/AudioSourcePool.h"

#include <algorithm>

#include "engine/object/Describe.h"

namespace client {
namespace {

SceneObject* ObjectOf(const Ref<Transform>& transform) { return transform ? &transform->owner : nullptr; }

}    // namespace

void AudioSourcePool::Describe() {
    Description<AudioSourcePool>("AudioSourcePool")
        .Base<Object>()
        .Constructor([](const Ref<Transform>& usingRoot, const Ref<Transform>& cacheRoot) {
            return MakeAsset<AudioSourcePool>(usingRoot, cacheRoot);
        })
        .Method("Allocate", &AudioSourcePool::Allocate)
        .Method("Free", &AudioSourcePool::Free);
}

Ref<AudioSource> AudioSourcePool::Allocate(const std::string& name) {
    std::erase(cache, nullptr);    // sources that were destroyed with their parent
    if (cache.empty()) {
        AudioSource* source = SceneObject::Create(name, ObjectOf(usingRoot)).AddComponent<AudioSource>();
        source->isPlayOnAwake = false;
        return source;
    }
    Ref<AudioSource> source = std::move(cache.back());
    cache.pop_back();
    source->owner.name = name;
    source->owner.SetParent(ObjectOf(usingRoot));
    source->owner.SetActive(true);
    return source;
}

void AudioSourcePool::Free(const Ref<AudioSource>& source) {
    if (!source || std::find(cache.begin(), cache.end(), source) != cache.end()) return;
    source->owner.name = "Free Audio Source";
    source->owner.SetParent(ObjectOf(cacheRoot));
    source->SetClip(nullptr);
    source->mixerGroup = nullptr;
    source->owner.SetActive(false);
    cache.push_back(source);
}

}    // namespace client
