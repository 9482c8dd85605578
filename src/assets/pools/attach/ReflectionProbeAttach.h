#pragma once

#include "assets/pools/attach/AssetsTogether.h"
#include "engine/graphics/components/ReflectionProbe.h"

namespace client {

/// Loads the cube maps of reflection probes, and assigns them all in the same frame.
class ReflectionProbeAttach final : public Component {
public:
    static void Describe();

    struct ReflectionProbeItem {
        Ref<ReflectionProbe> reflectionProbe;
        std::int32_t guidStrId = 0;
    };
    std::vector<ReflectionProbeItem> probes;

    void OnEnabled() override;
    void OnFrame() override;
    void OnDestroyed() override { textures.Return(); }

private:
    std::vector<Ref<ReflectionProbe>> loadProbeList;    // same order as `textures`
    AssetsTogether<Texture> textures;
    bool isInitialized = false, isAllLoaded = false;
};

}    // namespace client
