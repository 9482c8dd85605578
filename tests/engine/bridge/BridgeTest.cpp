#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

#include <map>

#include "engine/base/Log.h"
#include "engine/bridge/CrashReports.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/bridge/LocalNativeLayer.h"
#include "engine/bridge/SettingFile.h"
#include "engine/bridge/StoredSettings.h"
#include "engine/object/Json.h"
#include "support/CapturedLog.h"
#include "support/WaitUntil.h"

namespace engine {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

struct PickListener : NativeListener {
    PickListener() : NativeListener("com.test.PickListener") {
        On("onPick", [this](const std::string& path, int count) { heard.push_back(path + std::to_string(count)); });
        On("onPick",
           [this](const std::shared_ptr<NativeObject>& object) { heard.push_back(object ? object->className : "null"); });
    }
    std::vector<std::string> heard;
};

TEST(NativeLayer, AnswersFromATableAndNotesEveryCall) {
    const auto layer = std::make_shared<LocalNativeLayer>();
    NativeLayer::Install(layer);
    layer->SetAnswers(Json::parse(R"({"com.test.Agent": {"getChannel": "dev", "getLevel": 3, "getShare": 0.5, "isNew": true,
        "pick": {"listener": "onPick", "arguments": ["a.png", 2]}}})"));
    const NativeClass agent("com.test.Agent");
    EXPECT_EQ(agent.Call<std::string>("getChannel"), "dev");
    EXPECT_EQ(agent.Call<float>("getLevel"), 3.0f);
    EXPECT_EQ(agent.Call<float>("getShare"), 0.5f);
    EXPECT_TRUE(agent.Call<bool>("isNew"));
    EXPECT_EQ(agent.Call<std::string>("getNothing"), "");
    EXPECT_THROW(agent.Call<bool>("getChannel"), NativeError);

    const auto object = agent.Call<std::shared_ptr<NativeObject>>("getInstance");
    const auto listener = std::make_shared<PickListener>();
    object->Call("setListener", std::shared_ptr<NativeListener>(listener));
    object->Call("pick", std::string("say \"a\"\n"), 1.5, false);
    EXPECT_THAT(listener->heard, ElementsAre("a.png2"));

    const auto log = layer->TakeLog();
    ASSERT_GT(log.size(), 3u);
    EXPECT_EQ(log[log.size() - 2], "com.test.Agent.setListener(com.test.PickListener)");
    EXPECT_EQ(log.back(), R"(com.test.Agent.pick("say \"a\"\n", 1.5, False))");
    EXPECT_TRUE(layer->TakeLog().empty());

    listener->Invoke("onPick", {object});
    listener->Invoke("onPick", {std::monostate()});
    EXPECT_THAT(listener->heard, ElementsAre("a.png2", "com.test.Agent", "null"));
    EXPECT_THROW(listener->Invoke("onPick", {true}), NativeError);
    EXPECT_THROW(listener->Invoke("onDrop", {}), NativeError);
    NativeLayer::Install(std::make_shared<LocalNativeLayer>());
}

TEST(StoredSettings, ValuesAreThereAfterARestart) {
    const Path file = testing::TempDir() + "stored/settings.txt";
    std::filesystem::remove_all(file.parent_path());
    const std::string odd = "tab\t, line\n, back\\slash, \xFF and \xE4\xB8\xAD";
    StoredSettings::Open(file);
    StoredSettings::SetInt("count", -7);
    StoredSettings::SetFloat("share", 1 / 3.0f);
    StoredSettings::SetString(odd, odd);
    StoredSettings::SetString("empty", "");
    StoredSettings::SetInt("gone", 1);
    StoredSettings::Delete("gone");
    StoredSettings::Save();

    StoredSettings::Open(file);
    EXPECT_EQ(StoredSettings::GetInt("count", 5), -7);
    EXPECT_EQ(StoredSettings::GetFloat("share"), 1 / 3.0f);
    EXPECT_EQ(StoredSettings::GetString(odd), odd);
    EXPECT_TRUE(StoredSettings::Has("empty"));
    EXPECT_FALSE(StoredSettings::Has("gone"));
    EXPECT_EQ(StoredSettings::GetInt("gone", 5), 5);
    EXPECT_EQ(StoredSettings::GetInt("share", 5), 5) << "another kind of value";
}

