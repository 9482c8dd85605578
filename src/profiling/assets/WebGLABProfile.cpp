#include "profiling/assets/WebGLABProfile.h"

#include "core/schedule/SRPTime.h"
#include "engine/base/Clock.h"
#include "engine/base/Format.h"

namespace client {

void WebGLABProfile::OnCacheAssetBundle(const std::string& bundleName, int size) {
    if (!isOpen) return;
    ABItem& item = abDic[bundleName];
    if (item.loadTimes.loadCount == 0) item.size = size;
    item.loadTimes.Begin(SRPTime::GetFrameTime());
}

void WebGLABProfile::OnUseBundle(const std::string& bundleName) {
    if (!isOpen) return;
    if (ABItem* item = abDic.Find(bundleName)) ++item->useCount;
}

void WebGLABProfile::OnUnloadAssetBundle(const std::string& bundleName) {
    if (!isOpen) return;
    if (ABItem* item = abDic.Find(bundleName)) item->loadTimes.End(SRPTime::GetFrameTime());
}

std::string WebGLABProfile::MakeTable() {
    const auto now = static_cast<float>(Clock::Seconds());
    std::string table = "Name, LoadCount, UseCount, Mem(kb), ExistTime(s), Active\n";
    for (const auto& [name, item] : abDic)
        table += Format("{0}, {1}, {2}, {3:0.0}, {4:0.0}, {5}\n", InCell(name), item.loadTimes.loadCount, item.useCount,
                        ToKb(item.size), item.loadTimes.GetAverage(now), item.loadTimes.IsActive());
    return table;
}

}    // namespace client
