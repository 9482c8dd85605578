#include "assets/pools/attach/ReflectionProbeAttach.h"

#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"
#include "engine/object/Describe.h"

namespace client {

void ReflectionProbeAttach::Describe() {
    Description<ReflectionProbeItem>("ReflectionProbeAttach.ReflectionProbeItem")
        .Stored("reflectionProbe", &ReflectionProbeItem::reflectionProbe)
        .Stored("guidStrId", &ReflectionProbeItem::guidStrId);
    Description<ReflectionProbeAttach>("SrpEngine.WebGL.ReflectionProbeAttach")
        .Base<Component>()
        .Stored("probes", &ReflectionProbeAttach::probes);
}

void ReflectionProbeAttach::OnEnabled() {
    if (!SystemInfos::s_isAssetBundle || std::exchange(isInitialized, true)) return;
    for (const ReflectionProbeItem& item : probes)
        if (textures.Add(TexturePools::Instance().Borrow(item.guidStrId, LoadPriority::Sync)))
            loadProbeList.push_back(item.reflectionProbe);
}

void ReflectionProbeAttach::OnFrame() {
    if (!isInitialized || isAllLoaded || !textures.TryGetAll()) return;
    isAllLoaded = true;
    for (std::size_t i = 0; i < loadProbeList.size(); ++i)
        if (loadProbeList[i]) loadProbeList[i]->cubeMap = textures.Get(i);
}

}    // namespace client
