/*
 * Checks the layer between the game and its host: calls to the phone, answers from the phone and
 * from the page script, and behaviour that depends on the configured platform. A recording phone
 * stands in for the device; tests give it canned answers and compare the log of calls it received.
 * Use installs a setting and initializes the client again, so one test can pass through several
 * hosts. Answers from the phone wait for FrameCalls::RunFrame, while page script messages reach
 * their callbacks inside the call. Callbacks and settings are static, so each test has to leave
 * them reset.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "assets/delivery/resident/WebGLMemory.h"
#include "core/DescribeCore.h"
#include "core/host/DescribeHost.h"
#include "core/host/SystemInfos.h"
#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "core/host/WebGLPlayerPrefs.h"
#include "core/json/JsonConvert.h"
#include "core/native/ChannelAgent.h"
#include "core/native/DeviceTool.h"
#include "core/native/LocalPhone.h"
#include "core/native/NativeListeners.h"
#include "core/page/JxSDKManagerHandler.h"
#include "core/page/MiniGameServices.h"
#include "core/page/WxInputField.h"
#include "engine/base/MainThread.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/bridge/LocalNativeLayer.h"
#include "engine/bridge/SettingFile.h"
#include "engine/bridge/StoredSettings.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr const char* agentClass = "com.zolten.channel.ChannelAgent";
constexpr const char* deviceClass = "com.zolten.android.DeviceTool";

/// One phone for all tests, because the channel's listener is registered only once per process.
LocalNativeLayer& Phone() {
    // The static pointer owns the phone for the whole process. Each call installs it again, so the
    // phone also comes back after a test has installed another layer.
    static const auto phone = std::make_shared<LocalNativeLayer>();
    NativeLayer::Install(phone);
    return *phone;
}

/// The calls that the phone gets before the first query.
const std::vector<std::string>& Greeting() {
    // The lambda runs once, and its query must be the first one that reaches the phone. A later
    // query no longer creates the agent or registers the listener, and those calls would be
    // missing here.
    static const std::vector<std::string> greeting = [] {
        Phone().TakeLog();
        ChannelAgent::GetChannelID();
        return Phone().TakeLog();
    }();
    return greeting;
}

class HostTest : public testing::Test {
protected:
    // The types are described before anything uses them. Greeting has to run before any test body
    // queries the phone, and the log is emptied afterwards so that a test sees only its own calls.
    HostTest() {
        DescribeObjects();
        DescribeCore();
        DescribeHost();
        DeviceFacts::Get().dataPath = testing::TempDir() + "host";
        StoredSettings::DeleteAll();
        SdkScheduler::Instance();
        Greeting();
        Phone().TakeLog();
        Use({});
    }
    ~HostTest() override {
        // Tests store lambdas here that refer to their local variables. These would dangle in the
        // next test if they stayed.
        WebGLChannelAgent::LoginEvent = WebGLChannelAgent::LoginEvent2 = WebGLChannelAgent::LogoutEvent = nullptr;
        WebGLChannelAgent::FromJSCallbackEvent = nullptr;
        // The replacement is a function that returns null, not an empty function, so it can still
        // be called and means that there is no reply.
        WebGLChannelAgent::getQueryContentTab = [] { return static_cast<const JsonObject*>(nullptr); };
        SystemInfos::s_isInsideNetWork = false;
        SettingFile::Set(Json::object());
        Scene::Clear();
    }
    /// Initializes the client for a host, as the root does.
    static void Use(const Json& setting) {
        // Use({}) passes a null Json, which becomes an empty object, so that all fields keep their
        // defaults. The setting has to be in place before the two Initialize calls.
        SettingFile::Set(setting.is_null() ? Json::object() : setting);
        WebGLChannelAgent::Initialize();
        WebGLDevice::Initialize();
    }
    // Puts all six numbers into one text, so that a single comparison covers them and a failure
    // shows them together.
    static std::string SafeArea() {
        const auto [area, width, height] = WebGLDevice::GetScreenSafeArea();
        return Format("{0} {1} {2} {3} of {4} {5}", area.x, area.y, area.width, area.height, width, height);
    }

    // As a member it exists before the constructor's body runs, so it also holds messages from the
    // setup. Tests clear it before the step whose messages they compare exactly.
    CapturedLog log;
};

// This is a plain test without the fixture, because the fixture's constructor installs a setting,
// and then the case without one can no longer be reached in this process.
TEST(Setting, WithoutAFileAllFieldsHaveTheirDefaults) {
    if (SettingFile::IsLoaded()) GTEST_SKIP() << "an earlier test has loaded a setting file";
    DescribeObjects();
    DescribeHost();
    CapturedLog log;
    WebGLChannelAgent::Initialize();
    EXPECT_THAT(log.Lines(), ElementsAre("[WebGLChannelAgent] Error! 没有找到WebGLPlatSetting"));
    EXPECT_FALSE(WebGLChannelAgent::IsWeixin() || WebGLChannelAgent::IsApp() || WebGLChannelAgent::IsWeb());
    EXPECT_EQ(WebGLChannelAgent::GetChannelID(), "dev");
    // The result is a list with one empty text, not an empty list.
    EXPECT_THAT(WebGLChannelAgent::GetInitUrls(false), ElementsAre(""));
}

TEST_F(HostTest, EachCallReachesThePhoneWithItsArguments) {
    ChannelUserInfo role;
    role.ZoneID = 7;
    // Quotes, a backslash and a character of three UTF-8 bytes show that the JSON escapes the
    // first two and leaves the last as it is.
    role.RoleName = "\"Ann\\\xE4\xB8\xAD\"";
    // This is 2^53 + 1, the first whole number that a double cannot hold. The JSON therefore
    // carries it as text; a reader that turns numbers into doubles would get 9007199254740992.
    role.CreateTime = 9007199254740993;
    role.RoleCapability = "strong";
    const std::string json =
        R"({"ZoneID":7,"ZoneName":"","RoleID":0,"RoleName":"\"Ann\\)"
        "\xE4\xB8\xAD"
        R"(\"","RoleLevel":0,"Currency":0,"Diamond":0,"VIP":0,"GuildName":"","UserID":"","CreateTime":"9007199254740993",)"
        R"("ProductName":"","ProductDesc":"","Ratio":"","paramStr":"","roleCapability":"strong"})";
    EXPECT_EQ(role.GetJson(), json);
    // Json(json) does not parse the text but holds it as one string, so dump adds the quotes and
    // escapes with which the phone logs a text argument.
    const std::string text = Json(json).dump();

    const std::string agent = std::string(agentClass) + ".", device = std::string(deviceClass) + ".";
    EXPECT_THAT(Greeting(), ElementsAre(agent + "getInstance()", agent + "setEventListener(com.zolten.channel.ChannelListener)",
                                        agent + "getChannelID()"));
    // Each row pairs a call with the one line it must leave in the phone's log. The empty line in
    // the last row means that its three getters answer without asking the phone.
    const std::pair<std::function<void()>, std::string> calls[] = {
        {[] { ChannelAgent::GetChannelID(); }, agent + "getChannelID()"},
        {[] { ChannelAgent::GetAgentID(); }, agent + "getAgentID()"},
        {[] { ChannelAgent::GetInitUrl(); }, agent + "getInitUrl()"},
        {[] { ChannelAgent::GetInitData(); }, agent + "getInitData()"},
        {[] { ChannelAgent::Initialize(); }, agent + "initialize()"},
        {[&] { ChannelAgent::Login(role); }, agent + "login(" + text + ")"},
        {[] { ChannelAgent::Reserve("now"); }, agent + "reserve(\"now\")"},
        {[&] { ChannelAgent::Logout(role); }, agent + "logout(" + text + ")"},
        {[&] { ChannelAgent::Pay(role, "o1", "p2", 0.1); }, agent + "pay(" + text + ", \"o1\", \"p2\", 0.1)"},
        {[&] { ChannelAgent::ReportEnterZone(role); }, agent + "reportEnterZone(" + text + ")"},
        {[&] { ChannelAgent::ReportCreateRole(role); }, agent + "reportCreateRole(" + text + ")"},
        {[&] { ChannelAgent::ReportLoginRole(role); }, agent + "reportLoginRole(" + text + ")"},
        {[&] { ChannelAgent::ReportLogoutRole(role); }, agent + "reportLogoutRole(" + text + ")"},
        {[&] { ChannelAgent::ReportLevelUp(role); }, agent + "reportLevelUp(" + text + ")"},
        {[&] { ChannelAgent::OpenGameCommunity(role); }, agent + "gameCommunity(" + text + ")"},
        {[] { DeviceTool::GetDeviceID(); }, device + "getDeviceID()"},
        {[] { DeviceTool::GetNetworkAccessibility(); }, device + "getNetworkAccessibility()"},
        {[] { DeviceTool::Quit(); }, device + "finish()"},
        {[] { DeviceTool::GetScreenBrightness(); }, device + "getScreenBrightness()"},
        {[] { DeviceTool::GetScreenSafeArea(); }, device + "getNotchScreenHeight()"},
        {[] { DeviceTool::GetScreenSafeAreaFix(); }, device + "getNotchScreenInfo()"},
        {[] { DeviceTool::IsEmulator(); }, device + "isEmulator()"},
        {[] { DeviceTool::IsEmulator2("d"); }, device + "isEmulator2(\"d\")"},
        {[] { DeviceTool::UpdateApk("{}"); }, device + "UpdateApk(\"{}\")"},
        {[] { DeviceTool::OpenWebView("http://a", 2, "t"); }, device + "openWeb(\"http://a\", 2, \"t\")"},
        {[] { WebView::Open("http://a"); }, "com.zolten.android.GameWebView.open(\"http://a\")"},
        {[] { ChannelAgent::GetEncryptKey(), ChannelAgent::GetOutlog(), DeviceTool::GetHomeSafeHeight(); }, ""},
    };
    for (const auto& [call, line] : calls) {
        call();
        const auto asked = Phone().TakeLog();
        EXPECT_EQ(asked.empty() ? "" : asked.front(), line);
        // The size is compared too, since a wrapper that asks twice would still have the right
        // first line.
        EXPECT_EQ(asked.size(), line.empty() ? 0u : 1u);
    }

    // Only the first change asks for the present brightness, and it keeps the 0.75. The first
    // restore writes that value back and forgets it, so the second restore makes no call. The
    // values are exact in binary, which keeps their logged text short.
    Phone().SetAnswers(Json{{deviceClass, {{"getScreenBrightness", 0.75}}}});
    for (const float brightness : {0.5f, 0.25f}) DeviceTool::SetScreenBrightness(brightness);
    for (int i = 0; i < 2; ++i) DeviceTool::RestoreScreenBrightness();
    EXPECT_THAT(Phone().TakeLog(), ElementsAre(device + "getScreenBrightness()", device + "setScreenBrightness(0.5)",
                                               device + "setScreenBrightness(0.25)", device + "setScreenBrightness(0.75)"));
}

// The phone answers inside the call, and so on the calling thread. The callbacks must nevertheless
// run on the main thread, during the next frame, in the order of the answers.
TEST_F(HostTest, AnswersFromOtherThreadsArriveOnTheMainThreadInTheirOrder) {
    // The agent's own listener can only be reached through the phone's answers.
    Phone().SetAnswers(Json{{agentClass,
                             {{"login", {{"listener", "onLogin"}, {"arguments", {"{}"}}}},
                              {"pay", {{"listener", "onPayCallback"}, {"arguments", {true, "paid"}}}},
                              {"initialize", {{"listener", "onInitialized"}, {"arguments", {true}}}},
                              {"reserve", {{"listener", "onReserve"}, {"arguments", {"r"}}}},
                              {"reportLevelUp", {{"listener", "onExit"}}},
                              {"logout", {{"listener", "onLogout"}}}}}});
    std::string heard;
    const auto note = [&](const std::string& what) {
        EXPECT_TRUE(MainThread::IsCurrent());
        heard += what + " ";
    };
    ChannelAgentEvent::InitializedEvent = [&](bool success) { note("initialized" + ToText(success)); };
    ChannelAgentEvent::LoginEvent = [&](const std::string& json) { note("login" + json); };
    ChannelAgentEvent::ReserveEvent = [&](const std::string& json) { note("reserve" + json); };
    ChannelAgentEvent::LogoutEvent = [&] { note("logout"); };
    ChannelAgentEvent::PayEvent = [&](bool succ, const std::string& json) { note("pay" + ToText(succ) + json); };
    ChannelAgent::GetChannelID();
    std::thread([] {
        ChannelAgent::Initialize();
        ChannelAgent::Login({});
        ChannelAgent::Reserve("");
        ChannelAgent::ReportLevelUp({});    // its event has no callback
        ChannelAgent::Logout({});
        ChannelAgent::Pay({}, "", "", 1);
    }).join();
    // The thread has been joined, so reading the text is no race. It is still empty because no
    // frame has run yet.
    EXPECT_EQ(heard, "");
    FrameCalls::RunFrame();
    // Each entry is a name followed by its arguments: "reserver" is "reserve" with the answer "r",
    // and "payTruepaid" is "pay", true and "paid". The exit event between reserve and logout
    // leaves no trace.
    EXPECT_EQ(heard, "initializedTrue login{} reserver logout payTruepaid ");
    ChannelAgentEvent::InitializedEvent = nullptr;
    ChannelAgentEvent::LoginEvent = ChannelAgentEvent::ReserveEvent = nullptr;
    ChannelAgentEvent::LogoutEvent = nullptr;
    ChannelAgentEvent::PayEvent = nullptr;

    heard.clear();
    auto& voice = *AudioVoice::audioVoiceListener;
    auto& image = *ImageTool::imageToolListener;
    auto& network = *NetWorkState::netWorkStateReceiverListener;
    // The picker receives a native object instead of a text and gets its path through toString.
    // This is the answer to that call.
    Phone().SetAnswers(Json{{"com.test.Path", {{"toString", "/a.png"}}}});
    {
        // The callback is read when the answer arrives, and the listener lives until then.
        const auto picker = std::make_shared<ImagePicker::PickListener>(
            [&](const std::string& picked, const std::string& scaled) { note("pick" + picked + "," + scaled); });
        const auto dialog = std::make_shared<DialogManager::DialogListener>([&] { note("dialog"); });
        // No delegate of the static listeners is set yet, and both shared pointers go out of scope
        // before the frame runs. The waiting answers alone must keep the dialog and picker
        // listeners alive.
        std::thread([&] {
            voice.Invoke("onRecorderCallback", {std::string("id"), std::string("text")});
            voice.Invoke("onInitCallback", {true, std::string("ok")});
            // This callback never gets a delegate, so its answer must pass without effect.
            voice.Invoke("onPlayerCallback", {});
            AudioRecorder::audioRecorderListener->Invoke("onComplete", {false, 5, std::string("full")});
            AudioPlayer::audioPlayerListener->Invoke("onComplete", {});
            dialog->Invoke("onPick", {});
            picker->Invoke("onPick", {std::make_shared<NativeObject>("com.test.Path"), std::monostate()});
            picker->Invoke("onPick", {std::string("b"), std::string("c")});
            image.Invoke("onCallback", {true, std::string("1")});
            image.Invoke("onCallback", {true, std::string("2")});
            network.Invoke("onComplete", {3, std::string("wifi")});
        }).join();
    }
    // The state, too, changes only when the answer is delivered, not when it comes in on the other
    // thread.
    EXPECT_EQ(NetWorkState::curState, 0);
    voice.RecorderDelegate = [&](const std::string& file, const std::string& text) { note(file + text); };
    voice.InitDelegate = [&](bool isSuccess, const std::string& text) { note(ToText(isSuccess) + text); };
    AudioRecorder::audioRecorderListener->CompleteDelegate = [&](bool status, int error, const std::string& text) {
        note(ToText(status) + ToText(error) + text);
    };
    AudioPlayer::audioPlayerListener->CompleteDelegate = [&] { note("played"); };
    image.CompleteDelegate = [&](bool, const std::string& json) { note("image" + json); };
    network.CompleteDelegate = [&](int state, const std::string& text) { note(ToText(state) + text); };
    FrameCalls::RunFrame();
    // The second image answer is missing because the image delegate counts for one answer only.
    // That is also why it is not reset below with the others. The empty second argument of the
    // first pick arrives as an empty text, hence "pick/a.png,".
    EXPECT_EQ(heard, "idtext Trueok False5full played dialog pick/a.png, pickb,c image1 3wifi ");
    EXPECT_EQ(NetWorkState::curMsg, "wifi");
    voice.RecorderDelegate = nullptr;
    voice.InitDelegate = nullptr;
    AudioRecorder::audioRecorderListener->CompleteDelegate = nullptr;
    AudioPlayer::audioPlayerListener->CompleteDelegate = nullptr;
    network.CompleteDelegate = nullptr;
    NetWorkState::curState = 0;
}

TEST_F(HostTest, QueryUrlsComeFromTheLastReplyTheSdkAndTheSetting) {
    Phone().SetAnswers(Json{{deviceClass, {{"getDeviceID", "d1"}}},
                            {agentClass, {{"getChannelID", "sdk"}, {"getInitUrl", "http://s/q"}, {"getInitData", "data"}}}});
    // Without needSDK, address and channel come from the setting, and pkg and data stay empty. The
    // device id is asked from the phone in both cases.
    Use({{"queryUrl", "http://q/a"}, {"channelId", "c"}});
    EXPECT_THAT(WebGLChannelAgent::GetQueryUrls(), ElementsAre("http://q/a?os=android&plat=c&pkg=&data=&device=d1"));
    EXPECT_EQ(WebGLChannelAgent::GetAuditQueryUrl(), "");

    // With needSDK the phone's address and channel win over those of the setting, and its data is
    // added as Base64: "data" becomes "ZGF0YQ==".
    Use({{"queryUrl", "http://q/a"}, {"channelId", "c"}, {"needSDK", true}});
    EXPECT_THAT(WebGLChannelAgent::GetQueryUrls(),
                ElementsAre("http://s/q?os=android&plat=sdk&pkg=1.0.0&data=ZGF0YQ==&device=d1"));

    // A reply may change the channel's id. The URLs that it stores are still found at the next start.
    static const JsonElement reply = JsonConvert::AnalysisJson(
        R"({"param_list": {"channel_id": "r"}, "fallback_url": ["http:\/\/f\/1", "http://f/1", "http:\/\/q\/a", "http://f/2?p={{plat}}\u0026a={{asset}}&o={{os}}&d={{data}}"]})");
    Use({{"queryUrl", "http://q/a"}, {"channelId", "c"}});
    WebGLChannelAgent::getQueryContentTab = [] { return reply.AsObject(); };
    EXPECT_EQ(WebGLChannelAgent::GetFallbackUrlSaveKey(), "WebGLChannelAgent_QueryFallbackUrlsr");
    // The first two addresses are equal once \/ is read as a slash, so one of them is dropped. The
    // last one has placeholders and is given out as the audit address, not among the initial ones.
    WebGLChannelAgent::SaveFallbackUrl(reply.AsObject()->GetArrayValue({"fallback_url"}));
    // A missing list must leave the stored addresses as they are.
    WebGLChannelAgent::SaveFallbackUrl(nullptr);
    // The first round still has the reply, so the channel is "r". The end of that round removes
    // the reply and the channel falls back to "c". Both rounds find the same addresses, so they
    // must have been stored under both ids.
    for (const char* channel : {"r", "c"}) {
        SCOPED_TRACE(channel);
        EXPECT_EQ(WebGLChannelAgent::GetChannelID(), channel);
        EXPECT_THAT(WebGLChannelAgent::GetInitUrls(false), ElementsAre("http://f/1", "http://q/a"));
        // {{plat}} becomes the channel and {{os}} becomes android, while {{asset}} and {{data}}
        // become empty.
        EXPECT_EQ(WebGLChannelAgent::GetAuditQueryUrl(), std::string("http://f/2?p=") + channel + "&a=&o=android&d=");
        WebGLChannelAgent::getQueryContentTab = [] { return static_cast<const JsonObject*>(nullptr); };
    }
    static const JsonElement noChannel = JsonConvert::AnalysisJson(R"({"param_list": {"channel_id": null}})");
    WebGLChannelAgent::getQueryContentTab = [] { return noChannel.AsObject(); };
    // A null channel id in the reply counts as none, so the setting's "new" is used. An empty
    // address still yields the query part.
    Use({{"queryUrl", ""}, {"channelId", "new"}});
    EXPECT_THAT(WebGLChannelAgent::GetQueryUrls(), ElementsAre("?os=android&plat=new&pkg=&data=&device=d1"));
}

TEST_F(HostTest, AWrongOrMissingSettingLeavesTheDefaults) {
    log.Clear();
    // A number where a text is expected is reported with the name of the field, and the client
    // starts with its defaults instead of failing.
    Use({{"queryUrl", 5}});
    EXPECT_THAT(log.Lines().at(0), HasSubstr("queryUrl"));
    EXPECT_FALSE(WebGLChannelAgent::IsApp());
    EXPECT_EQ(WebGLChannelAgent::GetChannelID(), "dev");

    // The local address is what sets the flag for the inside network. The flag is static, so the
    // fixture's destructor clears it.
    Use({{"queryUrl", "http://192.168.1.2/q"}, {"platType", "Android"}});
    EXPECT_THAT(log.Lines(), testing::Contains("[WebGLChannelAgent] 注意：当前处于内网"));
    EXPECT_TRUE(SystemInfos::s_isInsideNetWork);
    EXPECT_EQ(WebGLPlatSetting::Get().GetInfo(),
              "querUrl=http://192.168.1.2/q, channelId=dev, platType=Android, needSdk = False, isWebGL2 = False");
}

TEST_F(HostTest, StoredSettingsWorkDifferentlyOnEachHost) {
    using Prefs = WebGLPlayerPrefs;
    // Holds what the host must return for a stored number, a stored text and a key that is already
    // there. Android returns what was written, Web returns the caller's defaults, and Weixin
    // returns 0 and an empty text even though defaults are given.
    struct Case {
        const char* host;
        int number;
        std::string text;
        bool has;
    };
    // This key is written past the tested class, so it exists on every host, and only the answer
    // of HasKey differs.
    StoredSettings::SetInt("old", 1);
    for (const auto& [host, number, text, has] :
         {Case{"Android", 5, "x", true}, {"Web", 9, "9", false}, {"Weixin", 0, "", true}}) {
        SCOPED_TRACE(host);
        Use({{"platType", host}});
        // The counters are static and keep growing over the hosts, so only the differences are
        // compared.
        const int times = Prefs::totalTimes, size = Prefs::totalSize;
        Prefs::SetInt("n", 5);
        Prefs::SetString("s", "x");
        EXPECT_EQ(Prefs::GetInt("n", 9), number);
        EXPECT_EQ(Prefs::GetString("s", "9"), text);
        EXPECT_EQ(Prefs::HasKey("old"), has);
        Prefs::DeleteKey("n");
        Prefs::DeleteKey("s");
        Prefs::Save();
        // The eight calls above raise the count by 7 on each host.
        EXPECT_EQ(Prefs::totalTimes - times, 7);
        // A number counts 4 and a text its length, for writing and for reading; keys do not count.
        // Android gives 4 + 1 + 4 + 1 = 10, and Weixin gives 9 because its text is empty.
        EXPECT_EQ(Prefs::totalSize - size, 4 + 1 + 4 + static_cast<int>(text.size()));
        EXPECT_FALSE(StoredSettings::Has("n"));
    }
    // One more character takes the size past the largest int. Plain signed addition would be
    // undefined there, so the counters need arithmetic that wraps.
    Prefs::totalTimes = Prefs::totalSize = std::numeric_limits<int>::max();
    Prefs::SetString("s", "x");
    EXPECT_EQ(Prefs::totalSize, std::numeric_limits<int>::min()) << "the counters wrap";
    Prefs::totalTimes = Prefs::totalSize = 0;

    Use({{"platType", "Android"}});
    Prefs::SetInt("openprofile_kp62", 1);
    EXPECT_TRUE(WebGLChannelAgent::IsOpenProfile());
    static float known = 0;    // a ratio is read once in the process
    EXPECT_EQ(WebGLChannelAgent::GetDefaultPixelRatio(), known);
    // The ratio of 0 was not kept, so the new value is still read. The assignment inside the call
    // updates the static as well, because a repeated run in this process starts with the 2 already
    // read.
    Prefs::SetFloat("QualityData.default_pixel_ratio", known = 2);
    EXPECT_EQ(WebGLChannelAgent::GetDefaultPixelRatio(), 2);
}

TEST_F(HostTest, TheHostDecidesPlatformMemoryAndSafeArea) {
    Screen::Resize(1080, 1000);
    // The six parts are an area and the full size. The expected 70 and 2330 follow with ten more
    // taken off: 2400 - 2340 + 10 and 2340 - 10.
    Phone().SetAnswers(Json{{deviceClass, {{"getNotchScreenInfo", "0_0_1080_2340_1080_2400"}, {"getNotchScreenHeight", 80.0}}}});
    struct Case {
        const char* host;
        std::string platform;    // set by the test if only the real host could report it
        MemoryCapacity memory;
        std::string area;
        bool (*isIt)();
    };
    const Case cases[] = {
        {"Android", "", MemoryCapacity::Big, "0 70 1080 2330 of 1080 2400", &WebGLChannelAgent::IsApp},
        {"Web", "", MemoryCapacity::Normal, "0 70 1080 2330 of 1080 2400", &WebGLDevice::IsPCWeb},
        {"HwQuick", "", MemoryCapacity::Normal, "0 20 1080 950 of 1080 1000", &WebGLChannelAgent::IsHwQuick},
        {"Weixin", "windows", MemoryCapacity::Normal, "0 0 0 0 of 0 0", &WebGLDevice::IsUseDXT},
        {"Weixin", "ios", MemoryCapacity::Low, "0 0 0 0 of 0 0", &WebGLDevice::IsIosWx},
        {"Weixin", "WxDevTools", MemoryCapacity::Low, "0 0 0 0 of 0 0", &WebGLDevice::IsLowMem},
        {"ByteGame", "android", MemoryCapacity::Normal, "0 0 0 0 of 0 0", &WebGLDevice::IsAndroidByteGame},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.host + expected.platform);
        log.Clear();
        // The platform is set before Use, so that the initialization already finds it when it
        // chooses the memory capacity.
        WebGLDevice::platform = expected.platform;
        Use({{"platType", expected.host}});
        EXPECT_EQ(WebGLMemory::memoryCapacity, expected.memory);
        // The area is asked three times because the message that is counted below may appear only
        // for the first one.
        for (int i = 0; i < 3; ++i) EXPECT_EQ(SafeArea(), expected.area);
        EXPECT_EQ(log.Count("safeArea2"), expected.host == std::string("HwQuick")) << "logged once";
        EXPECT_TRUE(expected.isIt());
        EXPECT_EQ(WebGLDevice::IsUseDXT(), expected.platform == "windows");
        EXPECT_EQ(WebGLDevice::IsWeb(), expected.host == std::string("Web"));
    }
    Use({{"platType", "Web"}});
    EXPECT_TRUE(DeviceFacts::Get().runsInBackground);
    // The platform changes without another Use, so the safe area must depend on its present value.
    WebGLDevice::platform = PlatformName::iosWeb;
    EXPECT_EQ(SafeArea(), "0 20 1080 910 of 1080 1000");

    // The notch height of 80 is left off at both ends of the width: 1080 - 2 * 80 = 920.
    EXPECT_EQ(DeviceTool::GetScreenSafeArea(), ScreenSafeArea(Rectangle{80, 0, 920, 1000}, 0, 0));
    // Five parts instead of six give an empty area, but six parts with one that is no number raise
    // an error.
    Phone().SetAnswers(Json{{deviceClass, {{"getNotchScreenInfo", "0_0_1080_2340_1080"}}}});
    EXPECT_EQ(DeviceTool::GetScreenSafeAreaFix(), ScreenSafeArea());
    Phone().SetAnswers(Json{{deviceClass, {{"getNotchScreenInfo", "0_0_x_2340_1080_2400"}}}});
    EXPECT_THROW(DeviceTool::GetScreenSafeAreaFix(), std::runtime_error);
    // The phone is shared by the tests, so the answer that makes the call throw must not stay
    // behind.
    Phone().SetAnswers(Json{{deviceClass, {{"getNotchScreenInfo", ""}}}});
}

TEST_F(HostTest, FilesStayBelowTheDataPath) {
    Use({{"platType", "Android"}});
    const Path folder = DeviceFacts::Get().dataPath;
    // Files of an earlier run would otherwise let the checks below pass or fail wrongly.
    std::filesystem::remove_all(folder);
    log.Clear();
    // The folder "reports" does not exist yet, so saving has to create it.
    WebGLDevice::SaveFile("reports/a.txt", "hello");
    EXPECT_EQ(ReadFile(folder / "reports/a.txt"), "hello");
    EXPECT_THAT(log.Lines(), ElementsAre("[WebGLChannelAgent] 保存文件成功 " + folder.string() + "/reports/a.txt"));
    // The names climb out directly, start at the root, climb out after entering a folder, or are
    // empty and so mean the data path itself. Each is refused with a message and without an
    // exception.
    for (const char* name : {"../outside.txt", "/tmp/outside.txt", "reports/../../outside.txt", ""}) {
        log.Clear();
        WebGLDevice::SaveFile(name, "evil");
        EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("is not below the data path")));
    }
    EXPECT_FALSE(std::filesystem::exists(folder.parent_path() / "outside.txt"));
    // The first save has made "reports" a folder, so the name is allowed but the writing fails.
    // That raises an error instead of only logging one.
    EXPECT_THROW(WebGLDevice::SaveFile("reports", "over a folder"), std::runtime_error);
    Use({{"platType", "Weixin"}});
    WebGLDevice::SaveFile("b.txt", "not written");
    EXPECT_FALSE(std::filesystem::exists(folder / "b.txt"));
}

TEST_F(HostTest, AnswersOfThePageScriptReachTheirCallbacks) {
    std::string heard;
    const auto note = [&](const std::string& text) { heard += text + " "; };
    JxSDKManagerHandler& handler = JxSDKManagerHandler::Instance();
    // Without an SDK this callback is not kept. The message below finds no receiver, and the
    // channel agent can still register its own callback afterwards.
    handler.SetNavigaCallBack(note);
    handler.GetJxCallbackResult(R"({"callbackId": "navigaCallBack", "type": "", "res": "nobody waits without an SDK"})");
    EXPECT_EQ(heard, "");

    Use({{"needSDK", true}});    // the channel agent registers its callback
    WebGLChannelAgent::LoginEvent = note;
    WebGLChannelAgent::LogoutEvent = [&](const std::string& text) { note("out" + text); };
    // Lists with any other name, and the empty list, come here whole: the size 3 for "share"
    // includes the name itself.
    WebGLChannelAgent::FromJSCallbackEvent = [&](const std::vector<std::string>& infos) { note("other" + ToText(infos.size())); };
    handler.SetNavigaCallBack([&](const std::string&) { note("a second one must not count"); });
    // The list travels as a text inside the JSON message, so dump has to escape it and the handler
    // parses twice.
    const auto navigate = [&](const std::string& list) {
        handler.GetJxCallbackResult(Json{{"callbackId", "navigaCallBack"}, {"type", "complete"}, {"res", list}}.dump());
    };
    log.Clear();
    navigate(R"(["LoginCallBack", "secret"])");
    EXPECT_THAT(log.Lines(), ElementsAre("SDK OnNavigaCallBack:LoginCallBack")) << "login data must not be logged";
    // The missing second entry arrives as an empty text, which leaves the double space in the
    // expected result.
    navigate(R"(["LoginCallBack"])");
    navigate(R"(["logoutCallBack", "x"])");
    navigate(R"(["share", "x", "y"])");
    navigate("[]");
    log.Clear();
    // The brackets are nested 100000 deep. A parser that recurses without a limit would run out of
    // stack here.
    const std::string deep = std::string(100000, '[') + std::string(100000, ']');
    const std::string wrong[] = {"secret", "[\"LoginCallBack\", secret]", "{\"secret\": 1}", "[1]", deep};
    for (const std::string& list : wrong) navigate(list);
    // All five give the same message, which does not repeat the received text, and no callback
    // runs.
    EXPECT_EQ(log.Lines(),
              std::vector<std::string>(5, "[WebGLChannelAgent] OnNavigaCallBack: the message is not a list of texts"));
    EXPECT_EQ(heard, "secret  outx other3 other0 ");

    heard.clear();
    handler.copyToClipboard("text", note);
    // The callback is removed after its first answer. The second answer finds nobody waiting and
    // is ignored without an error.
    handler.GetJxCallbackResult(R"({"callbackId": "JS_Jx_CopyToClipboard", "res": "once"})");
    handler.GetJxCallbackResult(R"({"callbackId": "JS_Jx_CopyToClipboard", "res": "twice"})");
    handler.copyToClipboard("text", note);
    // The type "delete" removes the callback without calling it, so the answer after it is ignored
    // as well.
    handler.GetJxCallbackResult(R"({"callbackId": "JS_Jx_CopyToClipboard", "type": "delete", "res": "deleted"})");
    handler.GetJxCallbackResult(R"({"callbackId": "JS_Jx_CopyToClipboard", "res": "gone"})");
    // This callback waits through all the malformed messages. Each of them throws, but none may
    // use it up, since the valid message at the end must still reach it.
    handler.copyToClipboard("text", note);
    for (const std::string message :
         {"{", "[]", "5", R"({"callbackId": 5})", R"({"callbackId": "JS_Jx_CopyToClipboard", "res": {}})"})
        EXPECT_ANY_THROW(handler.GetJxCallbackResult(message)) << message;
    EXPECT_ANY_THROW(handler.GetJxCallbackResult(R"({"res": )" + deep + R"(, "callbackId": "JS_Jx_CopyToClipboard"})"));
    // Null counts as an empty text and unknown fields are ignored, so only a second space is added
    // to "once ".
    handler.GetJxCallbackResult(R"({"callbackId": "JS_Jx_CopyToClipboard", "type": null, "res": null, "more": []})");
    EXPECT_EQ(heard, "once  ");

    const std::map<std::string, int> three{{"a", 1}, {"b", 2}, {"c", 3}};
    // The id is the number of entries plus a fraction. The upper bound is included because a value
    // just below 4 can round up to 4 as a float.
    const float id = std::stof(JxSDKManagerHandler::GetCallbackId(three));
    EXPECT_TRUE(id >= 3 && id <= 4) << id;
    EXPECT_EQ(handler.GetSdkConfig()->GetValue({"channelid"})->ToString(), "xne");
    EXPECT_EQ(handler.GetSdkConfig(), handler.GetSdkConfig());
}

TEST_F(HostTest, OnlyTheWebPageEditsTextFields) {
    DescribeInput();
    DescribeUI();
    for (const bool isWeb : {false, true}) {
        Use({{"platType", isWeb ? "Web" : "Android"}});
        SceneObject& field = SceneObject::Create("field");
        InputField* input = field.AddComponent<InputField>();
        // The component is added twice to the same object. Both must find the text field, but on
        // the page only one page input may result.
        for (int i = 0; i < 2; ++i) EXPECT_EQ(field.AddComponent<WxInputField>()->input, input);
        EXPECT_EQ(field.GetComponentsInChildren<PageTextInput>().size(), isWeb ? 1u : 0u);
    }
}

// The default setting has no SDK, so the answer comes before Login returns and no frame has to
// run. A caller must therefore set its callback before it logs in.
TEST_F(HostTest, LoginWithoutAnSdkIsAnsweredInsideTheCall) {
    std::string heard = "nothing";
    WebGLChannelAgent::LoginEvent = [&](const std::string& text) { heard = text; };
    WebGLChannelAgent::LogoutEvent = [&](const std::string& text) { heard = "out" + text; };
    WebGLChannelAgent::Login("{}");
    EXPECT_EQ(heard, "{error: \"Interface is invalid at editor mode\"}");
    WebGLChannelAgent::Logout("{}");
    EXPECT_EQ(heard, "out");
}

TEST_F(HostTest, ScriptsFillInTheRoleAndGetTheAnswer) {
    lua::DescribeCallback<Callback<void(const std::string&)>>("Std.Callback_string");
    lua::ScriptReader reader;
    lua::State state(reader);
    {
        lua::Modules modules(state);
        modules.AddClass<ChannelAgent>();
        modules.AddClass<ChannelUserInfo>();
        modules.AddClass<WebGLDevice>();
        modules.AddClass<WXRewardedVideo>();
    }
    Phone().SetAnswers(Json{{agentClass, {{"login", {{"listener", "onLogin"}, {"arguments", {"{\"ok\":1}"}}}}}}});
    // The answer is still nil directly after Login because it waits for the next frame. The script
    // also calls functions meant for other hosts, which must return plain values and accept nil
    // callbacks here.
    state.Run(R"(
        local role = ChannelUserInfo()
        role.RoleName, role.CreateTime = 'Ann', '9007199254740993'
        ChannelAgent.LoginEvent = function(json) answer = json end
        ChannelAgent.Login(role)
        assert(answer == nil)
        local area, width, height = WebGLDevice.GetScreenSafeArea()
        assert(width == 0 and WebGLDevice.GetWxDeviceInfo() == nil and WebGLDevice.ByteGameIsFromSidebar() == false)
        WebGLDevice.WX_SetClipboardData('text', print)
        WXRewardedVideo.CreateAd('ad', nil, nil)
        WXRewardedVideo.ShowAd(nil))",
              "test");
    // The role is JSON inside a logged text argument, so its quotes appear escaped.
    EXPECT_THAT(Phone().TakeLog(), testing::Contains(HasSubstr(R"(\"RoleName\":\"Ann\")")));
    FrameCalls::RunFrame();
    state.Run("assert(answer == '{\"ok\":1}') ChannelAgent.LoginEvent = function() error('no role') end", "test");
    ChannelAgent::Login({});
    FrameCalls::RunFrame();
    // An error in a script's callback is logged and does not leave RunFrame.
    EXPECT_EQ(log.Count("no role"), 1);
    state.Close();
    ChannelAgent::Login({});
    FrameCalls::RunFrame();    // the callback of the closed scripts is harmless
    ChannelAgentEvent::LoginEvent = nullptr;
}

TEST_F(HostTest, ALocalPhoneKeepsItsIdAndLetsTheSettingFileAnswerFirst) {
    // Answers are looked up under "bridge" by class and then by method. What is not listed there
    // comes from the local phone itself, such as the channel "dev".
    SettingFile::Set({{"bridge", {{agentClass, {{"getAgentID", "a9"}}}, {deviceClass, {{"isEmulator", true}}}}}});
    UseLocalPhone();
    const std::string id = DeviceTool::GetDeviceID();
    EXPECT_EQ(id.size(), 16u);
    // Setting up the phone again must find the id of the first time and not make a new one.
    UseLocalPhone();
    EXPECT_EQ(DeviceTool::GetDeviceID(), id);
    EXPECT_EQ(ChannelAgent::GetChannelID(), "dev");
    EXPECT_EQ(ChannelAgent::GetAgentID(), "a9");
    EXPECT_TRUE(DeviceTool::IsEmulator());
    EXPECT_FALSE(DeviceTool::UpdateApk("{}"));
    DeviceTool::SetScreenBrightness(0.25f);
    EXPECT_EQ(DeviceTool::GetScreenBrightness(), 0.25f);
    DeviceTool::RestoreScreenBrightness();
    // The local phone reports an area of zeros, and ten are still taken off it, which makes the
    // height negative.
    EXPECT_EQ(SafeArea(), "0 10 0 -10 of 0 0");
    // The static pointer in Phone already owns the object, so this second pointer gets a deleter
    // that does nothing. The default one would delete the phone twice.
    NativeLayer::Install(std::shared_ptr<NativeLayer>(&Phone(), [](NativeLayer*) {}));
}

TEST_F(HostTest, AWorkGroupMustFitEachAxisAndTheWhole) {
    const auto& [x, y, z, total] = SystemInfos::GetMaxComputeGroup();
    // 8 * 8 * (total / 64) is at most the total, so this group fits as a whole.
    EXPECT_TRUE(SystemInfos::IsSupportComputeGroupSize(8, 8, total / 64));
    EXPECT_FALSE(SystemInfos::IsSupportComputeGroupSize(x + 1, 1, 1));
    // Each axis is exactly at its own limit here, and only the product of the three exceeds the
    // total.
    EXPECT_FALSE(SystemInfos::IsSupportComputeGroupSize(x, y, z));
}

}    // namespace
}    // namespace client
