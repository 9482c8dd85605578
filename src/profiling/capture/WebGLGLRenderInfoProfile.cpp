#include "profiling/capture/WebGLGLRenderInfoProfile.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/ParseNumber.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/timing/WebGLSceneProfile.h"
#include "profiling/timing/WebGLUIProfile.h"

namespace client {
namespace {

constexpr std::int64_t megabyte = 1 << 20;

// By figure.
struct Graph {
    const char *kind, *header, *summary;
    int unit;
};
constexpr Graph graphs[] = {
    {"dc_graph.csv", "all,scene,role,effect,ui,Event\n", "Show{{avgDC all:{0} scene:{1} role:{2} effect:{3} ui:{4}}}", 1},
    {"triangle_graph.csv", "all(k),scene(k),role(k),effect(k),ui(k),Event\n",
     "Show{{avgTriangle all:{0}k scene:{1}k role:{2}k effect:{3}k ui:{4}k}}", 1000},
    {"glcmd_graph.csv", "all,scene,role,effect,ui,Event\n", "Show{{avgGLCmd all:{0} scene:{1} role:{2} effect:{3} ui:{4}}}", 1}};

template <class T>
std::string FormatFive(std::string_view text, const std::array<T, 5>& values) {
    return Format(text, values[0], values[1], values[2], values[3], values[4]);
}

}    // namespace

void WebGLGLRenderInfoProfile::SetProfileGLRenderInfoAction(const Callback<void()>& newOpenProfileAction,
                                                            const Callback<void()>& newStopProfileAction) {
    openProfileAction = newOpenProfileAction;
    stopProfileAction = newStopProfileAction;
    if (isOpen) openProfileAction();
}

void WebGLGLRenderInfoProfile::Start() {
    isOpen = true;
    lastFrameCount = 0;
    openProfileAction();
}

void WebGLGLRenderInfoProfile::Stop(const ReportComplete& callback) {
    isOpen = false;
    stopProfileAction();
    UploadGraph(0, callback);
}

void WebGLGLRenderInfoProfile::AddEventName(const std::string& eventName) {
    if (isOpen) events.Add(eventName);
}

void WebGLGLRenderInfoProfile::RecordInfo(const std::string& inforStr) {
    if (!isOpen) return;
    const int frames = SRPTime::GetFrameCount() - lastFrameCount;
    if (frames <= 0) return;
    const bool isFirst = lastFrameCount == 0;    // it is unknown how many frames the first message covers
    lastFrameCount = SRPTime::GetFrameCount();
    if (isFirst) return;

    std::array<int, 2 + int{FigureCount} * ShaderTypeCount> numbers;
    std::string_view rest = inforStr;
    for (int& number : numbers) {
        const std::string_view field = rest.substr(0, rest.find('|'));
        const std::optional<int> value = ParseNumber<int>(field);
        if (!value)
            return Log::Error("[WebGLGLRenderInfoProfile] The page's message has no number in field {0}",
                              &number - numbers.data());
        number = *value;
        rest.remove_prefix(std::min(field.size() + 1, rest.size()));
    }

    RenderInfo info = {numbers[0], numbers[1], {}, EventMarks::ThisSecond()};
    totalGLBufferDataSize += info.glBufferDataSize;
    totalGLBufferSubDataSize += info.glBufferSubDataSize;
    for (int shaders = 0; shaders < ShaderTypeCount; ++shaders)
        for (int figure = 0; figure < FigureCount; ++figure) {
            info.figures[figure][shaders] = numbers[2 + shaders * FigureCount + figure] / frames;
            totals[figure][shaders] += info.figures[figure][shaders];
        }
    renderInfoList.push_back(info);
    WebGLProfiles::GetProfile<WebGLSceneProfile>().RecordGLRenderInfo(info.figures[DrawCalls][Scene],
                                                                      info.figures[Triangles][Scene]);
    WebGLProfiles::GetProfile<WebGLUIProfile>().RecordGLRenderInfo(info.figures[DrawCalls][UI]);
}

/// Uploads one file after the other, even if one fails. The callback gets the answer to the last one.
void WebGLGLRenderInfoProfile::UploadGraph(int index, const ReportComplete& callback) {
    const std::string kind = index == 0 ? "glrenderinfo_graph.csv" : graphs[index - 1].kind;
    const std::string text = index == 0 ? WriteBufferGraph() : WriteGraph(index - 1);
    if (index == FigureCount) return UploadReport(kind, text, "application/txt", callback);
    UploadReport(kind, text, "application/txt",
                 lifeline.Tie([this, index, callback](bool, const std::string&) { UploadGraph(index + 1, callback); }));
}

std::string WebGLGLRenderInfoProfile::WriteBufferGraph() {
    std::string text = "glBufferDataSize(m),glBufferSubDataSize(m),dc,triangle(k),Event\n";
    for (const RenderInfo& info : renderInfoList) {
        text += Format("{0},{1},{2},{3},", info.glBufferDataSize / megabyte, info.glBufferSubDataSize / megabyte,
                       info.figures[DrawCalls][All], info.figures[Triangles][All] / 1000);
        events.AppendTo(text, info.time);
        if (&info == &renderInfoList.front()) {
            generateData.avgBD = FindAverage(totalGLBufferDataSize) / megabyte;
            generateData.avgSBD = FindAverage(totalGLBufferSubDataSize) / megabyte;
            text += Format("Show{{avgBD:{0}m avgSBD:{1}m avgDC:{2} avgTri:{3}k glCmd:{4}}}", generateData.avgBD,
                           generateData.avgSBD, FindAverage(totals[DrawCalls][All]), FindAverage(totals[Triangles][All]) / 1000,
                           FindAverage(totals[Commands][All]));
        }
        text += '\n';
    }
    return text;
}

std::string WebGLGLRenderInfoProfile::WriteGraph(int figure) {
    const Graph& graph = graphs[figure];
    std::string text = graph.header;
    for (const RenderInfo& info : renderInfoList) {
        std::array<int, ShaderTypeCount> values = info.figures[figure];
        for (int& value : values) value /= graph.unit;
        text += FormatFive("{0},{1},{2},{3},{4},", values);
        events.AppendTo(text, info.time);
        if (&info == &renderInfoList.front()) {
            auto& averages = generateData.averages[figure];
            for (int shaders = 0; shaders < ShaderTypeCount; ++shaders)
                averages[shaders] = FindAverage(totals[figure][shaders]) / graph.unit;
            text += FormatFive(graph.summary, averages);
        }
        text += '\n';
    }
    return text;
}

void WebGLGLRenderInfoProfile::GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) {
    UploadGraph(0, lifeline.Tie([this, &stringBuilder, callBack](bool isSucc, const std::string& info) {
        AnalyzeReport(stringBuilder);
        callBack(isSucc, info);
    }));
}

void WebGLGLRenderInfoProfile::AnalyzeReport(std::string& stringBuilder) const {
    const auto& averages = generateData.averages;
    stringBuilder += Format("\n【GLRenderInfo】\n平均每秒显存分配: {0}M,  平均每秒显存数据更新: {1}M\n", generateData.avgBD,
                            generateData.avgSBD);
    stringBuilder += FormatFive("平均DC:{0}, 场景:{1}, 角色:{2}, 特效:{3}, UI:{4}\n", averages[DrawCalls]);
    stringBuilder += FormatFive("平均面数:{0}k, 场景:{1}k, 角色:{2}k, 特效:{3}k, UI:{4}k\n", averages[Triangles]);
    stringBuilder += FormatFive("平均GLCmd:{0}, 场景:{1}, 角色:{2}, 特效:{3}, UI:{4}\n", averages[Commands]);
}

}    // namespace client
