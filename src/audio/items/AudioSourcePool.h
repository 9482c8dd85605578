#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/audio/AudioSource.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Lends audio sources to sounds. Sources in use are children of the first transform, idle ones of the second.
///     local pool = AudioSourcePool(world.transform, attic.transform)
class AudioSourcePool final : public Object {
public:
    static void Describe();
    AudioSourcePool(const Ref<Transform>& usingRoot, const Ref<Transform>& cacheRoot)
        : usingRoot(usingRoot), cacheRoot(cacheRoot) {}

    Ref<AudioSource> Allocate(const std::string& name);
    /// Does nothing if the source was destroyed or is already returned.
    void Free(const Ref<AudioSource>& source);

private:
    Ref<Transform> usingRoot, cacheRoot;
    std::vector<Ref<AudioSource>> cache;
};

}    // namespace client
