#include "profiling/ProfileWindow.h"

#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Text.h"
#include "engine/lua/State.h"
#include "profiling/ReportHost.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/logs/WebGLSocketProfile.h"
#include "render/kernel/SRPEngine.h"
#include "support/CapturedLog.h"
#include "ui/TemplateFixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// A profile that the test controls. It notes its calls.
struct Puppet final : WebGLBaseProfile {
    Puppet(std::string name, std::string& notes) : name(std::move(name)), notes(notes) {}
    void Start() override { notes += name + " starts, "; }
    void Stop(const ReportComplete& callback) override {
        notes += name + " stops, ";
        if (isBroken) throw std::runtime_error("broken");
        complete = callback;
    }
    void GenerateReport(std::string& text, const ReportComplete& callback) override {
        text += name + "\n";
        if (isBroken) throw std::runtime_error("broken");
        if (isQuick)
            callback(false, "");
        else
            complete = callback;
    }
    std::string name;
    std::string& notes;
    ReportComplete complete;
    bool isBroken = false, isQuick = false;
};

class ProfileWindowTest : public TemplateFixture {
protected:
    ProfileWindowTest() {
        SRPEngine::isAutoUpdate = false;
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        SRPEngine::ExecuteUpdate();
        Open();
    }
    ~ProfileWindowTest() override {
        window.reset();
        WebGLProfiles::SetSystemBatteryAsyncAction({});
        SystemInfos::s_isInsideNetWork = false;
        SRPEngine::DisposeEngine();
    }

