// The start of the client, up to the running scripts, and what the player sees of it.

#include <SDL2/SDL.h>

#include "AuditCode.h"
#include "assets/delivery/packs/MemoryStreamUtility.h"
#include "assets/delivery/startup/ReportMgr.h"
#include "assets/delivery/startup/WebGLLoaderView.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/util/MD5.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/bridge/LocalNativeLayer.h"
#include "engine/bridge/StoredSettings.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/web/Web.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"
#include "support/PackWriter.h"
#include "ui/binding/UINameTable.h"

namespace client {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class LoaderTest : public GameFixture {
protected:
    LoaderTest() { ReportMgr::queryTab.reset(); }

    /// A part of the loading screen.
    static SceneObject* Find(const std::string& name) {
        SceneObject* screen = Scene::Find("GameRoot/UILayer/Loading");
        return screen ? screen->GetComponent<UINameTable>()->Find(name) : nullptr;
    }
    static std::string TextOf(const std::string& name) {
        SceneObject* object = Find(name);
        return object ? object->GetComponent<Text>()->GetText() : "";
    }
    /// The text of the message box, or an empty one while it is closed.
    static std::string BoxText() {
        SceneObject* box = Find("MessageBox");
        return box && box->IsActive() ? TextOf("box_content") : "";
    }
    /// The downloaded files and the reported steps since the last call.
    std::vector<std::string> TakeEvents() {
        std::vector<std::string> events;
        for (const std::string& request : TakeRequests()) {
            const std::vector<std::string> fields = Split(Replace(request, "%09", "\t"), '\t');
            events.push_back(fields.size() > 10 ? fields[10] : request.substr(0, request.find("_brotli")));
        }
        return events;
    }
    /// Restarts with these answers. Returns which of them were asked for, in their order, and "ok" if the game has started.
    std::string StartAgain(const std::map<std::string, std::string>& answers) {
        const Ref<GameRoot> old = GameRoot::Instance();
        old->Restart();
        EXPECT_TRUE(RunUntil([&] { return !old; }));
        SetAnswers(answers);
        TakeRequests();
        EXPECT_TRUE(RunUntil([] { return GameRoot::HasStarted() || !BoxText().empty(); }));
        std::string asked, last;
        for (const std::string& path : TakeRequests())
            if (answers.contains(path) && path != std::exchange(last, path)) asked += path + " ";
        return asked + (GameRoot::HasStarted() ? "ok" : "");
    }
    /// Returns whether the download has succeeded.
    template <class Method>
    bool DownloadScripts(Method method) {
        std::optional<bool> isGood;
        (GameRoot::Instance()->*method)({}, [&](bool ok) { isGood = ok; });
        return RunUntil([&] { return isGood.has_value(); }) && *isGood;
    }
    /// The path of a pack on the server.
    std::string PathOf(const std::string& pack) const { return FindDownload("/lzmas/" + pack + "_brotli"); }
    std::string Spoil(const std::string& path) const {
        std::string bytes = ReadFile(folder / "game/server" / path.substr(1)).value();
        bytes.back() ^= 1;
        return bytes;
    }
    std::string Reply(const std::string& parameters, const std::string& version = {}, const std::string& package = {}) const {
        return R"({"ret": "ok", "param_list": {"update_url": ")" + Replace(ServerUrl(), "/", "\\/") + R"(", "report_url": ")" +
               ServerUrl() + R"(/report")" + parameters + R"(}, "version_info": {"assets_info": {"version": ")" + version +
               R"("})" + package + "}}";
    }
    /// The reply of a server that still runs, but whose downloads are gone.
    const std::string forgotten =
        R"({"param_list": {"update_url": ")" + ServerUrl() + R"(/gone"}, "version_info": {"assets_info": {"version": "1_"}}})";
};

