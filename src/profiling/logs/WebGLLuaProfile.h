#pragma once

#include <array>
#include <string>

#include "profiling/PanelProfile.h"
#include "profiling/logs/SharedSummary.h"

namespace client {

/// Lets the scripts measure the cost of their functions, in one of three modes at a time, and uploads the result. A summary
/// is also merged into the summary of all devices.
class WebGLLuaProfile final : public PanelProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLLuaProfile;

    /// The scripts know these numbers.
    enum class LuaProfileType { CPU, Summary, Memory };

    /// One function in the summary.
    struct LuaRecordItem {
        std::string tag, name;
        std::array<int, 5> costs{};    // time and total time in ms, memory and total memory in KB, calls
        int reportTimes = 1;
    };

    /// Selects the mode that starts with the game.
    void SetIsAutoLuaProfile(bool isAutoLuaCpuProfile, bool isAutoLuaSummaryProfile, bool isAutoLuaMemProfile);
    /// Sets the functions of the scripts. A missing one returns an empty text or false. If a mode was started before the
    /// scripts run, they begin with it now.
    void SetLuaAction(const Callback<void(int type)>& startAction, const Callback<std::string()>& stopAction,
                      const Callback<std::string()>& getAction, const Callback<bool()>& checkProfileIsNeedComplete);

    void Update() override;
    void OnEnterGameScene() override;
    void GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) override;

    void OnClickCpuProfileBtn() { OnClickModeBtn(LuaProfileType::CPU); }
    void OnClickMemoryProfileBtn() { OnClickModeBtn(LuaProfileType::Memory); }
    void OnClickSummaryProfileBtn() { OnClickModeBtn(LuaProfileType::Summary); }

private:
    void CreateView() override;
    void OnClickModeBtn(LuaProfileType mode);
    void StopAndReport();
    void Report(const std::string& content, const ReportComplete& callBack);
    void AnalyzeReport(std::string& stringBuilder) const;

    Callback<void(int type)> startProfileLuaAction;
    Callback<std::string()> stopProfileLuaAction, getProfileInfoAction;
    Callback<bool()> checkProfileIsNeedComplete;
    bool isAutoLuaCpuProfile = false, isAutoLuaSummaryProfile = false, isAutoLuaMemProfile = false;

    std::array<Ref<Text>, 3> labels;    // by type

    bool isProfiling = false;
    LuaProfileType profileType = LuaProfileType::CPU;    // the running mode, or the last one
    float nextCheckAutoReportTime = 0;
    int fileCount = 0;       // uploaded CPU reports
    int summaryCount = 0;    // functions in the last report
    SharedSummary summary{"alldevice_lua", "ignoreFunction"};
};

}    // namespace client
