#include "profiling/timing/WebGLUIProfile.h"

#include <algorithm>

#include "core/schedule/SRPTime.h"
#include "engine/base/Format.h"

namespace client {

void WebGLUIProfile::AddEventName(const std::string& eventName) {
    constexpr std::string_view open = "OpenView ", close = "CloseView ";
    if (eventName.starts_with(open)) OnOpenView(eventName.substr(open.size()));
    if (eventName.starts_with(close)) OnCloseView(eventName.substr(close.size()));
}

std::vector<WebGLUIProfile::UIItem>::iterator WebGLUIProfile::FindOpen(const std::string& viewName) {
    return std::find_if(openViewList.begin(), openViewList.end(), [&](const UIItem& item) { return item.name == viewName; });
}

void WebGLUIProfile::OnOpenView(const std::string& viewName) {
    if (FindOpen(viewName) == openViewList.end()) openViewList.push_back({viewName, SRPTime::GetFrameTime()});
}

void WebGLUIProfile::OnCloseView(const std::string& viewName) {
    const auto item = FindOpen(viewName);
    if (item == openViewList.end()) return;
    RecordItem& record = recordDic[viewName];
    ++record.openCount;
    record.totalTime += SRPTime::GetFrameTime() - item->openTime;
    record.dc = std::max(record.dc, item->dc);
    openViewList.erase(item);
}

void WebGLUIProfile::RecordGLRenderInfo(int dc) {
    if (isOpen && !openViewList.empty()) openViewList.back().dc = std::max(openViewList.back().dc, dc);
}

std::string WebGLUIProfile::MakeTable() {
    std::string text = "name, openCount, totalTime(s), dc\n";
    for (const auto& [name, record] : recordDic)
        text += Format("{0},{1},{2},{3}\n", InCell(name), record.openCount, static_cast<int>(record.totalTime), record.dc);
    return text;
}

}    // namespace client
