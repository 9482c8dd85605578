#include <set>

#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/logs/WebGLErrorLogProfile.h"
#include "profiling/logs/WebGLLuaProfile.h"
#include "profiling/timing/WebGLPowerProfile.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"

namespace client {
namespace {

using testing::AllOf;
using testing::HasSubstr;

/// Runs the sample's developer tools in a game with a few expensive functions that they should find.
class ScriptCostTest : public GameFixture {
protected:
    void Play() {
        AllowException("planted");
        const std::string sample = *ReadFile(Path(SOURCE_DIR) / "sample/scripts/login/lib/startup.lua");
        const std::string tools = sample.substr(sample.find("function ExecuteGm"));
        Start(R"(require "errors"
                 local reload, profiler = require "reload", require "profiler"
                 local planted = require "planted"
                 StartRoutine(function()
                     while true do
                         planted.Live()
                         WaitFrames()
                     end
                 end) )" +
                  tools,
              {{"useProfile", true}, {"reportUrl", ServerUrl() + "/profile/report"}}, {{"scripts/login/planted.lua", R"(
                  local planted, lives = {}, nil
                  function planted.Waste()
                      local list = {}
                      for i = 1, 500 do list[i] = ("x"):rep(1000) .. lives * 1000 + i end
                  end
                  function planted.Slow()
                      local sum = 0
                      for i = 1, 1500000 do sum = sum + i % 7 end
                  end
                  function planted.Live()
                      lives = (lives or 0) + 1
                      planted.Slow()
                      planted.Waste()
                  end
                  function planted.Fail() error "planted, twice" end
                  function planted.Say() return "old " .. (lives > 0 and "life" or "") end
                  return planted)"}});
        ASSERT_TRUE(RunUntil(&GameRoot::HasStarted));
    }
    static void Do(const std::string& code) { GameRoot::Instance()->ExecuteGm(code); }

    /// Waits for an upload of that name and returns its content. The server then also offers it for download, to other devices.
    std::string WaitForUpload(const std::string& fileName) {
        std::string content;
        EXPECT_TRUE(RunUntil([&] {
            for (const std::string& request : TakeRequests()) {
                const std::size_t name = request.find("filename=\"");
                if (!StartsWithReport(request) || name == std::string::npos) continue;
                const std::size_t begin = request.find("\r\n\r\n", name) + 4, end = request.rfind("\r\n--", request.size() - 4);
                const std::string file = request.substr(name + 10, request.find('"', name + 10) - name - 10);
                uploads[file] = request.substr(begin, end - begin);
                arrived.insert(file);
            }
            std::map<std::string, std::string> shared;
            for (const auto& [file, text] : uploads) shared["/json/" + file] = text;
            SetAnswers(shared);
            return arrived.contains(fileName);
        })) << fileName;
        if (const auto upload = uploads.find(fileName); upload != uploads.end()) content = upload->second;
        return content;
    }
    static bool StartsWithReport(const std::string& request) { return request.starts_with("/profile/report"); }
    static std::string Line(const std::string& text, std::size_t index) {
        const std::vector<std::string> lines = Split(text, '\n');
        return index < lines.size() ? lines[index] : "";
    }

    std::map<std::string, std::string> uploads;    // by file name
    std::set<std::string> arrived;                 // a test may clear it to wait for newer files of the same names
};

TEST_F(ScriptCostTest, TheSummaryListsTheMostExpensiveFunctionsFirst) {
    Play();
    auto& profile = WebGLProfiles::GetProfile<WebGLLuaProfile>();
    RunFrames(40);
    profile.OnClickCpuProfileBtn();    // also ends the summary, which has run since the start
    const std::string summary = WaitForUpload("sample_luasummary.csv");
    EXPECT_THAT(summary, AllOf(HasSubstr("\nplanted,Slow,"), HasSubstr("\nplanted,Waste,")));
    // Real time is measured, so on a busy machine either function can be the slower one. Only check that they are sorted.
    const auto timeOf = [&](const char* row) { return std::stoi(Split(summary.substr(summary.find(row) + 1), ',').at(3)); };
    EXPECT_EQ(summary.find("\nplanted,Slow,") < summary.find("\nplanted,Waste,"),
              timeOf("\nplanted,Slow,") > timeOf("\nplanted,Waste,"))
        << summary;
    RunFrames(10);
    profile.OnClickMemoryProfileBtn();
    const std::string cpu = WaitForUpload("sample_luacpu0.json");
    const Json times = ParseJson(cpu), &functions = times["functions"];
    const auto slow = std::ranges::find(functions, "planted.Slow", [](const Json& each) { return each["name"]; });
    ASSERT_NE(slow, functions.end()) << cpu;
    EXPECT_NEAR((*slow)["calls"].get<int>(), 11, 1);
    EXPECT_GT((*slow)["ownMs"], 10);
    EXPECT_TRUE(std::ranges::is_sorted(functions, std::greater(), [](const Json& each) { return each["ownMs"].get<double>(); }));
    EXPECT_GE(times["traceEvents"].size(), 20u) << "the slow function and its caller";
    RunFrames(10);
    profile.OnClickMemoryProfileBtn();
    const std::string memory = WaitForUpload("sample_luamem.csv");
    const std::vector<std::string> columns = Split(Line(memory, 1), ',');
    ASSERT_EQ(columns.size(), 7u) << memory;
    EXPECT_EQ(columns[0] + "." + columns[1], "planted.Waste");
    EXPECT_NEAR(std::stoi(columns[6]), 11, 1);
    EXPECT_NEAR(std::stoi(columns[5]) / std::stoi(columns[6]), 510, 20) << "KB";
}

TEST_F(ScriptCostTest, TwoClientsAddUpInTheSharedSummaries) {
    Play();
    for (int client = 1; client <= 2; ++client) {
        Do("StartRoutine(require('planted').Fail) return 'on'");
        RunFrames(20);
        WebGLProfiles::GetProfile<WebGLErrorLogProfile>().Stop({});
        WebGLProfiles::GetProfile<WebGLLuaProfile>().OnClickSummaryProfileBtn();
        arrived.clear();
        for (const char* file : {"errorlog_ignore", "errorlog_summary", "lua_ignore", "lua_summary"})    // they come in any order
            WaitForUpload(Format("alldevice_{0}_kp62_cn_dev.csv", file));
        const std::string times = "," + std::to_string(client) + "\n";
        EXPECT_THAT(uploads["sample_errorlog.txt"], HasSubstr("[Lua报错] planted.lua:"));
        EXPECT_THAT(uploads["alldevice_errorlog_summary_kp62_cn_dev.csv"],
                    testing::ContainsRegex("Lua报错. planted.lua:[0-9]+: planted， twice,[^\n]*" + times));
        EXPECT_THAT(uploads["alldevice_lua_summary_kp62_cn_dev.csv"], testing::ContainsRegex("planted,Slow,[0-9,]*" + times));
        const Ref<GameRoot> root = GameRoot::Instance();
        root->Restart();
        ASSERT_TRUE(RunUntil([&] { return !root && GameRoot::HasStarted(); }));
    }
}

TEST_F(ScriptCostTest, ThePowerProfileHoldsTheCollectorBack) {
    Play();
    auto& power = WebGLProfiles::GetProfile<WebGLPowerProfile>();
    const auto memory = [] { return GameRoot::Instance()->GetLuaMemoryInfo().x; };    // in KB; grows by 500 KB each frame
    RunFrames(20);
    const float before = memory();
    power.OnClickLuaGCBtn();
    RunFrames(40);
    EXPECT_GT(memory(), before + 15000);
    power.OnClickLuaGCBtn();
    EXPECT_TRUE(RunUntil([&] { return memory() < before + 5000; }));
}

TEST_F(ScriptCostTest, AChangedScriptTakesPartAtOnceOrAfterARestart) {
    Play();
    const Path file = Path(DeviceFacts::Get().packagePath) / "Game/Lua/login/planted.lua";
    std::filesystem::create_directories(file.parent_path());
    Do("local planted = require 'planted' function planted.OnLife() return 'heard' end return planted.Say()");
    EXPECT_EQ(log.Last(), "old life");
    const auto write = [&](const std::string& word) {
        WriteFile(file,
                  "local planted, lives = {}, nil function planted.Live() lives = (lives or 0) + 1 end "
                  "function planted.OnLife() end function planted.Say() return '" +
                      word + " ' .. (lives and lives > 0 and 'life' or '') end return planted");
    };
    write("new");
    Do("ExecuteHotUpdate('login.planted') return require('planted').Say()");
    EXPECT_EQ(log.Last(), "new life") << "the new code has the old data";
    Do("return require('planted').OnLife()");
    EXPECT_EQ(log.Last(), "heard") << "others keep listening";
    write("newest");
    const Ref<GameRoot> root = GameRoot::Instance();
    Do("ExecuteQuickRestart('login.planted|')");
    ASSERT_TRUE(RunUntil([&] { return !root && GameRoot::HasStarted(); }));
    Do("return require('planted').Say()");
    EXPECT_EQ(log.Last(), "newest life");
}

}    // namespace
}    // namespace client
