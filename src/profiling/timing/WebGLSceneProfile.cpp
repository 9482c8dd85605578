#include "profiling/timing/WebGLSceneProfile.h"

#include <algorithm>

#include "core/schedule/SRPTime.h"
#include "engine/base/Clock.h"
#include "engine/base/Format.h"

namespace client {

void WebGLSceneProfile::OnLoadSceneBegin(const std::string& sceneName) {
    // While the profile is stopped, it does not notice a change of the scene. The length of that visit is unknown.
    if (!isOpen) return ForgetVisit();
    TryRecordScene();
    ForgetVisit();
    sceneItem = {sceneName};
}

void WebGLSceneProfile::OnLoadSceneEnd(const std::string& /*sceneName*/) {
    if (!isOpen || !sceneItem) return;
    sceneItem->isLoading = false;
    sceneItem->enterTime = SRPTime::GetFrameTime();
}

void WebGLSceneProfile::Update() {
    if (IsPlaying()) frames.Add(Clock::MeasuredFrameTime());
}

void WebGLSceneProfile::RecordGLRenderInfo(int dc, int triangle) {
    if (IsPlaying()) glRenderInfoList.push_back({dc, triangle});
}

void WebGLSceneProfile::TryRecordScene() {
    if (!IsPlaying()) return;    // a scene that was not loaded was not played
    RecordItem& record = recordDic[sceneItem->name];
    ++record.enterCount;
    record.playTotalTime += SRPTime::GetFrameTime() - sceneItem->enterTime;
    record.avgFps = std::max(record.avgFps, frames.GetAverageFps());
    record.lowFps = std::max(record.lowFps, frames.GetLowFps(0.01f));
    const auto keepHigher = [&](int GLRenderInfoItem::*figure, int& average, int& most) {
        std::int64_t sum = 0, count = 0;
        for (const GLRenderInfoItem& item : glRenderInfoList)
            if (item.*figure >= 1) {
                sum += item.*figure;
                ++count;
                most = std::max(most, item.*figure);
            }
        if (count > 0) average = std::max(average, static_cast<int>(sum / count));
    };
    keepHigher(&GLRenderInfoItem::dc, record.avgDC, record.maxDC);
    keepHigher(&GLRenderInfoItem::triangle, record.avgTriangle, record.maxTriangle);
}

void WebGLSceneProfile::ForgetVisit() {
    sceneItem.reset();
    frames.Clear();
    glRenderInfoList.clear();
}

std::string WebGLSceneProfile::MakeTable() {
    std::string text = "name, enterCount, totalTime(s), fps, 1%low, avgDC, maxDC, avgTriangle(k), maxTriangle(k)\n";
    for (const auto& [name, record] : recordDic)
        text += Format("{0},{1},{2},{3:0.0},{4:0.0},{5},{6},{7},{8}\n", InCell(name), record.enterCount,
                       static_cast<int>(record.playTotalTime), record.avgFps, record.lowFps, record.avgDC, record.maxDC,
                       record.avgTriangle / 1000, record.maxTriangle / 1000);
    return text;
}

}    // namespace client