TEST_F(LoaderTest, TheBarGrowsAndASecondStartFetchesNothingAgain) {
    Start("function LooperUpdate() end");
    SetAnswers({{"/query", Reply("")}});
    ASSERT_TRUE(RunUntil([] { return Find("Slider"); }));
    EXPECT_EQ(TextOf("ProgressTxt"), "正在请求网络");
    EXPECT_STREQ(SDL_GetWindowTitle(SDL_GL_GetCurrentWindow()), "Breeze Isle") << "as game.json says";
    float shown = 0;
    ASSERT_TRUE(RunUntil([&] {
        const float value = Find("Slider")->GetComponent<Slider>()->GetValue();
        EXPECT_GE(value, shown);
        shown = value;
        return GameRoot::HasStarted();
    }));
    EXPECT_EQ(TextOf("ProgressTxt"), "正在加载资源，请稍等【70.0%】");
    EXPECT_FLOAT_EQ(Find("Slider")->GetComponent<Slider>()->GetValue(), 0.7f);
    // The client then downloads the first scripts of the game without being asked.
    std::vector<std::string> events;
    ASSERT_TRUE(RunUntil([&] {
        const bool isQuiet = Web::CountOpen() == 0;    // read this first, so that `TakeEvents` below has all requests
        for (const std::string& event : TakeEvents()) events.push_back(event);
        return isQuiet && testing::Value(events, Contains("/lzmas/lua_xinshou"));
    }));
    const std::vector<std::string> packs = {"/lzmas/initcfg", "/lzmas/initres", "/lzmas/lua_login"};
    EXPECT_THAT(events, testing::IsSupersetOf(packs));
    std::erase_if(events, [](const std::string& event) { return event.starts_with("/"); });
    EXPECT_THAT(events, testing::UnorderedElementsAre("9000", "9005", "9007", "9008", "9010"));

    GameRoot::Instance()->Restart();
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    EXPECT_TRUE(DownloadScripts(&GameRoot::DownloadLuaBundles));
    EXPECT_THAT(TakeEvents(), testing::Each(testing::Not(testing::StartsWith("/lzmas/"))));
}

TEST_F(LoaderTest, EveryFailedStartEndsInABoxWhoseButtonStartsAgain) {
    Start("function LooperUpdate() end");
    SetAnswers({{"/query", Reply("")}});
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));    // after this, the client knows the address for reports
    GameRoot::Instance()->Restart();
    const std::string noReport = "-";
    const std::string package =
        R"(, "package_info": {"version": "9.0.0", "url": "http:\/\/x\/a.apk", "md5": "5", "size": 12.7, "desc": "a\nb"})";
    struct Case {
        const char* what;
        std::map<std::string, std::string> answers;
        std::string text;
        std::string report;
    };
    const std::string noFile = " Lua加载失败";
    const Case cases[] = {
        {"no server", {{"/query", ""}}, "连接服务器失败", "9001"},
        {"no JSON", {{"/query", "<html>"}}, "Query解析失败", "9001"},
        {"a list", {{"/query", "[1]"}}, "Query解析失败", "9001"},
        {"the address is blocked",
         {{"/query", R"({"ret": "login block", "msg": {"ip": "1.2.3.4"}})"}},
         "IP已被封禁：1.2.3.4",
         "9001"},
        {"the device is blocked",
         {{"/query", R"({"ret": "login block", "msg": {"ip": "", "device": "d7"}})"}},
         "您的设备已被封禁,设备为:d7",
         "9001"},
        {"blocked", {{"/query", R"({"ret": "login block"})"}}, "您的设备已被封禁", "9001"},
        {"no update URL", {{"/query", "{}"}}, "更新url获取失败：{}", "9001"},
        {"the app is too old",
         {{"/query", Reply(R"(, "switch_list": {"update_package": true})", "", package)}},
         "执行换包失败",
         noReport},
        {"no version", {{"/query", Reply("", "_x")}}, "version is Invalid: _x", "9001"},
        {"no version file", {{"/query", Reply("")}, {"/version.txt", ""}}, noFile, noReport},
        {"an empty version file", {{"/query", Reply("")}, {"/version.txt", "soon"}}, noFile, noReport},
        {"no configuration", {{"/query", Reply("")}, {PathOf("initcfg"), ""}}, noFile, "9006"},
        {"no resources", {{"/query", Reply("")}, {PathOf("initres"), ""}}, noFile, noReport},
        {"no login", {{"/query", Reply("")}, {PathOf("lua_login"), ""}}, noFile, "9009"},
        {"a wrong byte in the login", {{"/query", Reply("")}, {PathOf("lua_login"), Spoil(PathOf("lua_login"))}}, noFile, "9009"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        std::filesystem::remove_all(folder / "data/lzmas");
        SetAnswers(test.answers);
        ASSERT_TRUE(RunUntil([] { return !BoxText().empty(); })) << Join(TakeEvents(), " ");
        EXPECT_EQ(BoxText(), test.text);
        EXPECT_EQ(TextOf("title") + TextOf("btn_name"), "提示确定");
        if (test.what == std::string_view("an empty version file")) {
            EXPECT_TRUE(RunUntil([] { return TextOf("ProgressTxt") == "正在加载资源，请稍等【14.0%】"; }))
                << "the file was downloaded";
        }
        EXPECT_FALSE(GameRoot::HasStarted());
        EXPECT_TRUE(RunUntil([] { return Web::CountOpen() == 0; })) << "the report has arrived";
        // The client keeps the address for reports from the first reply that has one.
        if (test.report != noReport) {
            EXPECT_THAT(TakeEvents(), Contains(test.report));
        }
        const Ref<GameRoot> root = GameRoot::Instance();
        Tap(36, 76);    // presses the button of the message box
        EXPECT_FALSE(root) << "the button starts again";
    }
    SetAnswers({{"/query", Reply("")}});
    EXPECT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
}

