#pragma once

#include <array>
#include <string>

#include "profiling/PanelProfile.h"
#include "profiling/logs/SharedSummary.h"

namespace client {

/// Lets the scripts measure what their functions cost, in one of three ways at a time, and sends what they answer. The
/// summary also goes into that of all devices.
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

    /// What begins when the game does.
    void SetIsAutoLuaProfile(bool isAutoLuaCpuProfile, bool isAutoLuaSummaryProfile, bool isAutoLuaMemProfile);
    /// The scripts' side. A function that they lack gives an empty text, or false. Whoever has pressed a button before they
    /// run gets what he asked for now.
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
    LuaProfileType profileType = LuaProfileType::CPU;    // of what runs, or ran last
    float nextCheckAutoReportTime = 0;
    int fileCount = 0;       // of the CPU
    int summaryCount = 0;    // functions in the last report
    SharedSummary summary{"alldevice_lua", "ignoreFunction"};
};

}    // namespace client
