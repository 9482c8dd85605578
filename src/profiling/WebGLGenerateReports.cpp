#include "profiling/WebGLGenerateReports.h"

#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "core/schedule/SRPTime.h"
#include "engine/ui/controls/Button.h"
#include "profiling/ShowText.h"
#include "profiling/WebGLProfiles.h"

namespace client {
namespace {

constexpr int autoGenerateTimeInterval = 600;    // seconds
constexpr int autoGenerateMaxCount = 3;
constexpr int stepCount = static_cast<int>(WebGLProfileType::MaxCount);

}    // namespace

struct WebGLGenerateReports::Run {
    struct Moment {
        std::string timeStr{};
        float time = 0;
        int battery = 0, roleLevel = 0;
        /// The current moment. `battery` is the level that the device has just reported.
        static Moment Now(int battery) {
            return {LongTimeText(), SRPTime::GetFrameTime(), battery, WebGLGameEngineEvent::roleLevel};
        }
    };
    Ref<Text> buttonText, consoleText;
    Moment start, end;
    std::string reportSb;
    int generateIndex = 0;
    int awaitedStep = 0;    // 0: none
    bool isGenerating = false;
    int nextAutoGenerateTime = 0;    // in whole seconds; 0 if none is planned
    int autoGenerateCounts = 0;
    std::unique_ptr<Lifeline> lifeline = std::make_unique<Lifeline>();    // answers to an earlier run are ignored
};
WebGLGenerateReports::Run WebGLGenerateReports::run;

void WebGLGenerateReports::SetView(Button& generateBtn, Text& text) {
    run.buttonText = generateBtn.owner.GetComponentInChildren<Text>(true);
    run.consoleText = &text;
    generateBtn.onClick.AddListener(&OnClickGenerateReporstBtn);
    ShowText(run.buttonText, "生成分析报告");
}

void WebGLGenerateReports::OnEnterGameScene() {
    WebGLProfiles::GetSystemBatteryAsync(run.lifeline->Tie([](int battery) {
        run.start = Run::Moment::Now(battery);
        if (SystemInfos::s_isInsideNetWork && SystemInfos::s_isAssetBundle)
            run.nextAutoGenerateTime = static_cast<int>(run.start.time) + autoGenerateTimeInterval;
    }));
}

void WebGLGenerateReports::Update() {
    const float now = SRPTime::GetFrameTime();
    if (run.nextAutoGenerateTime <= 0 || now < static_cast<float>(run.nextAutoGenerateTime)) return;
    if (run.autoGenerateCounts >= autoGenerateMaxCount) return;
    ++run.autoGenerateCounts;
    run.nextAutoGenerateTime = static_cast<int>(now) + autoGenerateTimeInterval;
    OnClickGenerateReporstBtn();
}

void WebGLGenerateReports::OnClickGenerateReporstBtn() {
    if (std::exchange(run.isGenerating, true)) return;    // also set while the battery level is read, which may take a while
    WebGLProfiles::GetSystemBatteryAsync(run.lifeline->Tie([](int battery) {
        run.end = Run::Moment::Now(battery);
        ShowText(run.buttonText, "正在分析...");
        StartReport();
    }));
}

void WebGLGenerateReports::StartReport() {
    run.reportSb.clear();
    run.generateIndex = 0;
    GenerateBaseInfo();
    StepReport();
}

void WebGLGenerateReports::GenerateBaseInfo() {
    const Run::Moment &start = run.start, &end = run.end;
    const float minutes = (end.time - start.time) / 60;
    const int drop = start.battery - end.battery;
    run.reportSb += Format("游戏在线时长:{0}min, {1}-{2} , 等级:Lv.{3} - Lv.{4}\n", static_cast<int>(minutes), start.timeStr,
                           end.timeStr, start.roleLevel, end.roleLevel);
    run.reportSb += Format("功耗:{0}格电，{1:0.0}格电/分钟\n", drop, static_cast<float>(drop) / minutes);
}

void WebGLGenerateReports::StepReport() {
    const auto type = static_cast<WebGLProfileType>(stepCount - 1 - run.generateIndex);    // the last type first
    ++run.generateIndex;
    ShowText(run.consoleText, Format("正在分析: {0},{1}/{2}", WebGLProfiles::GetClassName(type), run.generateIndex, stepCount));
    run.awaitedStep = run.generateIndex;
    // Continues only once for each profile, even if a profile calls back and then throws.
    const ReportComplete onDone = run.lifeline->Tie([step = run.generateIndex](bool, const std::string&) {
        if (run.awaitedStep != step) return;
        run.awaitedStep = 0;
        run.generateIndex < stepCount ? StepReport() : StepReportComplete();
    });
    try {
        WebGLProfiles::GetProfile(type).GenerateReport(run.reportSb, onDone);
    } catch (const std::exception& exception) {
        Log::Exception("Profile report", exception);
        onDone(false, exception.what());
    }
}

void WebGLGenerateReports::StepReportComplete() {
    UploadReport("reports.txt", run.reportSb, "application/txt", run.lifeline->Tie([](bool, const std::string&) {
        ShowText(run.consoleText, "分析完成");
        run.isGenerating = false;
        ShowText(run.buttonText, "生成分析报告");
    }));
}

void WebGLGenerateReports::OnGameStop() { run = {}; }

}    // namespace client