TEST_F(LoaderTest, TheGameStartsAgainAfterANightInAForeignNetwork) {
    const std::string key = "0123456789abcdef", audit = "/audit?device={{device}}", page = "<html>Welcome to our hotel", gone;
    Start("function LooperUpdate() end", {{"auditKey", key}});
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    const auto naming = [&](const std::string& path) { return Reply(R"(, "fallback_url": [")" + ServerUrl() + path + R"("])"); };
    const std::string blocked = R"({"ret": "login block"})";
    const struct {
        const char* what;
        std::map<std::string, std::string> answers;
        std::string asked;    // see `StartAgain`
    } starts[] = {
        {"a reply names another URL", {{"/query", naming("/a")}}, "/query ok"},
        {"in the hotel", {{"/query", page}, {"/a", page}}, "/a /query "},
        {"at home, without the URL of the app", {{"/query", gone}, {"/a", naming("/a")}}, "/a ok"},
        {"a blocked player is told at once", {{"/query", naming("/a")}, {"/a", blocked}}, "/a "},
        {"each reply names a dead URL", {{"/query", naming("/a")}, {"/a", gone}}, "/a /query ok"},
        {"it is not asked again", {{"/query", naming("/a")}, {"/a", gone}}, "/query ok"},
        {"not even later", {{"/query", naming("/a")}, {"/a", gone}}, "/query ok"},
        {"unless no other one answers", {{"/query", gone}, {"/a", naming("/b")}}, "/query /a ok"},
        {"a reply names only a dead URL", {{"/query", gone}, {"/a", naming("/b")}, {"/b", gone}}, "/b /a ok"},
        {"its downloads are gone", {{"/query", naming("/a")}, {"/a", forgotten}}, "/a "},
        {"this costs one start, too", {{"/query", naming("/a")}, {"/a", forgotten}}, "/query ok"},
        {"although each reply names it", {{"/query", naming("/a")}, {"/a", forgotten}}, "/query ok"},
        {"a reply names an audit URL", {{"/query", gone}, {"/a", naming(audit)}}, "/query /a ok"},
        {"in the hotel, it ends the start", {{"/query", page}, {"/a", page}, {"/audit", page}}, "/audit "},
        {"the usual URLs come next", {{"/query", page}, {"/a", page}, {"/audit", page}}, "/a /query "},
        {"at home", {{"/query", gone}, {"/a", gone}, {"/audit", server::EncodeForAudit(Reply(""), key)}}, "/audit ok"},
        {"a dead audit URL costs one start", {{"/query", gone}, {"/a", Reply("")}, {"/audit", gone}}, "/audit "},
        {"the next one succeeds", {{"/query", gone}, {"/a", Reply("")}, {"/audit", gone}}, "/a ok"},
        {"and so does the next but one", {{"/query", gone}, {"/a", Reply("")}, {"/audit", gone}}, "/a ok"},
    };
    for (const auto& start : starts) {
        EXPECT_EQ(StartAgain(start.answers), start.asked) << start.what;
        if (start.asked != "/query ok") continue;
        EXPECT_THAT(ReadFile(folder / "data/settings.txt"), testing::Optional(HasSubstr("/a"))) << "a crash does not lose it";
    }
}

