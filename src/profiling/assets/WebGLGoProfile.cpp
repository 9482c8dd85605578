#include "profiling/assets/WebGLGoProfile.h"

#include "engine/base/Format.h"
#include "engine/object/SceneObject.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/SRPEffect.h"

namespace client {

void WebGLGoProfile::OnCreateSceneObject(const std::string& bundleName, const std::string& assetName, SceneObject& instance,
                                         LoadPriority loadPriority) {
    if (!isOpen) return;
    GoItem& item = goItemDic[bundleName][assetName];
    if (++item.instantiateCount == 1) {
        const auto* effect = instance.GetComponent<SRPEffect>();
        item.particleCount = effect ? static_cast<int>(effect->cullingRendererList.size()) : 0;
        item.priority = loadPriority;
    }
    item.frame = SRPEngine::FrameCount;
}

std::string WebGLGoProfile::MakeTable() {
    std::string table = "Name, AssetBundle, InstantCount, Priority, ParticleCount, frame\n";
    for (const auto& [bundleName, templates] : goItemDic)
        for (const auto& [assetName, item] : templates)
            table += Format("{0}, {1}, {2}, {3}, {4}, {5}\n", InCell(assetName), InCell(bundleName), item.instantiateCount,
                            item.priority, item.particleCount, item.frame);
    return table;
}

}    // namespace client