TEST(StoredSettings, TwoClientsWithOneFileKeepEachOthersValues) {
    const Path file = testing::TempDir() + "stored/shared.txt";
    WriteFile(file, "volume\tint\t1\nhints\tint\t1\nold\tint\t1\ngone\tint\t1\n");
    StoredSettings::Open(file);
    StoredSettings::SetInt("hints", 2);
    StoredSettings::Delete("old");
    WriteFile(file, "volume\tint\t7\nhints\tint\t1\nold\tint\t1\nname\ttext\tMia\n");    // by the other client
    StoredSettings::Save();
    EXPECT_EQ(StoredSettings::GetInt("volume"), 1) << "values must not change while a client runs";

    StoredSettings::Open(file);
    EXPECT_EQ(StoredSettings::GetInt("volume"), 7);
    EXPECT_EQ(StoredSettings::GetString("name"), "Mia");
    EXPECT_EQ(StoredSettings::GetInt("hints"), 2);
    for (const char* name : {"old", "gone"}) EXPECT_FALSE(StoredSettings::Has(name)) << name;
}

TEST(StoredSettings, TwoClientsCanSaveAtTheSameTime) {
    const Path file = testing::TempDir() + "stored/busy.txt";
    constexpr int count = 200;
    const pid_t child = ::fork();
    StoredSettings::Open(file);
    for (int i = 0; i < count; ++i) {
        StoredSettings::SetInt((child ? "a" : "b") + std::to_string(i), i);
        StoredSettings::Save();
    }
    if (!child) ::_exit(0);
    ::waitpid(child, nullptr, 0);
    StoredSettings::Open(file);
    for (const std::string name : {"a", "b"})
        for (int i = 0; i < count; ++i) EXPECT_TRUE(StoredSettings::Has(name + std::to_string(i))) << name << i;
}

TEST(StoredSettings, AnotherProgramMayKeepTheFolderLocked) {
    const Path file = testing::TempDir() + "stored/locked.txt";
    WriteFile(file, "");
    const int folder = ::open(file.parent_path().c_str(), O_RDONLY);
    ASSERT_EQ(::flock(folder, LOCK_EX), 0);
    StoredSettings::Open(file);
    StoredSettings::SetInt("volume", 7);
    ::alarm(testTimeout.count());    // ends a test that hangs
    StoredSettings::Save();
    ::alarm(0);
    ::close(folder);
    StoredSettings::Open(file);
    EXPECT_EQ(StoredSettings::GetInt("volume"), 7);
}

TEST(StoredSettings, ARunningClientRestoresWhatTheFileHasLost) {
    const Path file = testing::TempDir() + "stored/lost.txt";
    for (const std::string content : {"", "volume\tint\t7\nname\ttext"}) {
        WriteFile(file, "volume\tint\t1\nname\ttext\tMia\n");
        StoredSettings::Open(file);
        StoredSettings::SetInt("hints", 2);
        WriteFile(file, content);
        StoredSettings::Save();
        StoredSettings::Open(file);
        EXPECT_EQ(StoredSettings::GetInt("volume"), content.empty() ? 1 : 7);
        EXPECT_EQ(StoredSettings::GetString("name"), "Mia") << content;
        EXPECT_EQ(StoredSettings::GetInt("hints"), 2) << content;
    }
}

TEST(StoredSettings, AFileThatCannotBeWrittenIsLoggedOnce) {
    CapturedLog log;
    StoredSettings::Open("/dev/null/settings.txt");
    for (int i = 0; i < 3; ++i) {
        StoredSettings::SetInt("count", i);
        StoredSettings::Save();
    }
    StoredSettings::Open({});
    EXPECT_EQ(log.Lines().size(), 1u);
}

TEST(StoredSettings, ACutOrSpoiltFileCostsOnlyItsBrokenEntries) {
    const Path file = testing::TempDir() + "stored/cut.txt";
    StoredSettings::Open(file);
    StoredSettings::DeleteAll();
    for (const char* name : {"a", "b", "c"}) StoredSettings::SetString(name, "12345");
    StoredSettings::Save();
    const std::string whole = ReadFile(file).value();

    CapturedLog log;
    for (std::size_t length = 0; length < whole.size(); ++length) {
        WriteFile(file, whole.substr(0, length));
        log.Clear();
        StoredSettings::Open(file);
        int kept = 0;
        for (const char* name : {"a", "b", "c"}) {
            EXPECT_TRUE(!StoredSettings::Has(name) || StoredSettings::GetString(name) == "12345") << length;
            kept += StoredSettings::Has(name);
        }
        EXPECT_EQ(kept, static_cast<int>(length * 3 / whole.size())) << length;
        EXPECT_EQ(log.Lines().size(), length * 3 % whole.size() == 0 ? 0u : 1u) << length;
    }
    WriteFile(file, "count\tint\t99999999999\nrubbish\n\x01\x02\t\t\nd\tint\t4\n");
    StoredSettings::Open(file);
    EXPECT_EQ(StoredSettings::GetInt("d"), 4);
    EXPECT_FALSE(StoredSettings::Has("count"));
}