TEST_F(LoaderTest, SettingsAreSavedWhenThePlayerLeavesTheAppForAWhile) {
    Start("");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    StoredSettings::SetInt("volume", 7);
    SDL_Event minimized{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_MINIMIZED}};
    SDL_PushEvent(&minimized);
    EXPECT_TRUE(RunUntil([&] { return ReadFile(folder / "data/settings.txt").value().find("volume") != std::string::npos; }));
    FrameCalls::SendPause(false);    // the next test begins with a visible window
}

TEST_F(LoaderTest, AWrongConfigurationCostsOneStartAtMost) {
    Start("function LooperUpdate() end");
    const auto isPlayable = [&] {
        EXPECT_TRUE(RunUntil([] { return GameRoot::HasStarted() || !BoxText().empty(); }));
        const bool isGood = GameRoot::HasStarted() && DownloadScripts(&GameRoot::DownloadGameLuaBundles);
        const Ref<GameRoot> root = GameRoot::Instance();
        root->Restart();    // waits until all files are written
        EXPECT_TRUE(RunUntil([&] { return !root; }));
        return isGood;
    };
    ASSERT_TRUE(isPlayable());
    const std::string path = PathOf("initcfg").substr(1), good = ReadFile(folder / "game/server" / path).value();
    MemoryStreamUtility::LzmaHeader header;
    ASSERT_TRUE(MemoryStreamUtility::TryReadLzmaHeader(good, header));
    SharedBuffer body;
    body.bytes.resize(header.decompressSize);
    ASSERT_TRUE(MemoryStreamUtility::DeCompressToFixStreamInBrotli(good, header.decompressSize, body));

    const std::string version = ReadFile(folder / "game/server/version.txt").value();
    const std::string withoutMd5 = version.substr(0, version.find('_') + 1);
    std::string wrong;
    for (const char* scripts : {"lua_login", "lua_game"}) {
        SCOPED_TRACE(scripts);
        SetAnswers({{"/version.txt", withoutMd5}});
        const std::string md5 = MD52::GetMD5(ReadFile(folder / "game/server" / PathOf(scripts).substr(1)).value());
        wrong = packs::Compressed(Replace(std::string(body.Content()), md5, std::string(md5.size(), '0')));
        WriteFile(folder / "data" / path, wrong);
        EXPECT_TRUE(isPlayable());

        // Older clients left no file with the pack's MD5. Then the client can't see the change until the scripts don't match.
        const auto leaveWrongCopy = [&] {
            WriteFile(folder / "data" / path, wrong);
            std::filesystem::remove(folder / "data" / (path + ".md5"));
        };
        leaveWrongCopy();
        EXPECT_FALSE(isPlayable());
        EXPECT_TRUE(isPlayable());

        // With the pack's MD5 in the version text, the client does see it.
        SetAnswers({});
        leaveWrongCopy();
        EXPECT_TRUE(isPlayable());
    }

    const auto countRequests = [&] { return std::ranges::count(TakeRequests(), "/" + path); };
    const auto forget = [&] { std::filesystem::remove_all(folder / "data/lzmas"), countRequests(); };
    forget();
    SetAnswers({{"/" + path, wrong}});
    EXPECT_FALSE(isPlayable());
    EXPECT_EQ(countRequests(), 3) << "a wrong pack is requested again";
    SetAnswers({});
    EXPECT_TRUE(isPlayable()) << "and not kept";

    // The text behind the version may look like an MD5 and be something else.
    forget();
    SetAnswers({{"/version.txt", withoutMd5 + std::string(32, 'a')}});
    EXPECT_TRUE(isPlayable());
    EXPECT_EQ(countRequests(), 3);
    EXPECT_FALSE(std::filesystem::exists(folder / "data" / path));
}

