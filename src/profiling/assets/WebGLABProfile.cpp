#include "profiling/assets/WebGLABProfile.h"

#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "render/kernel/SRPTime.h"

namespace client {

void WebGLABProfile::OnCacheAssetBundle(const std::string& bundleName, int size) {
    if (!isOpen) return;
    ABItem& item = abDic[bundleName];
    if (item.stays.loadCount == 0) item.size = size;
    item.stays.Begin(SRPTime::GetFrameTime());
}

void WebGLABProfile::OnUseBundle(const std::string& bundleName) {
    if (!isOpen) return;
    if (ABItem* item = abDic.Find(bundleName)) ++item->useCount;
}

void WebGLABProfile::OnUnloadAssetBundle(const std::string& bundleName) {
    if (!isOpen) return;
    if (ABItem* item = abDic.Find(bundleName)) item->stays.End(SRPTime::GetFrameTime());
}

std::string WebGLABProfile::MakeTable() {
    const auto now = static_cast<float>(Clock::Seconds());
    std::string table = "Name, LoadCount, UseCount, Mem(kb), ExistTime(s), Active\n";
    for (const auto& [name, item] : abDic)
        table += Format("{0}, {1}, {2}, {3:0.0}, {4:0.0}, {5}\n", InCell(name), item.stays.loadCount, item.useCount,
                        ToKb(item.size), item.stays.GetAverage(now), item.stays.IsActive());
    return table;
}

}    // namespace client