TEST(StoredSettings, AWrongBitNeverChangesAValue) {
    const Path file = testing::TempDir() + "stored/bits.txt";
    StoredSettings::Open(file);
    StoredSettings::DeleteAll();
    const std::map<std::string, std::string> values = {{"urls", "http://Jo/a,http://b"}, {"user", "Jo"}};
    for (const auto& [name, value] : values) StoredSettings::SetString(name, value);
    StoredSettings::SetInt("volume", 70);
    StoredSettings::Save();
    const std::string good = ReadFile(file).value();
    for (std::size_t bit = 0; bit < good.size() * 8; ++bit) {
        std::string bad = good;
        bad[bit / 8] ^= static_cast<char>(1 << bit % 8);
        WriteFile(file, bad);
        StoredSettings::Open(file);
        int kept = StoredSettings::Has("volume");
        EXPECT_EQ(StoredSettings::GetInt("volume", 70), 70) << bad;
        for (const auto& [name, value] : values) {
            EXPECT_EQ(StoredSettings::GetString(name, value), value) << bad;
            kept += StoredSettings::Has(name);
        }
        EXPECT_GE(kept, bad[bit / 8] == '\n' || good[bit / 8] == '\n' ? 1 : 2) << bad;
    }
}

TEST(SettingFile, AWrongFileIsReportedInOneLineWithFileAndField) {
    DeviceFacts::Describe();
    const Path file = testing::TempDir() + "setting.json";
    const auto read = [&](const std::string& text) -> std::string {
        WriteFile(file, text);
        DeviceFacts facts;
        try {
            SettingFile::Load(file);
            SettingFile::ReadPart("engine", facts);
        } catch (const ContentError& error) {
            return error.what();
        }
        return facts.version;
    };
    EXPECT_EQ(read(R"({"channelId": "x", "engine": {"version": "2.0"}} // shipped)"), "2.0");
    EXPECT_EQ(SettingFile::GetPart("").dump(), R"({"channelId":"x"})");
    EXPECT_EQ(SettingFile::GetPart("bridge").dump(), "{}");
    const std::pair<const char*, const char*> wrong[] = {{"{", "parse error"},
                                                         {"[1]", "setting.json: object expected"},
                                                         {R"({"bridge": 5})", "setting.json: bridge: object expected"},
                                                         {R"({"engine": {"version": 5}})", "engine.version"},
                                                         {R"({"engine": {"verison": "5"}})", "verison"}};
    for (const auto& [text, expected] : wrong)
        EXPECT_THAT(read(text), AllOf(HasSubstr(file.string()), HasSubstr(expected))) << text;

    // Brackets in texts and comments do not count as depth, and quotes in comments hide no brackets.
    const std::string open(100000, '['), close(100000, ']');
    EXPECT_EQ(read("/*" + open + R"(*/ {"a": "\")" + open + R"(", "engine": {"version": "3"}} //)" + open), "3");
    for (const std::string before : {"", "/* \" */", "// \"\n", R"("a": "\\",)"})
        EXPECT_THAT(read("{" + before + R"("bridge": {"b": )" + open + close + "}}"), HasSubstr("more than 512 deep")) << before;
}

TEST(CrashReports, AReportNamesThePlayerThePlaceAndTheLastMessages) {
    const Path folder = testing::TempDir() + "crashes";
    const auto crash = [&](auto die) {
        std::filesystem::remove_all(folder);
        ::signal(SIGSEGV, SIG_DFL);    // a sanitizer would handle the signal itself
        CrashReports::Configure("dev", "1.2.3", "");
        CrashReports::Start("app7", folder);
        CrashReports::CatchCrashes();
        CrashReports::SetUserId("Ann");
        CrashReports::SetSceneId(42);
        Log::Info("walked into the lake");
        die();
    };
    const auto readReport = [&] {
        for (const auto& entry : std::filesystem::directory_iterator(folder)) return ReadFile(entry.path()).value_or("");
        return std::string();
    };
    EXPECT_EXIT(crash([] { ::raise(SIGSEGV); }), testing::KilledBySignal(SIGSEGV), "");
    for (const char* text : {"signal: SEGV", "application: app7", "channel: dev", "version: 1.2.3", "user: Ann", "scene: 42",
                             "log: walked into the lake"})
        EXPECT_THAT(readReport(), HasSubstr(text));
    const auto fail = [] { throw std::runtime_error("out of boats"); };
    EXPECT_EXIT(crash([&]() noexcept { fail(); }), testing::KilledBySignal(SIGABRT), "");
    EXPECT_THAT(readReport(), HasSubstr("uncaught exception: out of boats"));
}

}    // namespace
}    // namespace engine