TEST_F(LoaderTest, TheScriptsOfTheGameComePackByPack) {
    const std::string script = R"(
        function LooperUpdate() end
        function ExecuteGm(text) loadstring(text)() end
        function Load(method)
            local root = GameRoot.Instance
            root[method](root, function(part) print_log("part " .. part) end, function(ok) print_log("done " .. tostring(ok)) end)
        end
    )";
    Start(script, Json::object(),
          {{"scripts/gamecfg/prices.lua", "print_log('prices run')"},
           {"scripts/game/battle.lua", "print_log('battle run')"},
           {"scripts/xinshou/first_steps.lua", "print_log('steps run')"}});
    const auto load = [&](const char* method) {
        log.Clear();
        TakeEvents();
        GameRoot::Instance()->ExecuteGm(Format("Load('{0}')", method));
        EXPECT_TRUE(RunUntil([&] { return log.Count("done") > 0; }));
        std::vector<std::string> parts;
        for (const std::string& line : log.Lines())
            for (const char* word : {"part ", "done ", " run"})
                if (line.find(word) != std::string::npos) parts.push_back(line.substr(line.find(word)));
        return Join(parts, ",");
    };
    const auto events = [&] {
        std::vector<std::string> all = TakeEvents();
        std::erase_if(all, [](const std::string& event) { return !event.starts_with("/lzmas/lua"); });
        return all;
    };
    const std::string gamePack = PathOf("lua_game");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    EXPECT_EQ(load("DownloadLuaBundles"), "part 1,part 1,done true");
    EXPECT_EQ(load("DownloadGameLuaBundles"), "part 0.5,part 0.75,part 1,part 0.5, run,part 0.75,part 1,done true");
    EXPECT_THAT(events(), ElementsAre("/lzmas/lua_misc", "/lzmas/lua_gamecfg", "/lzmas/lua_game"));
    EXPECT_EQ(load("DownloadGameLuaBundles"), "part 1,part 1,done true") << "nothing is left to do";
    EXPECT_THAT(events(), IsEmpty());
    GameRoot::Instance()->ExecuteGm("require 'battle' require 'first_steps'");
    EXPECT_EQ(log.Count("battle run") + log.Count("steps run"), 2);

    // With one wrong byte, no script of the pack runs.
    GameRoot::Instance()->Restart();    // waits until all files are written, so that no good copy appears after `remove_all`
    std::filesystem::remove_all(folder / "data/lzmas");
    SetAnswers({{gamePack, Spoil(gamePack)}});
    RunFrames(3);
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    EXPECT_THAT(load("DownloadGameLuaBundles"), testing::EndsWith("done false"));
    GameRoot::Instance()->ExecuteGm("pcall(require, 'battle')");
    EXPECT_EQ(log.Count("battle run"), 0);
    SetAnswers({});
    EXPECT_THAT(load("DownloadGameLuaBundles"), testing::EndsWith("done true")) << "the next call tries again";
    EXPECT_THAT(events(), ElementsAre("/lzmas/lua_game"));

    // Without the MD5, the damage only shows when all packs have been downloaded.
    GameRoot::Instance()->Restart();
    std::filesystem::remove_all(folder / "data/lzmas");
    const std::string miscPack = PathOf("lua_misc");
    std::string unreadable = Spoil(miscPack);
    std::fill(unreadable.begin() + sizeof(std::int32_t[3]), unreadable.end(), '\0');    // behind the header
    SetAnswers({{miscPack, unreadable}});
    RunFrames(3);
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    WebGLPlatSetting::Get().isVerifyLuaPacks = false;
    for (int i = 0; i < 2; ++i) {
        EXPECT_THAT(load("DownloadGameLuaBundles"), testing::EndsWith("done false"));
        EXPECT_EQ(std::ranges::count(events(), "/lzmas/lua_misc"), 1);
    }
    SetAnswers({});
    EXPECT_THAT(load("DownloadGameLuaBundles"), testing::EndsWith("done true"));
    EXPECT_THAT(events(), ElementsAre("/lzmas/lua_misc"));
}

