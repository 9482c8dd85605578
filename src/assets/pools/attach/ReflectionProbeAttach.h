#pragma once

#include "assets/pools/attach/AssetsTogether.h"
#include "engine/graphics/components/ReflectionProbe.h"

namespace client {

/// Brings reflection probes their cube maps, all in one frame.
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
    std::vector<Ref<ReflectionProbe>> loadProbeList;    // as in `textures`
    AssetsTogether<Texture> textures;
    bool isInitialized = false, isAllLoaded = false;
};

}    // namespace client
