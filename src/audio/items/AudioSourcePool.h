#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/audio/AudioSource.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Lends sources to the sounds that play. Those in use lie below one transform, idle ones below the other.
///     local pool = AudioSourcePool(world.transform, attic.transform)
class AudioSourcePool final : public Object {
public:
    static void Describe();
    AudioSourcePool(const Ref<Transform>& usingRoot, const Ref<Transform>& cacheRoot)
        : usingRoot(usingRoot), cacheRoot(cacheRoot) {}

    Ref<AudioSource> Allocate(const std::string& name);
    /// Harmless for a source that is gone, or has come back already.
    void Free(const Ref<AudioSource>& source);

private:
    Ref<Transform> usingRoot, cacheRoot;
    std::vector<Ref<AudioSource>> cache;
};

}    // namespace client