TEST_F(LoaderTest, PacksAreDownloadedAheadInTheOrderOfTheirUse) {
    // Each of these packs holds one bundle.
    std::map<std::string, std::string> files = {{"bundles/font_ttfs/a.template.json", "{}"},
                                                {"bundles/cg/p53_cg_xuanjue_prefab/a.template.json", "{}"}};
    Json packs = {{"initres", {"misc/bundle", "misc/material", "shaders"}}};
    for (const std::string pack : {"login_baseres", "game_baseres", "game_baseres_xinshou", "game_attachres",
                                   "game_attachres_xinshou", "xinshouscene", "xinshou0", "xinshou1"}) {
        files["bundles/packed/" + pack + "/a.template.json"] = "{}";
        packs[pack] = Json::array({"packed/" + pack});
    }
    files["game.json"] = Json{{"packs", packs}}.dump();
    Start(R"(
        function LooperUpdate() end
        local root = GameRoot.Instance
        root:RegisterGameBaseLzmaLoadSuccCallback(function() print_log("the base is there") end)
        root:PreDownloadGameScene(101, "", "")
        root:PreDownloadLuaBundles(function() end, function() end)
        root:PreDownloadGameLuaBundles(function() end, function() end)
        root:StartPreloadLoginCg())",
          Json::object(), files);
    SetAnswers({{PathOf("game_attachres"), ""}});    // a pack that fails does not stop the others
    std::vector<std::string> fetched;
    ASSERT_TRUE(RunUntil([&] {
        for (const std::string& event : TakeEvents()) {
            const std::string name = event.starts_with("/lzmas/") ? event.substr(7) : event.substr(0, event.find('_'));
            if (fetched.empty() || fetched.back() != name) fetched.push_back(name);
        }
        return !fetched.empty() && fetched.back() == "xinshou1";
    })) << Join(fetched, " ");
    EXPECT_EQ(Join(fetched, " "),
              "/query /version.txt initcfg initres lua_login login_baseres /cg/p53 lua_xinshou lua_misc lua_gamecfg lua_game "
              "game_baseres game_baseres_xinshou /font game_attachres game_attachres_xinshou xinshouscene xinshou0 xinshou1");
    EXPECT_EQ(log.Count("the base is there"), 1);
}

TEST_F(LoaderTest, ScriptsThatTakeOverADownloadHoldUpNoPreloadStep) {
    AllowException("a faulty bar");
    Start(R"(
        function LooperUpdate() end
        function ExecuteGm(text) loadstring(text)() end
        root = GameRoot.Instance
        root:RegisterGameBaseLzmaLoadSuccCallback(function() print_log("the base is there") end)
        root:PreDownloadGameLuaBundles(function() end, function() end))");
    ASSERT_TRUE(RunUntil([&] { return testing::Value(TakeEvents(), Contains("/lzmas/lua_misc")); }));
    GameRoot::Instance()->ExecuteGm(
        "root:DownloadLuaBundles(function() error('a faulty bar') end, function(ok) print_log('done ' .. tostring(ok)) end)");
    EXPECT_TRUE(RunUntil([&] { return log.Count("the base is there") > 0; }));
    EXPECT_EQ(log.Count("done true"), 1) << "an error in the progress callback does not stop the download";
}

