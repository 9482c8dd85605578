#pragma once

#include <array>
#include <string>
#include <vector>

#include "profiling/EventMarks.h"
#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Records the statistics that a host page sends about its graphics, about once a second. Passes the values for scenes and
/// the UI on to their profiles.
class WebGLGLRenderInfoProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLGLRenderInfoProfile;

    /// Sets the functions of the host page that start and stop its statistics.
    void SetProfileGLRenderInfoAction(const Callback<void()>& openProfileAction, const Callback<void()>& stopProfileAction);
    /// 17 numbers separated by "|": the bytes of new and of changed buffers, then the draw calls, triangles and commands
    /// since the last message. These come first for all shaders, then for scenes, roles, effects and the UI.
    void RecordInfo(const std::string& inforStr);

    void Start() override;
    void Stop(const ReportComplete& callback) override;
    void AddEventName(const std::string& eventName) override;
    void GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) override;

private:
    enum GLShaderType { All, Scene, Role, Effect, UI, ShaderTypeCount };
    enum Figure { DrawCalls, Triangles, Commands, FigureCount };
    template <class T>
    using Figures = std::array<std::array<T, ShaderTypeCount>, FigureCount>;

    struct RenderInfo {
        std::int64_t glBufferDataSize, glBufferSubDataSize;
        Figures<int> figures;    // per frame
        int time;                // the second in which the message arrived
    };
    struct GenerateData {
        std::int64_t avgBD = 0, avgSBD = 0;    // MB
        Figures<std::int64_t> averages{};      // triangles in thousands
    };

    void UploadGraph(int index, const ReportComplete& callback);
    std::string WriteBufferGraph();
    std::string WriteGraph(int figure);
    /// The average over all messages. There must be at least one.
    std::int64_t FindAverage(std::int64_t total) const { return total / static_cast<std::int64_t>(renderInfoList.size()); }
    void AnalyzeReport(std::string& stringBuilder) const;

    Callback<void()> openProfileAction, stopProfileAction;
    int lastFrameCount = 0;    // at the last message; 0 before the first one
    EventMarks events;
    std::vector<RenderInfo> renderInfoList;
    std::int64_t totalGLBufferDataSize = 0, totalGLBufferSubDataSize = 0;
    Figures<std::int64_t> totals{};
    GenerateData generateData;
};

}    // namespace client