    void Open() {
        const std::string button =
            R"({"name": "{0}", "components": [{"type": "Button"}], "children": [{"components": [{"type": "Text"}]}]})";
        view = &Show(R"({"active": false, "children": [
            {"name": "BackGround", "children": [
                {"name": "ConsoleTxt", "components": [{"type": "Text"}]},
                {"name": "Panel", "children": [)" +
                     Replace(button, "{0}", "CommonBtn1") + "," + Replace(button, "{0}", "CommonBtn2") + "," +
                     Replace(button, "{0}", "GenerateReportsBtn") + R"(]}]},
            {"name": "Toggle", "components": [{"type": "Toggle"}]}]})");
        window = std::make_unique<ProfileWindow>();
        window->Initialize(view);
        window->Open();
        WebGLProfiles::SetSystemBatteryAsyncAction([this](const Callback<void(int)>& callback) { callback(battery); });
    }
    Puppet& Put(WebGLProfileType type, const std::string& name) {
        auto puppet = std::make_unique<Puppet>(name, notes);
        Puppet& result = *puppet;
        WebGLProfiles::profileList[static_cast<std::size_t>(type)] = std::move(puppet);
        return result;
    }
    void PutAll() {
        for (int type = 0; type < static_cast<int>(WebGLProfileType::MaxCount); ++type)
            Put(static_cast<WebGLProfileType>(type), std::to_string(type)).isQuick = true;
    }
    void Click(const std::string& name) { view->Find("BackGround/Panel/" + name)->GetComponent<Button>()->onClick.Invoke(); }
    std::string LabelOf(const std::string& name) const {
        return view->Find("BackGround/Panel/" + name)->GetComponentInChildren<Text>(true)->GetText();
    }
    std::string Console() const { return view->Find("BackGround/ConsoleTxt")->GetComponent<Text>()->GetText(); }
    void RunSeconds(double seconds) {
        Clock::Advance(seconds);
        SRPEngine::ExecuteUpdate();
        window->Update();
    }
    int CountReports() const {
        return static_cast<int>(std::ranges::count(host.uploads, "title_reports.txt", &ReportHost::Upload::fileName));
    }

    CapturedLog log;
    ReportHost host;
    Ref<SceneObject> view;
    std::unique_ptr<ProfileWindow> window;
    std::string notes;
    int battery = 9;
};

TEST_F(ProfileWindowTest, AButtonStartsAndStopsAProfileAndShowsTheResult) {
    Puppet& ui = Put(WebGLProfileType::WebGLUIProfile, "ui");
    EXPECT_EQ(LabelOf("UI"), "开始UI");
    Click("UI");
    EXPECT_EQ(LabelOf("UI"), "结束UI");
    Click("UI");
    EXPECT_EQ(LabelOf("UI"), "上传中");
    EXPECT_EQ(Console(), "正在上传，请稍候...");
    Click("UI");
    EXPECT_EQ(notes, "ui starts, ui stops, ") << "it is busy";
    ui.complete(false, "no way");
    EXPECT_EQ(Console(), "UI上传失败，原因：no way");
    EXPECT_EQ(LabelOf("UI"), "开始UI");

    // A profile that fails leaves no button waiting.
    ui.isBroken = true;
    Click("UI");
    Click("UI");
    EXPECT_EQ(Console(), "UI上传失败，原因：broken");
    ui.isBroken = false;
    Click("UI");
    Click("UI");
    ui.complete(true, "thanks");
    EXPECT_EQ(Console(), "UI上传成功");
}

TEST_F(ProfileWindowTest, SixteenProfilesStartWithTheGameAndTheScriptsMayLackFunctions) {
    lua::ScriptReader reader;
    lua::State scripts(reader);
    window->StartGame(&scripts);
    std::string collecting;
    for (const SceneObject* button : view->Find("BackGround/Panel")->GetChildren())
        if (button->IsActiveSelf() && LabelOf(button->name).starts_with("结束")) collecting += button->name + " ";
    EXPECT_EQ(collecting,
              "ErrorLog FpsProfile GLRenderInfo MemProfile Download Load AssetBundle Asset SceneObject Login ParticleSystem Skin "
              "Effect Scene UI Socket ");
    EXPECT_EQ(LabelOf("LuaProfile"), "打开LuaProfile");
    EXPECT_EQ(std::ranges::count_if(WebGLProfiles::profileList, [](const auto& profile) { return profile->IsOpen(); }), 16);
    window->OnGameStop();
}

TEST_F(ProfileWindowTest, AViewWithoutItsPartsLeavesTheHubClosed) {
    window->OnGameStop();
    ProfileWindow other;
    other.Open();
    other.Initialize(&Show("{}"));
    other.Open();
    EXPECT_FALSE(WebGLProfiles::isOpen);
    EXPECT_EQ(log.Last(), "The profile window has no BackGround");
}

TEST_F(ProfileWindowTest, ALateAnswerDoesNotReachTheNextWindow) {
    Puppet& ui = Put(WebGLProfileType::WebGLUIProfile, "ui");
    Click("UI");
    Click("UI");
    const ReportComplete late = ui.complete;
    PutAll();
    Click("GenerateReportsBtn");
    window->OnGameStop();
    window.reset();
    Destroy(view.Get());
    Open();
    late(true, "thanks");
    host.Answer();
    EXPECT_EQ(Console(), "");
    EXPECT_EQ(LabelOf("GenerateReportsBtn"), "生成分析报告");
    PutAll();
    Click("GenerateReportsBtn");
    EXPECT_EQ(CountReports(), 2) << "the new window works";
}

TEST_F(ProfileWindowTest, TheCombinedReportAsksAllProfilesAndWaitsForEach) {
    WebGLGameEngineEvent::roleLevel = 3;
    WebGLProfiles::OnEnterGameScene();
    PutAll();
    Put(WebGLProfileType::WebGLShaderProfiles, "broken").isBroken = true;
    Puppet& slow = Put(WebGLProfileType::WebGLFpsProfile, "slow");
    RunSeconds(150);
    battery = 4;
    WebGLGameEngineEvent::roleLevel = 5;
    Click("GenerateReportsBtn");
    EXPECT_EQ(LabelOf("GenerateReportsBtn"), "正在分析...");
    EXPECT_EQ(Console(), "正在分析: SrpEngine.WebGL.WebGLFpsProfile,21/22");
    Click("GenerateReportsBtn");
    const ReportComplete complete = slow.complete;
    complete(true, "");
    complete(true, "");    // the second call has no effect
    ASSERT_EQ(CountReports(), 1);
    const std::string text = host["title_reports.txt"];
    EXPECT_THAT(text, testing::MatchesRegex("游戏在线时长:2min, ..:..:..-..:..:.. , 等级:Lv.3 - Lv.5\n功耗:5格电，2.0格电/分钟\n"
                                            "broken\n20\n19\n(.|\n)*\n2\nslow\n0\n"));
    host.Answer(false);
    EXPECT_EQ(Console(), "分析完成");
    EXPECT_EQ(LabelOf("GenerateReportsBtn"), "生成分析报告");
    WebGLGameEngineEvent::roleLevel = -1;
}

TEST_F(ProfileWindowTest, InTheInternalNetworkThreeReportsAreAutomatic) {
    const bool wasAssetBundle = std::exchange(SystemInfos::s_isAssetBundle, true);
    PutAll();
    RunSeconds(700);
    EXPECT_EQ(CountReports(), 0);
    SystemInfos::s_isInsideNetWork = true;
    WebGLProfiles::OnEnterGameScene();
    std::string counts;
    for (int minutes = 0; minutes < 50; minutes += 5) {
        RunSeconds(300);
        host.Answer();
        counts += std::to_string(CountReports());
    }
    EXPECT_EQ(counts, "0112233333");
    SystemInfos::s_isAssetBundle = wasAssetBundle;
}

TEST_F(ProfileWindowTest, TheSocketProfileCountsMessagesAndListsConnections) {
    auto& profile = WebGLProfiles::GetProfile<WebGLSocketProfile>();
    profile.Start();
    WebGLSocketProfile::OnReqConnect("ws://a:1");
    for (const int size : {100, 300, 200}) WebGLSocketProfile::OnSendMsg(7, size);
    WebGLSocketProfile::OnSocketConnect("ws://a:1");
    WebGLSocketProfile::OnReceiveMsg(8, 1024);
    WebGLSocketProfile::OnSendMsg(8, 2048);
    WebGLSocketProfile::OnReqCloseSocket("ws://a:1", "one");
    WebGLSocketProfile::OnReqCloseSocket("ws://a:1", "two,\nlines");
    std::string answer;
    profile.Stop([&](bool isSucc, const std::string& info) { answer = (isSucc ? "ok " : "failed ") + info; });
    EXPECT_FALSE(WebGLSocketProfile::isOpen);
    EXPECT_EQ(host.uploads.size(), 1u) << "one after the other";
    host.AnswerOne(false, "refused");
    host.AnswerOne();
    EXPECT_EQ(answer, "ok thanks");
    EXPECT_EQ(host["title_socketMsg.csv"],
              "MsgCode, Type, Count, Size(kb), TotalSize(kb)\n"
              "65000, Send, 1, 0.00, 0.00\n"
              "7, Send, 3, 0.29, 0.59\n"
              "65001, R, 1, 0.00, 0.00\n"
              "8, R, 2, 2.00, 3.00\n"
              "65002, Send, 2, 0.00, 0.00\n");
    const std::string time = Format("{0:R}", SRPTime::GetFrameTime());
    EXPECT_EQ(host["title_socket.csv"],
              "Index, Type, Code, Time(s), Size(Kb)\n"
              "0, 请求连接Socket: ws://a:1, 65000, " +
                  time +
                  ", 0.0\n"
                  "1, 连接Socket成功: ws://a:1, 65001, " +
                  time +
                  ", 0.0\n"
                  "2, 主动断开Socket: ws://a:1 one, 65002, " +
                  time +
                  ", 0.0\n"
                  "3, 主动断开Socket: ws://a:1 two  lines, 65002, " +
                  time + ", 0.0\n");

    profile.OnGameStop();
    profile.Stop({});
    host.Answer();
    EXPECT_EQ(host["title_socketMsg.csv"], "MsgCode, Type, Count, Size(kb), TotalSize(kb)\n");
    EXPECT_EQ(host["title_socket.csv"], "Index, Type, Code, Time(s), Size(Kb)\n");
}

}    // namespace
}    // namespace client