TEST_F(LoaderTest, RequestsMadeRightAfterARestartCallNothingBack) {
    Start(R"(
        function ExecuteGm(text) assert(loadstring(text))() end
        root = GameRoot.Instance
        function Ear() return function() print_log("heard") end end)");
    const char* const requests[] = {
        "root:DownloadGameLuaBundles(nil, nil)",
        "root:DownloadLuaBundles(Ear(), Ear()) root:DownloadGameLuaBundles(Ear(), Ear())",
        "root:PreDownloadLuaBundles(Ear(), Ear()) root:PreDownloadGameLuaBundles(Ear(), Ear()) root:StartPreloadLoginCg()",
        "root:PreDownloadGameScene(101, '', '') root:RegisterGameBaseLzmaLoadSuccCallback(Ear())",
        "WebGLLoadUtility.RequestGet('http://127.0.0.1:1', Ear(), 3, 60) ClientUtil.RequestGet('http://127.0.0.1:1', nil, 60)",
        "SceneObjects.Create('uis/screens', 'login.template', true, nil, LoadPriority.Sync)",
        "AssetLoadPools.LoadAsset('uis/screens', 'login.template', 'SceneObject', nil, LoadPriority.Sync, true)",
    };
    for (const std::string request : requests) {
        ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted() && Web::CountOpen() == 0; })) << request;
        GameRoot::Instance()->ExecuteGm("root:Restart() " + request);
    }
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted() && Web::CountOpen() == 0; }));
    EXPECT_TRUE(DownloadScripts(&GameRoot::DownloadGameLuaBundles));
    EXPECT_EQ(log.Count("heard"), 0);
}

TEST_F(LoaderTest, ASecondRootMayDownloadScriptsAndBeDestroyedMeanwhile) {
    Start(R"(
        function ExecuteGm(text) assert(loadstring(text))() end
        function Hear(ok) print_log("heard " .. tostring(ok)) end)");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    GameRoot& first = *GameRoot::Instance();
    first.ExecuteGm("second = Engine.SceneObject('Second'):AddComponent('GameRoot')");
    RunFrames(2);    // the second root has started, but does not know the packs yet
    first.ExecuteGm("second:DownloadLuaBundles(nil, Hear) second:DownloadGameLuaBundles(nil, Hear)");
    EXPECT_EQ(log.Count("heard true"), 2) << "there is nothing to fetch";
    ASSERT_TRUE(RunUntil([&] { return Web::CountOpen() > 0; }));
    DestroyNow(Scene::Find("Second"));
    EXPECT_TRUE(RunUntil([] { return Web::CountOpen() == 0; }));

    first.ExecuteGm("Engine.SceneObject('Second'):AddComponent('GameRoot')");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    EXPECT_TRUE(DownloadScripts(&GameRoot::DownloadLuaBundles)) << "now it knows the packs";
    GameRoot::Instance()->DownloadGameLuaBundles({}, {});
    DestroyNow(Scene::Find("Second"));
    EXPECT_TRUE(RunUntil([] { return Web::CountOpen() == 0; }));

    first.Restart();
    EXPECT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
}

TEST_F(LoaderTest, TheButtonOfTheBoxMayOutliveItsRoot) {
    Start("");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    const Ref<SceneObject> button = Find("box_btn");
    button->SetParent(nullptr);
    button->isKeptAcrossScenes = true;
    GameRoot::Instance()->Restart();
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    button->GetComponent<Button>()->onClick.Invoke();
    EXPECT_TRUE(GameRoot::HasStarted());
}

TEST_F(LoaderTest, TheScreenShowsEachStepInFrontOfTheChannelsPicture) {
    Start("function LooperUpdate() end");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    EXPECT_TRUE(Find("Background")->IsActive() && !Find("BackgroundURL")->IsActive());
    const Path package = DeviceFacts::Get().packagePath;
    std::filesystem::create_directories(package / "AgentAssets");
    std::filesystem::copy(folder / "source/bundles/uis/screens/parts.png", package / "AgentAssets/loading_bg.png");
    WriteFile(package / "file_list.txt", "AgentAssets/loading_bg.png\n");
    Find("BackgroundURL")->GetComponent<RawImage>()->SetEnabled(false);    // as the template may do
    WebGLPlatSetting::Get().needSDK = true;
    WebGLLoaderView view(Scene::Find("GameRoot/UILayer/Loading"));
    WebGLPlatSetting::Get().needSDK = false;
    EXPECT_TRUE(!Find("Background")->IsActive() && Find("BackgroundURL")->IsActive());
    const RawImage* picture = Find("BackgroundURL")->GetComponent<RawImage>();
    EXPECT_TRUE(picture->GetTexture() && picture->IsEnabled());

    int step = 0;
    for (const std::string percent : {"7.0", "10.5", "14.0", "42.0", "56.0"}) {
        view.OnLoadProgress(static_cast<WebGLLoader::LoadStepType>(step++), 1);
        const std::string text = "正在加载资源，请稍等【" + percent + "%】";
        RunFrames(25);
        EXPECT_NE(TextOf("ProgressTxt"), text) << "the shown progress takes two seconds to reach the new value";
        RunFrames(80);
        EXPECT_EQ(TextOf("ProgressTxt"), text);
    }
}

TEST_F(LoaderTest, AnAuditServerAnswersInItsOwnCode) {
    const std::string key = "0123456789abcdef";
    Start("function LooperUpdate() end",
          {{"queryUrl", ServerUrl() + "/query," + ServerUrl() + "/audit?device={{device}}"}, {"auditKey", key}});
    const std::string reply = Reply(R"(, "switch_list": {"newui_audit_version": true})");
    SetAnswers({{"/audit", server::EncodeForAudit(reply, key)}, {"/query", "must not be asked"}});
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    EXPECT_FALSE(Find("Slider")->IsActive() || Find("ProgressTxt")->IsActive()) << "the reply hides them";
    EXPECT_THAT(GameRoot::GetQueryContent(), HasSubstr("update_url"));
    EXPECT_EQ(GameRoot::GetQueryContent(), "") << "only the first call returns it";

    const std::string named = Reply(R"(, "fallback_url": [")" + ServerUrl() + R"(/audit?device={{device}}"])"), gone;
    const std::string audit = server::EncodeForAudit(reply, key);
    for (const char* asked : {"/audit ", "/query ok", "/query ok"})
        EXPECT_EQ(StartAgain({{"/audit", gone}, {"/query", named}}), asked) << "a dead audit URL costs one start";
    for (const char* asked : {"/query ", "/audit ok"})
        EXPECT_EQ(StartAgain({{"/audit", audit}, {"/query", forgotten}}), asked) << "it is asked again when the others fail";
}

TEST_F(LoaderTest, APhoneWithoutAnswersEndsTheStartInTheBoxToo) {
    Start("", {{"bridge", {{"com.zolten.android.DeviceTool", {{"getDeviceID", 5}}}}}});
    EXPECT_TRUE(RunUntil([] { return !BoxText().empty(); }));
}

TEST_F(LoaderTest, AnAppUpdateIsHandedToThePhoneAndEndsTheStart) {
    Start("function LooperUpdate() end", {{"bridge", {{"com.zolten.android.DeviceTool", {{"UpdateApk", true}}}}}});
    SetAnswers(
        {{"/query",
          Reply(
              R"(, "switch_list": {"update_package": true})", "",
              R"(, "package_info": {"version": "1.0.10", "url": "http:\/\/x\/a.apk", "md5": "5", "size": 12.7, "desc": "a\nb"})")}});
    const auto isAskedToUpdate = Contains(HasSubstr(
        R"(\"ApkVersion\":\"1.0.10\",\"ApkName\":\"\",\"ApkDesc\":\"a\\nb\",\"ApkSize\":12,\"Msg\":\"\",\"ClearCache\":false)"));
    ASSERT_TRUE(
        RunUntil([&] { return testing::Value(static_cast<LocalNativeLayer&>(NativeLayer::Get()).TakeLog(), isAskedToUpdate); }));
    RunFrames(10);    // long enough for a next step to begin
    ASSERT_TRUE(RunUntil([] { return Web::CountOpen() == 0; }));
    EXPECT_EQ(BoxText(), "");
    EXPECT_FALSE(GameRoot::HasStarted());
    EXPECT_THAT(TakeEvents(), ElementsAre("/query", "9000"));
}

}    // namespace
}    // namespace client
